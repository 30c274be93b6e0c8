namespace Frolix.Room;

/// <summary>
/// The records as a whole, and what this device writes: that goes to the server and shows here at once. Only the local player's
/// actions come back from the server like everybody's.
/// </summary>
partial class SharedRoom
{
    /// <summary>Counts what this device has sent: an answer that was under way meanwhile doesn't know of it.</summary>
    private protected int writeCount;

    /// <summary>This player has just come, and shows here before the server has said who came first.</summary>
    bool isPositionUnknown;

    // Each replaces what the room holds. Without an answer that stays, and the response says so. No callback is raised.

    public async Task<Wolf.Response> DownloadSettings()
    {
        if (await DownloadLatest(socket.DownloadSettings) is not { } downloaded)
            return Wolf.Response.Failed(Wolf.ResponseCode.ROOM_NOT_SET_UP);
        settings = downloaded;
        return new();
    }

    public async Task<Wolf.Response> DownloadPlayers() => Replace(await DownloadLatest(socket.DownloadPlayers), players =>
    {
        d_players = ByUid(players);
        isPositionUnknown &= !d_players.ContainsKey(self_uid);
    });

    /// <param name="_checkhost">Takes over or gives up the rules when the status says so.</param>
    public async Task<Wolf.Response> DownloadRoomStatus(bool _checkhost)
    {
        var response = Replace(await DownloadLatest(socket.DownloadRoomStatus), status =>
        {
            roomStatus = status;
            OnStatusReceived();
        });
        if (_checkhost && !response.failed && isSetUp)
            CheckHost();
        return response;
    }

    /// <summary>False when there was no answer; the old log stays then.</summary>
    public async Task<bool> DownloadRoomEvents()
    {
        if (await DownloadLatest(socket.DownloadRoomEventList) is not { } log)
            return false;
        DiscardKnownEvents(log);
        roomEvents = log;
        return true;
    }

    public void UploadSettings(Wolf.Settings changed)
    {
        writeCount++;
        settings = changed;
        socket.UploadSettings(changed);
        Raise(OnRoomSettingsChanged);
    }

    public void UploadPlayer(Wolf.Player player)
    {
        writeCount++;
        d_players[player.uid] = player;
        socket.UploadPlayer(player);
        Raise(OnPlayerChanged);
    }

    public void UploadRoomStatus(Wolf.RoomStatus status)
    {
        writeCount++;
        roomStatus = status;
        socket.UploadRoomStatus(status);
        Raise(OnRoomStatusChanged);
    }

    /// <summary>Makes an event of now and sends it.</summary>
    public Wolf.RoomEvent UploadRoomEvent(Wolf.EventID id, string? target, Wolf.RoomEvent? next)
    {
        var roomEvent = CreateRoomEvent(id, target, next);
        UploadRoomEvent(roomEvent);
        return roomEvent;
    }

    /// <summary>Sends an event that the caller has put into <see cref="roomEvents"/>.</summary>
    public void UploadRoomEvent(Wolf.RoomEvent roomEvent)
    {
        writeCount++;
        socket.UploadRoomEvent(roomEvent);
        Raise(OnRoomEvent, roomEvent);
    }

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
        UploadProfile(selfPlayer);
        UpdateProfilePic();
    }

    /// <summary>The name and picture may be others than when the record was made.</summary>
    void UploadProfile(Wolf.Player player)
    {
        player.name = app.ProfileName;
        player.profile_type = app.ProfilePicType;
        player.profile_icon = app.ProfilePicIconID;
        player.photo = app.PhotoAt(server);
        UploadPlayer(player);
    }

    private protected async Task<T?> DownloadLatest<T>(Func<Task<T?>> download) where T : class
    {
        while (true)
        {
            var previousWriteCount = writeCount;
            var visit = currentVisit;
            var downloaded = await download();
            if (visit != currentVisit)
                return null;
            if (downloaded == null || previousWriteCount == writeCount)
                return downloaded;
        }
    }

    private protected static Wolf.Response Replace<T>(T? downloaded, Action<T> replace) where T : class
    {
        if (downloaded == null)
            return Wolf.Response.Failed(Wolf.ResponseCode.SERVER_ERROR);
        replace(downloaded);
        return new();
    }

    private protected static OrderedDictionary<string, T> ByUid<T>(List<T> records) where T : Wolf.OwnedEntity =>
        new(records.Select(record => KeyValuePair.Create(record.uid, record)));

    /// <summary>
    /// Makes an event of now without sending it. Others get it only within the event that names it as its <c>next</c>;
    /// the host's own log has both.
    /// </summary>
    internal Wolf.RoomEvent CreateRoomEvent(Wolf.EventID id, string? target, Wolf.RoomEvent? next)
    {
        var roomEvent = new Wolf.RoomEvent
        {
            id = id, target = target, next = next,
            day = roomStatus.day, round = roomStatus.round, turn = roomStatus.turn,
        };
        roomEvents.Add(roomEvent);
        return roomEvent;
    }
}
