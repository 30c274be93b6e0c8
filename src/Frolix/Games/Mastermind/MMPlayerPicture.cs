using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Mastermind;

/// <summary>Keeps an avatar showing a player of the room: the animal, or the photo when it has come.</summary>
sealed class MMPlayerPicture : Component
{
    string photoOf = "";

    public void Show(Wolf.Player player)
    {
        var avatar = (Avatar)Object;
        avatar.Grey = player.disconnected || player.left;
        if (player.profile_type == 1 && photoOf == player.uid)
            return;
        photoOf = player.profile_type == 1 ? player.uid : "";
        avatar.Photo = null;
        user.icon.set(avatar, player.profile_icon);
        if (photoOf.Length > 0)
            _ = ProfileController.Instance.DownloadProfilePic(photoOf, (uid, photo) =>
            {
                if (uid == photoOf && !IsDestroyed)
                    avatar.Photo = photo;
            }, cached: true);
    }
}
