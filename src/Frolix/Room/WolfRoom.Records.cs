using Frolix.Framework;

namespace Frolix.Room;

/// <summary>
/// The records as a whole, and what this device writes: that goes to the server and shows here at once. Only the local player's
/// actions come back from the server like everybody's.
/// </summary>
partial class WolfRoom
{
    /// <summary>Counts what this device has sent: an answer that was under way meanwhile doesn't know of it.</summary>
    int writes;

    // Each replaces what the room holds. Without an answer that stays, and the response says so. No callback is raised.

    public async Task<Wolf.Response> DownloadSettings()
    {
        if (await Latest(socket.DownloadSettings) is not { } downloaded)
            return Wolf.Response.Failed(Wolf.ResponseCode.ROOM_NOT_SET_UP);
        settings = downloaded;
        return new();
    }

    public async Task<Wolf.Response> DownloadPlayers() => Replace(await Latest(socket.DownloadPlayers), players => d_players = ByUid(players));

    public async Task<Wolf.Response> DownloadPlayerInfos() => Replace(await Latest(socket.DownloadPlayerInfos), infos => d_playerInfos = ByUid(infos));

    public async Task<Wolf.Response> DownloadPlayerActions() => Replace(await Latest(socket.DownloadPlayerActions), actions => d_playerActions = ByUid(actions));

    /// <param name="_checkhost">Takes over or gives up the rules when the status says so.</param>
    public async Task<Wolf.Response> DownloadRoomStatus(bool _checkhost)
    {
        var response = Replace(await Latest(socket.DownloadRoomStatus), status => roomStatus = status);
        if (_checkhost && !response.failed && isSetUp)
            CheckHost();
        return response;
    }

    /// <summary>False when there was no answer; the old log stays then.</summary>
    public async Task<bool> DownloadRoomEvents()
    {
        if (await Latest(socket.DownloadRoomEventList) is not { } log)
            return false;
        ForgetKnownEvents(log);
        roomEvents = log;
        return true;
    }

    /// <summary>The keys of the boards that hold drawings; null when there was no answer.</summary>
    public Task<List<string>?> GetAvailableBuckets() => socket.GetPlayerBinaryListKeys();

    public void UploadSettings(Wolf.Settings changed)
    {
        writes++;
        settings = changed;
        socket.UploadSettings(changed);
        Raise(OnRoomSettingsChanged);
    }

    public void UploadPlayer(Wolf.Player player)
    {
        writes++;
        d_players[player.uid] = player;
        socket.UploadPlayer(player);
        Raise(OnPlayerChanged);
    }

    public void UploadRoomStatus(Wolf.RoomStatus status)
    {
        writes++;
        roomStatus = status;
        socket.UploadRoomStatus(status);
        Raise(OnRoomStatusChanged);
    }

    /// <summary>Does nothing for the placeholder of a player without a seat.</summary>
    public void UploadPlayerInfo(Wolf.PlayerInfo info)
    {
        if (info.pid == Wolf.PlayerInfo.Placeholder)
            return;
        writes++;
        d_playerInfos[info.uid] = info;
        socket.UploadPlayerInfo(info);
        Raise(OnPlayerInfosChanged);
    }

    /// <summary>Makes an event of now and sends it.</summary>
    public Wolf.RoomEvent UploadRoomEvent(Wolf.EventID id, string? target, Wolf.RoomEvent? next)
    {
        var roomEvent = CreateRoomEvent(id, target, next);
        UploadRoomEvent(roomEvent);
        return roomEvent;
    }

    /// <summary>Makes an event that carries only a number and sends it.</summary>
    public Wolf.RoomEvent UploadRoomEvent(Wolf.EventID id, int i)
    {
        var roomEvent = new Wolf.RoomEvent { id = id, param_int = i };
        roomEvents.Add(roomEvent);
        UploadRoomEvent(roomEvent);
        return roomEvent;
    }

    /// <summary>Sends an event that the caller has put into <see cref="roomEvents"/>.</summary>
    public void UploadRoomEvent(Wolf.RoomEvent roomEvent)
    {
        writes++;
        socket.UploadRoomEvent(roomEvent);
        Raise(OnRoomEvent, roomEvent);
    }

    /// <summary>Shows everybody a message. Nobody keeps it.</summary>
    public void UploadSelfPlayerEvent(string s, int f)
    {
        var playerEvent = new Wolf.PlayerEvent { uid = self_uid, msg = s, font = f };
        socket.UploadPlayerEvent(playerEvent);
        Raise(OnPlayerEvent, playerEvent);
    }

    public void UploadPlayerBucket(string id, byte[] b) => socket.UploadPlayerBucket(id, b);

    /// <summary>Deletes all drawings of the room.</summary>
    public void ClearPlayerBuckets() => socket.Emit("clear_player_bucket");

    /// <summary>Tells everybody to fetch the local player's picture again.</summary>
    public void UpdateProfilePic()
    {
        socket.UpdateProfilePic(self_uid);
        Raise(OnProfilePicUpdated, self_uid);
    }

    /// <summary>The user has changed the profile.</summary>
    void UpdatedProfile()
    {
        if (!connected || HasLeft())
            return;
        var player = selfPlayer;
        (player.name, player.profile_type, player.profile_icon) = (home.ProfileName, home.ProfilePicType, home.ProfilePicIconID);
        UploadPlayer(player);
        UpdateProfilePic();
    }

    // What the local player does. It is not stored here: it comes back from the server. onDone is called when the server has it.

    public void SetSelfPlayerAction(Wolf.PlayerAction playerAction, Action? onDone = null)
    {
        (playerAction.uid, playerAction.day, playerAction.turn) = (self_uid, roomStatus.day, roomStatus.turn);
        UploadPlayerAction(playerAction, onDone);
    }

    public void SetSelfPlayerAction(Wolf.PlayerActionID id, string? target, bool confirmed, Action? onDone = null) =>
        SetSelfPlayerAction(new Wolf.PlayerAction { id = id, target = target, confirmed = confirmed }, onDone);

    public void SetSelfPlayerAction(Wolf.PlayerActionID id, Action? onDone = null) => SetSelfPlayerAction(id, null, true, onDone);

    public void SetSelfPlayerAction(Wolf.PlayerActionID id, string? target, Action? onDone = null) => SetSelfPlayerAction(id, target, true, onDone);

    /// <summary>Sends the current action with one more within it.</summary>
    public void AddToSelfPlayerAction(Wolf.PlayerActionSub playerAction, Action? onDone = null)
    {
        (playerAction.uid, playerAction.day) = (self_uid, roomStatus.day);
        var action = ObjectCopier.Clone(selfPlayerAction);
        (action.next ??= []).Add(playerAction);
        UploadPlayerAction(action, onDone);
    }

    public void UploadPlayerAction(Wolf.PlayerAction playerAction, Action? onDone = null)
    {
        writes++;
        socket.UploadPlayerAction(playerAction, onDone);
    }

    async Task<T?> Latest<T>(Func<Task<T?>> download) where T : class
    {
        while (true)
        {
            var (before, here) = (writes, visit);
            var answer = await download();
            if (here != visit)
                return null;
            if (answer == null || before == writes)
                return answer;
        }
    }

    static Wolf.Response Replace<T>(T? downloaded, Action<T> replace) where T : class
    {
        if (downloaded == null)
            return Wolf.Response.Failed(Wolf.ResponseCode.SERVER_ERROR);
        replace(downloaded);
        return new();
    }

    static OrderedDictionary<string, T> ByUid<T>(List<T> records) where T : Wolf.OwnedEntity =>
        new(records.Select(record => KeyValuePair.Create(record.uid, record)));
}
