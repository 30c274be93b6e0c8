using Frolix.Voice;

namespace Frolix.Room;

/// <summary>The voice room in which the players of this game room hear each other.</summary>
partial class WolfRoom
{
    /// <summary>Whether this player is in the voice room of this game room.</summary>
    public bool IsInRemoteRoom =>
        settings.remote.Length > 0 && RemoteRoom.Instance is { } voice && !voice.HasLeft() && voice.ID == settings.remote;

    /// <summary>
    /// This player's voice room, and the address at which others find it.
    /// Both are empty if the player isn't in a voice room or has lost the connection to it.
    /// </summary>
    internal static (string Room, string At) CurrentVoiceRoom =>
        RemoteRoom.Instance is { connected: true } voice && !voice.HasLeft()
            ? (voice.ID, user.serverFinder.AddressForOthers(voice.server))
            : ("", "");

    /// <summary>
    /// Opens a voice room and sends its code to the others. Null if this player isn't in the game room.
    /// If the player already talks in a voice room, the others get the code of that room.
    /// </summary>
    public async Task<Wolf.Response?> HostRemoteRoom()
    {
        if (!d_players.TryGetValue(self_uid, out var me))
            return null;
        var visit = currentVisit;
        var response = CurrentVoiceRoom.Room.Length > 0
            ? new Wolf.Response()
            : await RemoteRoom.Instance.Host(me.profile_type, me.profile_icon ?? "");
        // Another player may have become the host meanwhile, and opened a voice room.
        if (!response.failed && visit == currentVisit && isHost)
        {
            (settings.remote, settings.remote_at) = CurrentVoiceRoom;
            // Players who need a voice room don't sit at one table.
            settings.b_wolfRemote = true;
            UploadSettings(settings);
        }
        return response;
    }

    /// <summary>Enters the game's voice room. Null if there is none, or if the player has to agree first.</summary>
    public async Task<Wolf.Response?> JoinRemoteRoom()
    {
        if (!d_players.ContainsKey(self_uid) || settings.remote.Length == 0)
            return null;
        var code = settings.remote;
        var visit = currentVisit;
        if (user.serverFinder.TryAskBeforeJoining(Wolf.GameID.remote, code, settings.remote_at, isHost ? "" : Host()?.name ?? ""))
            return null;
        // The address is unknown if the computer of the voice room had no network when the room was opened.
        if (user.serverFinder.ServerOf(code) == null)
            await user.serverFinder.Find(code);
        return visit == currentVisit ? await RemoteRoom.Instance.Join(code) : null;
    }

    /// <summary>Shows the others whether this player is in the game's voice room.</summary>
    void UpdateRemote()
    {
        if (!connected || HasLeft() || !d_players.TryGetValue(self_uid, out var me) || me.remote == IsInRemoteRoom)
            return;
        me.remote = IsInRemoteRoom;
        UploadPlayer(me);
    }
}
