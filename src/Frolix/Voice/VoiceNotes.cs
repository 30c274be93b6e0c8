using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Voice;

/// <summary>While the voice room isn't looked at, says who comes in, and when nobody hears this player any more.</summary>
sealed class VoiceNotes : Component
{
    readonly HashSet<string> known = [];
    SpeechNote? note;
    string trouble = "";
    bool isIn;

    protected override void OnStart()
    {
        user.remote.OnEntered += _ =>
        {
            Meet();
            isIn = true;
        };
        user.remote.OnLeft += () => isIn = false;
        user.remote.OnPlayerChanged += Meet;
    }

    void Meet()
    {
        var room = user.remote;
        if (room.HasLeft())
            return;
        known.IntersectWith(room.d_players.Keys);
        foreach (var player in room.d_players.Values)
            if (known.Add(player.uid) && isIn && player.uid != room.self_uid && !user.remote_menu.IsOpen)
            {
                note = SpeechNote.Say("Remote_came_in", player.name);
                note.Player = player.Face();
                note.IsOver = () => room.Player(player.uid).left;
            }
    }

    protected override void OnStep()
    {
        if (user.remote_menu.IsOpen && note is { IsDestroyed: false })
            note.Destroy();

        var now = user.remote.remoteManager.TroubleKey;
        // While notes wait, somebody who comes in would take its place.
        if (now == trouble || HoldsNotes.IsAnyShown)
            return;
        trouble = now;
        if (now.Length > 0 && !user.remote_menu.IsOpen)
            note = SpeechNote.Say(now);
    }
}
