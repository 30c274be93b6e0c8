namespace Frolix.Room;

/// <summary>Hosting, joining and leaving a game room, and its way from the lobby to the game and back.</summary>
partial class WolfRoom
{
    /// <summary>The connections to rooms that <see cref="CheckRoom"/> is checking at the moment.</summary>
    readonly List<WolfSocket> checkedRooms = [];

    /// <summary>Creates a room with this device as the host. After a failure call <see cref="SharedRoom.Leave"/>.</summary>
    /// <param name="profile_type">The kind of the player's picture; -1 for the user's choice.</param>
    /// <param name="_remote">
    /// The voice room that belongs to the new room, and its <see cref="ServerAddress"/>; empty if there is none.
    /// </param>
    /// <param name="serverAddress">The server; null for the server of the player's voice room, or for the default server.</param>
    public async Task<Wolf.Response> HostGame(
        Wolf.GameID game,
        int profile_type = -1, string profile_icon = "",
        (string Room, string At) _remote = default,
        ServerAddress? serverAddress = null,
        bool wolf_remote = false)
    {
        var response = await Host(new()
        {
            game = game,
            remote = _remote.Room ?? "",
            remote_at = _remote.At ?? "",
            // Players with a voice room aren't at the same table.
            b_wolfRemote = wolf_remote || _remote.Room is { Length: > 0 },
            b_simple = game == Wolf.GameID.wolf_simple,
            limit = app.FindGame(game)?.MaxPlayers ?? 0,
            locale = app.Locale,
        }, "", serverAddress, profile_type, profile_icon);
        if (!response.failed)
            Raise(OnHosted, ID);
        return response;
    }

    /// <summary>Joins a room, or returns to a running game. After a failure call <see cref="SharedRoom.Leave"/>.</summary>
    /// <param name="serverAddress">The server; null for the server that is known for the room's code.</param>
    public async Task<Wolf.Response> JoinGame(Wolf.GameID game, string room, ServerAddress? serverAddress = null)
    {
        var response = await Join(game, room, serverAddress);
        if (!response.failed)
        {
            ClaimSeat();
            Raise(OnJoined);
        }
        return response;
    }

    /// <summary>
    /// Checks whether another room can be joined now, without leaving the current one.
    /// OK if it can, otherwise the reason.
    /// </summary>
    public async Task<Wolf.ResponseCode> CheckRoom(Wolf.GameID game, string room)
    {
        var roomSocket = new WolfSocket(app);
        checkedRooms.Add(roomSocket);
        try
        {
            var response = await app.FindCurrentAddress(app.ServerIPForJoining(room)) is { } server
                ? await roomSocket.Join(server, room, self_uid)
                : Wolf.Response.Failed(Wolf.ResponseCode.TIMEOUT, "this computer can't reach the server");
            if (response.failed)
                return Refuse(response);

            if (await roomSocket.DownloadSettings() is not { } roomSettings
                || await roomSocket.DownloadRoomStatus() is not { } status
                || await roomSocket.DownloadPlayers() is not { } players)
            {
                return Refuse(await roomSocket.DownloadVersion() is { version: > kVersion and var version }
                    ? Wolf.Response.Failed(Wolf.ResponseCode.VERSION_MISMATCH, DescribeVersions(version))
                    : Wolf.Response.Failed(Wolf.ResponseCode.ROOM_NOT_SET_UP, "the server didn't send all records"));
            }

            var error = JoinErrorFor(game, roomSettings, status, players.Exists(player => player.uid == self_uid));
            return error == null ? Wolf.ResponseCode.OK : Refuse(error);
        }
        finally
        {
            // With a goodbye, a player who has a seat in that room would lose it.
            roomSocket.CloseWithoutGoodbye();
            checkedRooms.Remove(roomSocket);
        }

        Wolf.ResponseCode Refuse(Wolf.Response response)
        {
            LogRefusal(response, opens: false, $"This was the room of an invitation. {response.code}.");
            return response.code;
        }
    }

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

    /// <summary>Takes everybody back to the lobby. Only for the host.</summary>
    public void RestartGame(bool _clearEvents = true)
    {
        Engine.Log.Notice($"This player is the host, and takes everybody back to the lobby. The status was {roomStatus.status}.");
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

    /// <summary>Tells the others that this player has returned. False if the room no longer has this player's record.</summary>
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
    /// Sets whether this player takes part in the game.
    /// The others don't wait for a player who has left on purpose, but that player can still return.
    /// </summary>
    internal void SetTakesPart(bool takesPart) => SetPlayerLeft(self_uid, !takesPart);

    internal void SetPlayerLeft(string uid, bool left)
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
        // Ends the state of the last game.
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
