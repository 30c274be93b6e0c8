using Frolix.Framework;

namespace Frolix.Online;

/// <summary>"Play again" at the end of a game: leads to the lobby, where the player need not say so once more.</summary>
sealed class AgainButton : Button
{
    public AgainButton(Action toLobby) : base(ButtonKind.Primary, "common_btn_again", "play")
    {
        Height = 112;
        Tapped = () =>
        {
            BeReady();
            toLobby();
        };
    }

    static void BeReady()
    {
        var room = user.room;
        if (!room.connected || room.selfPlayer.ready)
            return;
        room.selfPlayer.ready = true;
        room.UploadPlayer(room.selfPlayer);
    }
}
