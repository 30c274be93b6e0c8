using Frolix.Voice;

namespace Frolix.Room;

/// <summary>The voice room beside the game's, through which its players hear each other.</summary>
partial class WolfRoom
{
    /// <summary>This player is in the voice room that the game room names.</summary>
    public bool IsInRemoteRoom =>
        settings.remote.Length > 0 && RemoteRoom.Instance is { } voice && !voice.HasLeft() && voice.ID == settings.remote;

    /// <summary>
    /// The voice room that this player is in, and where others find it;
    /// two empty texts without one, or while its line is lost.
    /// </summary>
    internal static (string Room, string At) CurrentVoiceRoom => RemoteRoom.Instance is { connected: true } voice && !voice.HasLeft()
        ? (voice.ID, user.serverFinder.AddressForOthers(voice.server))
        : ("", "");

    /// <summary>Opens a voice room and tells the others its code. Null when this player isn't in a room.</summary>
    public async Task<Wolf.Response?> HostRemoteRoom()
    {
        if (!d_players.TryGetValue(self_uid, out var me))
            return null;
        var visit = currentVisit;
        var response = await RemoteRoom.Instance.Host(me.profile_type, me.profile_icon ?? "");
        // Another host may have opened one meanwhile.
        if (!response.failed && visit == currentVisit && isHost)
            SetVoiceRoom(CurrentVoiceRoom);
        return response;
    }

    /// <summary>Enters the room's voice room. Null when there is none, or when the player is asked first.</summary>
    public async Task<Wolf.Response?> JoinRemoteRoom()
    {
        if (!d_players.ContainsKey(self_uid) || settings.remote.Length == 0)
            return null;
        var code = settings.remote;
        var visit = currentVisit;
        if (user.serverFinder.TryAskBeforeJoining(Wolf.GameID.remote, code, settings.remote_at, isHost ? "" : Host()?.name ?? ""))
            return null;
        // It may have been opened before its computer had a network.
        if (user.serverFinder.ServerOf(code) == null)
            await user.serverFinder.Find(code);
        return visit == currentVisit ? await RemoteRoom.Instance.Join(code) : null;
    }

    /// <summary>
    /// Tells the others whether this player hears them.
    /// A lobby without a voice room takes over that of the first who is in one.
    /// </summary>
    void UpdateRemote()
    {
        if (!connected || HasLeft() || !d_players.TryGetValue(self_uid, out var me))
            return;
        var voice = CurrentVoiceRoom;
        if ((me.remote, me.remote_room ?? "", me.remote_room_at ?? "") != (IsInRemoteRoom, voice.Room, voice.At))
        {
            me.remote = IsInRemoteRoom;
            me.remote_room = voice.Room;
            me.remote_room_at = voice.At;
            UploadPlayer(me);
        }

        if (!isHost || roomStatus.status != Wolf.StatusID.waiting || settings.remote.Length > 0)
            return;
        var talker = d_players.Values.FirstOrDefault(player => !player.disconnected && player.remote_room is { Length: > 0 });
        if (talker != null)
            SetVoiceRoom((talker.remote_room!, talker.remote_room_at ?? ""));
    }

    void SetVoiceRoom((string Room, string At) voice)
    {
        settings.remote = voice.Room;
        settings.remote_at = voice.At;
        // Who needs a voice room isn't at one table.
        settings.b_wolfRemote = true;
        UploadSettings(settings);
    }
}
