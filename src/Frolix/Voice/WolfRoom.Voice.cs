using Frolix.Voice;

namespace Frolix.Room;

/// <summary>The voice room beside the game's, through which its players hear each other.</summary>
partial class WolfRoom
{
    /// <summary>This player is in the voice room that the game room names.</summary>
    public bool IsInRemoteRoom => settings.remote.Length > 0 && RemoteRoom.Instance is { } voice && !voice.HasLeft() && voice.ID == settings.remote;

    /// <summary>Opens a voice room and tells the others its code. Null when this player isn't in a room.</summary>
    public async Task<Wolf.Response?> HostRemoteRoom()
    {
        if (!d_players.TryGetValue(self_uid, out var me))
            return null;
        var here = visit;
        var response = await RemoteRoom.Instance.Host(me.profile_type, me.profile_icon ?? "");
        // Another host may have opened one meanwhile.
        if (response.failed || here != visit || !isHost)
            return response;
        (settings.remote, settings.b_wolfRemote) = (RemoteRoom.Instance.ID, true);
        UploadSettings(settings);
        return response;
    }

    /// <summary>Enters the room's voice room. Null when there is none.</summary>
    public async Task<Wolf.Response?> JoinRemoteRoom() => d_players.TryGetValue(self_uid, out var me) && settings.remote.Length > 0
        ? await RemoteRoom.Instance.HostOrJoin(settings.remote, me.profile_type, me.profile_icon ?? "")
        : null;

    /// <summary>Tells the others whether this player hears them.</summary>
    public void UpdateRemote()
    {
        if (!d_players.TryGetValue(self_uid, out var me) || me.remote == IsInRemoteRoom)
            return;
        me.remote = !me.remote;
        UploadPlayer(me);
    }
}
