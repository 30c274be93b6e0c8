using Frolix.Engine;

namespace Frolix.Room;

/// <summary>Into a room, through its phases and out of it again.</summary>
partial class SharedRoom
{
    const int MaxTries = 3;
    const double RetryDelay = 1;

    /// <summary>Counts hostings, joins and departures, so that what was begun for an earlier room ends quietly.</summary>
    protected int currentVisit { get; private set; }

    /// <summary>What this player said last about the next game: a dead line may have lost it.</summary>
    (string Room, int Round, bool IsReady) lastReadyChoice;

    /// <summary>The records of the current room are here.</summary>
    protected bool isSetUp { get; private set; }

    /// <param name="code">The room's id; empty leaves the choice to the server.</param>
    /// <param name="at">The server; null for that of the room beside it, or for the usual one.</param>
    protected async Task<Wolf.Response> Host(Wolf.Settings initialSettings, string code, ServerAddress? at, int profile_type, string profile_icon)
    {
        Reset();
        var response = await Enter(
            () => at == null ? app.FindServerForNewRoom(this) : app.FindCurrentAddress(at),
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

    /// <param name="at">The server; null for the one that the room's code tells.</param>
    protected async Task<Wolf.Response> Join(Wolf.GameID game, string room, ServerAddress? at)
    {
        Reset();
        room = room.ToLowerInvariant();
        var visit = currentVisit;
        var response = await Enter(
            () => app.FindCurrentAddress(at ?? app.ServerIPForJoining(room)),
            found => socket.Join(found, room, self_uid));
        if (response.failed)
            return response;

        OnServerEntered(response);
        await Clocks.Delay(kDownloadDelay * .001);
        var result = await DownloadAll();
        // What a later version has written can't all be read.
        if (result.failed && connected && await socket.DownloadVersion() is { version: > kVersion })
            result = Wolf.Response.Failed(Wolf.ResponseCode.VERSION_MISMATCH);
        if (visit != currentVisit)
            return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
        if (result.failed)
            return result;
        if (JoinErrorFor(game, settings, roomStatus, d_players.ContainsKey(self_uid)) is { } code)
            return new() { failed = true, code = code, game = settings.game };

        OnSettingsReceived();
        var isReady = lastReadyChoice == (ID, roomStatus.round, true);
        if (roomStatus.status == Wolf.StatusID.waiting)
        {
            isPositionUnknown = !d_players.TryGetValue(self_uid, out var previousRecord);
            var player = createSelfPlayerFromScratch();
            // Whose line was dead is as ready as before.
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

        // Nobody else looks after a line that broke meanwhile.
        if (!connected)
            return Wolf.Response.Failed(Wolf.ResponseCode.TIMEOUT);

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

    /// <summary>The server has let this device in, and told its time.</summary>
    protected virtual void OnServerEntered(Wolf.Response response) { }

    protected virtual void OnSettingsReceived() { }

    /// <summary>The server has sent the status. This device's own doesn't come this way.</summary>
    protected virtual void OnStatusReceived() { }

    /// <summary>What else there is to fetch on joining.</summary>
    protected virtual Task DownloadGameRecords(Wolf.Response result) => Task.CompletedTask;

    /// <summary>Leaves the room, also one that is being joined. The settings and the status stay as they were.</summary>
    public virtual void Leave()
    {
        currentVisit++;
        isSetUp = false;
        RemoveAllListeners();
        socket.LeaveRoom();
        ClearRecords();
    }

    /// <summary>Leaves the room, whose line is dead, to join it again. The others see this player as away, and the place is kept.</summary>
    public void LeaveToRejoin()
    {
        if (!HasLeft())
            lastReadyChoice = (ID, roomStatus.round, selfPlayer.ready);
        socket.CloseWithoutGoodbye();
        Leave();
    }

    /// <summary>The player doesn't want to come back. Who does so later all the same isn't ready at once.</summary>
    public void ClearReadyChoice() => lastReadyChoice = default;

    /// <summary>
    /// Frees the places of players whose connection dropped. They go when the server says so: it knows who is back by now.
    /// </summary>
    public void RemoveDisconnected() => socket.RemoveDisconnected();

    /// <summary>Asks the server, wherever it is by now, and again when nobody answers, a few times.</summary>
    async Task<Wolf.Response> Enter(Func<Task<ServerAddress?>> findServer, Func<ServerAddress, Task<Wolf.Response>> request)
    {
        var visit = currentVisit;
        for (var tries = 1; ; tries++)
        {
            var response = Wolf.Response.Failed(Wolf.ResponseCode.TIMEOUT);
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

    /// <summary>Fetches the records of a room that is being joined. Without settings, status and players there is no room.</summary>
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

    /// <param name="hasSeat">This player is among those who began the game.</param>
    private protected Wolf.ResponseCode? JoinErrorFor(Wolf.GameID game, Wolf.Settings settings, Wolf.RoomStatus roomStatus, bool hasSeat)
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
        if (roomStatus.status != Wolf.StatusID.waiting && !hasSeat)
        {
            LogError($"cannot join: {roomStatus.status}");
            return Wolf.ResponseCode.ROOM_ALREADY_STARTED;
        }
        return null;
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

        // From before the first download on, so that no change is missed; changes wait until the records are here.
        SetListeners();
    }

    protected virtual void ClearRecords()
    {
        d_players.Clear();
        roomEvents.Clear();
        ClearEventQueues();
    }
}
