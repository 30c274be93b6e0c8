using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>A player's seat on the moderator's screen. It can also show the player's role.</summary>
sealed class WolfMCIcon : Seat
{
    readonly PlayerPicture picture = new();

    public WolfMCIcon(string uid)
    {
        this.uid = uid;
        // At night, a click would tell the table that the moderator marks a victim.
        Silent = true;
        Avatar.Add(picture);
    }

    public string uid { get; }

    public void SetProfile(Wolf.Player player, int pid)
    {
        PlayerName = player.name;
        Number = pid;
        picture.Show(player);
    }

    public void ShowJob(Wolf.JobID job) => ShowRole(RolePictures.NameOf(job));

    public void ShowPlayer() => HideRole();
}
