using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Voice;

/// <summary>
/// Shows toasts while the menu of the voice room is closed:
/// when a member enters, and when the microphone or the speakers don't work.
/// </summary>
sealed class VoiceRoomToasts : Component
{
    readonly HashSet<string> knownMembers = [];
    Toast? toast;
    string lastTroubleKey = "";
    bool isInRoom;

    protected override void OnStart()
    {
        user.remote.OnEntered += _ =>
        {
            AnnounceNewMembers();
            isInRoom = true;
        };
        user.remote.OnLeft += () => isInRoom = false;
        user.remote.OnPlayerChanged += AnnounceNewMembers;
    }

    void AnnounceNewMembers()
    {
        var room = user.remote;
        if (room.HasLeft())
            return;
        knownMembers.IntersectWith(room.d_players.Keys);
        foreach (var player in room.d_players.Values)
            if (knownMembers.Add(player.uid) && isInRoom && player.uid != room.self_uid && !user.remote_menu.IsOpen)
            {
                toast = Toast.Show("Remote_came_in", player.name);
                toast.Player = player.Face();
                toast.HideWhen = () => room.Player(player.uid).left;
            }
    }

    protected override void OnStep()
    {
        if (user.remote_menu.IsOpen && toast is { IsDestroyed: false })
            toast.Destroy();

        var troubleKey = user.remote.remoteManager.TroubleKey;
        // While toasts are blocked, the toast of a new member would replace this one.
        if (troubleKey == lastTroubleKey || ToastBlocker.IsAnyShown)
            return;
        lastTroubleKey = troubleKey;
        if (troubleKey.Length > 0 && !user.remote_menu.IsOpen)
            toast = Toast.Show(troubleKey);
    }
}
