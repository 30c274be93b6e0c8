namespace Frolix.Room;

/// <summary>Into a room, through its phases and out of it again.</summary>
partial class WolfRoom
{
    /// <summary>The lines to other rooms' doors, for as long as somebody looks into these.</summary>
    readonly List<WolfSocket> checkedRooms = [];

    /// <summary>Makes a new room with this device as host. After a failure call <see cref="SharedRoom.Leave"/>.</summary>
    /// <param name="profile_type">Kind of the player's picture; -1 for the user's own choice.</param>
    /// <param name="_remote">The voice room beside it, and where that is; empty for none.</param>
    /// <param name="at">The server; null for the usual one.</param>
    public async Task<Wolf.Response> HostGame(
        Wolf.GameID game,
        int profile_type = -1, string profile_icon = "",
        (string Room, string At) _remote = default,
        ServerAddress? at = null,
        bool wolf_remote = false)
    {
        var response = await Host(new()
        {
            game = game,
            remote = _remote.Room ?? "",
            remote_at = _remote.At ?? "",
            // Who needs a voice room isn't at one table.
            b_wolfRemote = wolf_remote || _remote.Room is { Length: > 0 },
            b_simple = game == Wolf.GameID.wolf_simple,
            limit = app.FindGame(game)?.MaxPlayers ?? 0,
            locale = app.Locale,
        }, "", at, profile_type, profile_icon);
        if (!response.failed)
            Raise(OnHosted, ID);
        return response;
    }

    /// <summary>Enters a room, or comes back to one whose game has started. After a failure call <see cref="SharedRoom.Leave"/>.</summary>
    /// <param name="at">The server; null for the one that the room's code tells.</param>
    /// <param name="knocks">Tells the host when a game is on.</param>
    public async Task<Wolf.Response> JoinGame(Wolf.GameID game, string room, ServerAddress? at = null, bool knocks = true)
    {
        var response = await Join(game, room, at);
        if (response.code == Wolf.ResponseCode.ROOM_ALREADY_STARTED && knocks)
            SendKnock(socket);
        if (!response.failed)
        {
            ClaimSeat();
            Raise(OnJoined);
        }
        return response;
    }

    /// <summary>Why another room can't be entered now; OK when it can. This player stays where they are.</summary>
    public async Task<Wolf.ResponseCode> CheckRoom(Wolf.GameID game, string room)
    {
        var roomSocket = new WolfSocket(app);
        checkedRooms.Add(roomSocket);
        try
        {
            var response = await app.FindCurrentAddress(app.ServerIPForJoining(room)) is { } server
                ? await roomSocket.Join(server, room, self_uid)
                : Wolf.Response.Failed(Wolf.ResponseCode.TIMEOUT);
            if (response.failed)
                return response.code;

            if (await roomSocket.DownloadSettings() is not { } roomSettings
                || await roomSocket.DownloadRoomStatus() is not { } status
                || await roomSocket.DownloadPlayers() is not { } players)
            {
                return await roomSocket.DownloadVersion() is { version: > kVersion }
                    ? Wolf.ResponseCode.VERSION_MISMATCH
                    : Wolf.ResponseCode.ROOM_NOT_SET_UP;
            }

            var error = JoinErrorFor(game, roomSettings, status, players.Exists(player => player.uid == self_uid));
            if (error == Wolf.ResponseCode.ROOM_ALREADY_STARTED)
                SendKnock(roomSocket);
            return error ?? Wolf.ResponseCode.OK;
        }
        finally
        {
            // After a goodbye, who has a place there would lose it.
            roomSocket.CloseWithoutGoodbye();
            checkedRooms.Remove(roomSocket);
        }
    }

    /// <summary>A message from somebody who isn't among the players is a knock at the door.</summary>
    void SendKnock(WolfSocket roomSocket) => roomSocket.UploadPlayerEvent(new() { uid = self_uid, msg = createSelfPlayerFromScratch().name });

    protected override void OnAfterStep()
    {
        checkedRooms.ForEach(checkedRoom => checkedRoom.Deliver());
        base.OnAfterStep();
    }

    protected override void OnServerEntered(Wolf.Response response) => SyncTimeSuccess(response.RTT, response.serverTime);

    protected override void OnSettingsReceived() => InitConstants(settings.locale);

    protected override async Task DownloadGameRecords(Wolf.Response result)
    {
        result.playerInfos = !(await DownloadPlayerInfos()).failed;
        result.playerActions = !(await DownloadPlayerActions()).failed;
    }

    protected override void Reset()
    {
        nextServerSyncTime = -1;
        base.Reset();
    }

    /// <summary>Takes everybody back to the lobby. For the host.</summary>
    public void RestartGame(bool _clearEvents = true)
    {
        UploadRoomEvent(Wolf.EventID.clear, null, null);
        RemoveDisconnected();

        if (_clearEvents)
            roomEvents.Clear();
        d_playerInfos.Clear();
        d_playerActions.Clear();
        l_playerActionQueue.Clear();
        socket.RestartGame();

        roomStatus.state = Wolf.StateID.none;
        roomStatus.main_host = "";
        SetPhase(Wolf.StatusID.waiting, suspendable: false);
        Raise(OnRestart);
    }

    public void EarlyEndGame()
    {
        if (roomStatus.status == Wolf.StatusID.playing)
            Rules?.End();
    }

    /// <summary>Tells the others that this player is back; false when the room no longer has this player.</summary>
    internal bool ClaimSeat()
    {
        if (!d_players.TryGetValue(self_uid, out var player))
            return false;
        if (player.disconnected || player.left)
        {
            player.disconnected = false;
            player.left = false;
            UploadPlayer(player);
        }
        return true;
    }

    /// <summary>
    /// Says whether this player takes part in the game.
    /// Nobody waits for who has left on purpose; who comes back after all plays on.
    /// </summary>
    internal void SetTakesPart(bool takesPart) => SetLeft(self_uid, !takesPart);

    internal void SetLeft(string uid, bool left)
    {
        if (!d_players.TryGetValue(uid, out var player) || player.left == left)
            return;
        player.left = left;
        UploadPlayer(player);
    }

    public void ToSettings() => ToSettings(Wolf.StateID.setting);

    public void ToSettings2() => ToSettings(Wolf.StateID.setting2);

    public void ToSettings3() => ToSettings(Wolf.StateID.setting3);

    public void BackFromSettings()
    {
        SetPhase(Wolf.StatusID.waiting, suspendable: false);
        RemoveDisconnected();
    }

    void ToSettings(Wolf.StateID state)
    {
        // Whatever the last game was at ends here.
        roomStatus.state = state;
        roomStatus.state_ended = false;
        roomStatus.state_end = 0;
        roomStatus.target = null;
        SetPhase(Wolf.StatusID.setting, suspendable: true);
    }

    void SetPhase(Wolf.StatusID status, bool suspendable)
    {
        roomStatus.status = status;
        roomStatus.suspendable = suspendable;
        UploadRoomStatus(roomStatus);
    }
}
