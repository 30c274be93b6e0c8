using Frolix.Engine;

namespace Frolix.Room;

/// <summary>Into a room, through its phases and out of it again.</summary>
partial class WolfRoom
{
    const int MaxTries = 3;
    const double PauseBetweenTries = 1;

    /// <summary>Counts hostings, joins and departures, so that what was begun for an earlier room ends quietly.</summary>
    int visit;

    /// <summary>The records of the current room are here.</summary>
    bool isSetUp;

    /// <summary>Makes a new room with this device as host. After a failure call <see cref="Leave"/>.</summary>
    /// <param name="profile_type">Kind of the player's picture; -1 for the user's own choice.</param>
    /// <param name="_remote">The voice room beside it; empty for none.</param>
    /// <param name="_ip">The server; empty for the usual one.</param>
    public async Task<Wolf.Response> HostGame(Wolf.GameID game, int profile_type = -1, string profile_icon = "", string _remote = "", string _ip = "", bool wolf_remote = false)
    {
        Reset();
        ip = _ip.Length == 0 ? home.ServerIP : _ip;
        var response = await Enter(() => socket.Host(ip, self_uid, ""));
        if (response.failed)
            return response;

        SyncTimeSuccess(response.RTT, response.serverTime);
        settings = new()
        {
            game = game,
            remote = _remote,
            b_wolfRemote = wolf_remote,
            b_simple = game == Wolf.GameID.wolf_simple,
            limit = game switch { Wolf.GameID.wolf => 18, Wolf.GameID.rummi => 6, _ => 0 },
            locale = home.Locale,
        };
        InitConstants(settings.locale);
        var player = createSelfPlayerFromScratch();
        if (profile_type != -1)
            (player.profile_type, player.profile_icon) = (profile_type, profile_type == 1 ? "" : profile_icon);
        d_players[self_uid] = player;
        roomStatus = new() { host = self_uid, status = Wolf.StatusID.waiting, version = kVersion };
        (isHost, isSetUp) = (true, true);
        UploadSettings(settings);
        UploadRoomStatus(roomStatus);
        UploadPlayer(player);
        Raise(OnHosted, ID);
        return new() { game = game };
    }

    /// <summary>Enters a room, or comes back to one whose game has started. After a failure call <see cref="Leave"/>.</summary>
    /// <param name="_ip">The server; empty for the one that the room's code tells.</param>
    public async Task<Wolf.Response> JoinGame(Wolf.GameID game, string room, string _ip = "")
    {
        Reset();
        room = room.ToLowerInvariant();
        ip = _ip.Length == 0 ? home.ServerIPForJoining(room) : _ip;
        var response = await Enter(() => socket.Join(ip, room, self_uid));
        if (response.failed)
            return response;

        var here = visit;
        SyncTimeSuccess(response.RTT, response.serverTime);
        await Clocks.Delay(kDownloadDelay * 0.001);
        var result = await DownloadAll();
        if (here != visit)
            return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
        if (result.failed)
            return result;
        if (WhyNotJoined(game) is { } code)
            return new() { failed = true, code = code, game = settings.game };

        InitConstants(settings.locale);
        if (roomStatus.status == Wolf.StatusID.waiting)
        {
            d_players[self_uid] = createSelfPlayerFromScratch();
            UploadPlayer(selfPlayer);
        }
        else
        {
            result.events = await DownloadRoomEvents();
            if (here != visit)
                return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
        }
        isSetUp = true;
        result.game = settings.game;
        if (roomStatus.host == self_uid)
            _ = ChangeToHost();
        return result;
    }

    /// <summary>Leaves the room, also one that is being joined. The settings and the status stay as they were.</summary>
    public void Leave()
    {
        visit++;
        isSetUp = false;
        RemoveAllListeners();
        socket.LeaveRoom();
        ClearRecords();
    }

