using Frolix.Engine;

namespace Frolix.Room;

/// <summary>Hosting, joining and leaving a room.</summary>
partial class SharedRoom
{
    const int MaxTries = 3;
    const double RetryDelay = 1;

    /// <summary>Increases whenever a room is hosted, joined or left, so that tasks for an earlier room can stop.</summary>
    protected int currentVisit { get; private set; }

    /// <summary>Whether the player was ready when the connection was lost. The server may not have received it.</summary>
    (string Room, int Round, bool IsReady) lastReadyChoice;

    /// <summary>Whether this device has the records of the current room.</summary>
    protected bool isSetUp { get; private set; }

    /// <param name="code">The room's code; if empty, the server chooses one.</param>
    /// <param name="serverAddress">The server; null for the server of the player's other room, or for the default server.</param>
    protected Task<Wolf.Response> Host(
        Wolf.Settings initialSettings, string code, ServerAddress? serverAddress,
        int profile_type, string profile_icon) =>
        LogResult(opens: true, initialSettings.game, OpenRoom(initialSettings, code, serverAddress, profile_type, profile_icon));

    async Task<Wolf.Response> OpenRoom(
        Wolf.Settings initialSettings, string code, ServerAddress? serverAddress,
        int profile_type, string profile_icon)
    {
        Reset();
        var response = await Enter(
            () => serverAddress == null ? app.FindServerForNewRoom(this) : app.FindCurrentAddress(serverAddress),
            found => socket.Host(found, self_uid, code));
        if (response.failed)
            return response;

        OnServerEntered(response);
        settings = initialSettings;
        OnSettingsReceived();

        var player = createSelfPlayerFromScratch();
        if (profile_type != -1)
        {
            player.profile_type = profile_type;
            player.profile_icon = profile_type == 1 ? "" : profile_icon;
        }
        d_players[self_uid] = player;
        roomStatus = new() { host = self_uid, status = Wolf.StatusID.waiting, version = kVersion };
        isHost = true;
        isSetUp = true;
        lastHostedRoom = ID;

        app.OnRoomEntered(ID, server);
        UploadSettings(settings);
        UploadRoomStatus(roomStatus);
        UploadPlayer(player);
        return new() { game = settings.game };
    }

    /// <param name="serverAddress">The server; null for the server that is known for the room's code.</param>
    protected Task<Wolf.Response> Join(Wolf.GameID game, string room, ServerAddress? serverAddress) =>
        LogResult(opens: false, game, JoinRoom(game, room, serverAddress));

    async Task<Wolf.Response> JoinRoom(Wolf.GameID game, string room, ServerAddress? serverAddress)
    {
        Reset();
        room = room.ToLowerInvariant();
        var visit = currentVisit;
        var response = await Enter(
            () => app.FindCurrentAddress(serverAddress ?? app.ServerIPForJoining(room)),
            found => socket.Join(found, room, self_uid));
        if (response.failed)
            return response;

        OnServerEntered(response);
        await Clocks.Delay(kDownloadDelay * .001);
        var result = await DownloadAll();
        // This version can't read all values of a later one, but it can always read the version number.
        if (result.failed && connected && await socket.DownloadVersion() is { version: > kVersion and var version })
            result = Wolf.Response.Failed(Wolf.ResponseCode.VERSION_MISMATCH, DescribeVersions(version));
        if (visit != currentVisit)
            return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
        if (result.failed)
            return result;
        if (JoinErrorFor(game, settings, roomStatus, d_players.ContainsKey(self_uid)) is { } error)
            return error;

        OnSettingsReceived();
        var isReady = lastReadyChoice == (ID, roomStatus.round, true);
        if (roomStatus.status == Wolf.StatusID.waiting)
        {
            isPositionUnknown = !d_players.TryGetValue(self_uid, out var previousRecord);
            var player = createSelfPlayerFromScratch();
            // A player who lost the connection is still ready.
            player.ready = isReady || previousRecord is { ready: true };
            UploadPlayer(player);
        }
        else
        {
            if (d_players.TryGetValue(self_uid, out var me))
            {
                me.ready |= isReady;
                UploadProfile(me);
            }
            result.events = await DownloadRoomEvents();
            if (visit != currentVisit)
                return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
        }

        // Nothing else notices yet if the connection was lost during the join.
        if (!connected)
            return Wolf.Response.Failed(Wolf.ResponseCode.TIMEOUT, $"the connection was lost: {socket.Manager?.EndReason}");

        isSetUp = true;
        app.OnRoomEntered(ID, server);
        lastReadyChoice = default;
        result.game = settings.game;
        if (roomStatus.host == self_uid)
            ChangeToHost().Forget();
        else
            lastHostedRoom = "";
        return result;
    }

