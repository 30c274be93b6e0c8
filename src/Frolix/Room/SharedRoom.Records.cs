namespace Frolix.Room;

/// <summary>
/// Downloads whole records, and uploads changes by this device. An upload changes the local record immediately,
/// except for the player's own actions. They are applied when the server returns them, like the actions of the others.
/// </summary>
partial class SharedRoom
{
    /// <summary>How often this device has sent a change. A download that began before the last change is outdated.</summary>
    private protected int writeCount;

    /// <summary>Whether this player has just joined, and the server hasn't sent the order of the players yet.</summary>
    bool isPositionUnknown;

    // The downloads replace the local records without raising their events.
    // If the server doesn't respond, the old records stay and the download fails.

    public async Task<Wolf.Response> DownloadSettings()
    {
        if (await DownloadLatest(socket.DownloadSettings) is not { } downloaded)
            return Wolf.Response.Failed(Wolf.ResponseCode.ROOM_NOT_SET_UP, "the server didn't send the room's settings");
        settings = downloaded;
        return new();
    }

    public async Task<Wolf.Response> DownloadPlayers() => Replace(await DownloadLatest(socket.DownloadPlayers), players =>
    {
        d_players = ByUid(players);
        isPositionUnknown &= !d_players.ContainsKey(self_uid);
    });

    /// <param name="_checkhost">Whether this device becomes the host, or stops being it, if the status says so.</param>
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

    /// <summary>False if the server doesn't respond. The old log stays in that case.</summary>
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

    /// <summary>Creates an event with the current day, round and turn, and sends it.</summary>
    public Wolf.RoomEvent UploadRoomEvent(Wolf.EventID id, string? target, Wolf.RoomEvent? next)
    {
        var roomEvent = CreateRoomEvent(id, target, next);
        UploadRoomEvent(roomEvent);
        return roomEvent;
    }

    /// <summary>Sends an event that the caller has already added to <see cref="roomEvents"/>.</summary>
    public void UploadRoomEvent(Wolf.RoomEvent roomEvent)
    {
        writeCount++;
        socket.UploadRoomEvent(roomEvent);
        Raise(OnRoomEvent, roomEvent);
    }

    /// <summary>Requests that all devices download this player's picture again.</summary>
    public void UpdateProfilePic()
    {
        socket.UpdateProfilePic(self_uid);
        Raise(OnProfilePicUpdated, self_uid);
    }

    /// <summary>Called when the user has changed the profile.</summary>
    void UpdatedProfile()
    {
        if (!connected || HasLeft())
            return;
        UploadProfile(selfPlayer);
        UpdateProfilePic();
    }

    /// <summary>Copies the current name and picture from the user's profile into the record, and uploads it.</summary>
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
            return Wolf.Response.Failed(Wolf.ResponseCode.SERVER_ERROR, "the server didn't send all records");
        replace(downloaded);
        return new();
    }

    private protected static OrderedDictionary<string, T> ByUid<T>(List<T> records) where T : Wolf.OwnedEntity =>
        new(records.Select(record => KeyValuePair.Create(record.uid, record)));

    /// <summary>
    /// Creates an event with the current day, round and turn, without sending it.
    /// Other devices receive it only as the <c>next</c> of another event. The host's log contains both.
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