    /// <summary>Takes everybody back to the lobby. For the host.</summary>
    public void RestartGame(bool _clearEvents = true)
    {
        UploadRoomEvent(Wolf.EventID.clear, null, null);
        ForgetDisconnected();
        if (_clearEvents)
            roomEvents.Clear();
        d_playerInfos.Clear();
        d_playerActions.Clear();
        l_playerActionQueue.Clear();
        socket.RestartGame();
        (roomStatus.state, roomStatus.main_host) = (Wolf.StateID.none, "");
        SetPhase(Wolf.StatusID.waiting, suspendable: false);
        Raise(OnRestart);
    }

    public void EarlyEndGame()
    {
        if (roomStatus.status == Wolf.StatusID.playing)
            EnterState(Wolf.StateID.early_end, null, -1, null, true);
    }

    public void ToSettings() => ToSettings(Wolf.StateID.setting);

    public void ToSettings2() => ToSettings(Wolf.StateID.setting2);

    public void ToSettings3() => ToSettings(Wolf.StateID.setting3);

    public void BackFromSettings()
    {
        SetPhase(Wolf.StatusID.waiting, suspendable: false);
        RemoveDisconnected();
    }

    /// <summary>Frees the places of players whose connection dropped.</summary>
    public void RemoveDisconnected()
    {
        ForgetDisconnected();
        socket.RemoveDisconnected();
    }

    void ToSettings(Wolf.StateID state)
    {
        roomStatus.state = state;
        SetPhase(Wolf.StatusID.setting, suspendable: true);
    }

    void SetPhase(Wolf.StatusID status, bool suspendable)
    {
        (roomStatus.status, roomStatus.suspendable) = (status, suspendable);
        UploadRoomStatus(roomStatus);
    }

    void ForgetDisconnected()
    {
        foreach (var player in d_players.Values.Where(player => player.disconnected).ToArray())
            d_players.Remove(player.uid);
    }

    /// <summary>Asks again when nobody answers, a few times.</summary>
    async Task<Wolf.Response> Enter(Func<Task<Wolf.Response>> request)
    {
        var here = visit;
        for (var tries = 1; ; tries++)
        {
            var response = await request();
            if (here != visit)
                return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
            if (response.code != Wolf.ResponseCode.TIMEOUT || tries == MaxTries)
                return response;
            await Clocks.Delay(PauseBetweenTries);
            if (here != visit)
                return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
        }
    }

    /// <summary>Fetches the records of a room that is being joined. Without settings, status and players there is no room.</summary>
    async Task<Wolf.Response> DownloadAll()
    {
        var result = await DownloadSettings();
        if (result.failed)
            return result;
        result.settings = true;
        var players = await DownloadPlayers();
        var status = players.failed ? players : await DownloadRoomStatus(false);
        if (status.failed)
            return status;
        result.players = result.status = true;
        result.playerInfos = !(await DownloadPlayerInfos()).failed;
        result.playerActions = !(await DownloadPlayerActions()).failed;
        return result;
    }

    Wolf.ResponseCode? WhyNotJoined(Wolf.GameID game)
    {
        if (roomStatus.version > kVersion)
        {
            LogError($"cannot join: {roomStatus.status}");
            return Wolf.ResponseCode.VERSION_MISMATCH;
        }
        if (settings.game != game)
        {
            LogError($"cannot join: {settings.game}");
            return Wolf.ResponseCode.ROOM_TYPE_MISMATCH;
        }
        if (roomStatus.status != Wolf.StatusID.waiting && !d_players.ContainsKey(self_uid))
        {
            LogError($"cannot join: {roomStatus.status}");
            return Wolf.ResponseCode.ROOM_ALREADY_STARTED;
        }
        return null;
    }

    void Reset()
    {
        visit++;
        (isSetUp, isHost) = (false, false);
        nextServerSyncTime = -1;
        (settings, roomStatus) = (new(), new());
        ClearRecords();
        // From before the first download on, so that no change is missed; changes wait until the records are here.
        SetListeners();
    }

    void ClearRecords()
    {
        d_playerActions.Clear();
        d_playerInfos.Clear();
        d_players.Clear();
        roomEvents.Clear();
        ClearEventQueues();
    }
}