    /// <summary>Called when the server has let this device in. The response contains the server's time.</summary>
    protected virtual void OnServerEntered(Wolf.Response response) { }

    protected virtual void OnSettingsReceived() { }

    /// <summary>
    /// Called when a status or the actions of all players were downloaded,
    /// or when another device has changed the status.
    /// </summary>
    protected virtual void OnStatusReceived() { }

    /// <summary>Downloads more records during a join.</summary>
    protected virtual Task DownloadGameRecords(Wolf.Response result) => Task.CompletedTask;

    /// <summary>Leaves the room, or cancels joining it. The settings and the status stay unchanged.</summary>
    public virtual void Leave()
    {
        if (!HasLeft())
            lastRoom = (ID, Clocks.RealTime);
        currentVisit++;
        isSetUp = false;
        RemoveAllListeners();
        socket.LeaveRoom();
        ClearRecords();
    }

    /// <summary>
    /// Leaves the room after the connection was lost, in order to join it again.
    /// For the others, this player is absent and keeps the seat.
    /// </summary>
    public void LeaveToRejoin()
    {
        if (!HasLeft())
            lastReadyChoice = (ID, roomStatus.round, selfPlayer.ready);
        socket.CloseWithoutGoodbye();
        Leave();
    }

    /// <summary>
    /// Called when the player doesn't want to return to the room.
    /// If the player does return later, they aren't ready automatically.
    /// </summary>
    public void ClearReadyChoice() => lastReadyChoice = default;

    /// <summary>
    /// Requests that absent players are removed. The server does it, because it knows which players have returned.
    /// </summary>
    public void RemoveDisconnected() => socket.RemoveDisconnected();

    /// <summary>Finds the server and sends it a request. Tries again a few times if the server doesn't respond.</summary>
    async Task<Wolf.Response> Enter(Func<Task<ServerAddress?>> findServer, Func<ServerAddress, Task<Wolf.Response>> request)
    {
        var visit = currentVisit;
        for (var tries = 1; ; tries++)
        {
            var response = Wolf.Response.Failed(Wolf.ResponseCode.TIMEOUT, "this computer can't reach the server");
            if (await findServer() is { } found && visit == currentVisit)
            {
                await app.UploadPhoto(found);
                if (visit == currentVisit)
                {
                    server = found;
                    response = await request(found);
                }
            }
            if (visit != currentVisit)
                return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
            if (response.code != Wolf.ResponseCode.TIMEOUT || tries == MaxTries)
                return response;

            await Clocks.Delay(RetryDelay);
            if (visit != currentVisit)
                return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
        }
    }

    /// <summary>Downloads the records of a room that is being joined. Fails without settings, players or status.</summary>
    async Task<Wolf.Response> DownloadAll()
    {
        var result = await DownloadSettings();
        if (result.failed)
            return result;
        result.settings = true;

        var players = await DownloadPlayers();
        if (players.failed)
            return players;
        var status = await DownloadRoomStatus(false);
        if (status.failed)
            return status;
        result.players = result.status = true;

        await DownloadGameRecords(result);
        return result;
    }

    /// <param name="hasSeat">Whether the room has a record of this player.</param>
    private protected static Wolf.Response? JoinErrorFor(
        Wolf.GameID game, Wolf.Settings settings, Wolf.RoomStatus roomStatus, bool hasSeat)
    {
        if (roomStatus.version > kVersion)
            return Error(Wolf.ResponseCode.VERSION_MISMATCH, $"{roomStatus.status}, and {DescribeVersions(roomStatus.version)}");
        if (settings.game != game)
            return Error(Wolf.ResponseCode.ROOM_TYPE_MISMATCH, $"{settings.game}, not {game}");
        if (roomStatus.status != Wolf.StatusID.waiting && !hasSeat)
            return Error(Wolf.ResponseCode.ROOM_ALREADY_STARTED, $"{roomStatus.status}, and the player has no seat");
        return null;

        Wolf.Response Error(Wolf.ResponseCode code, string reason) =>
            new() { failed = true, code = code, game = settings.game, reason = reason };
    }

    protected virtual void Reset()
    {
        currentVisit++;
        isSetUp = false;
        isHost = false;
        isPositionUnknown = false;
        settings = new();
        roomStatus = new();
        ClearRecords();

        // Begins to listen before the first download, so that no change is missed.
        // The changes wait until the records have arrived.
        SetListeners();
    }

    protected virtual void ClearRecords()
    {
        d_players.Clear();
        roomEvents.Clear();
        ClearEventQueues();
    }
}
