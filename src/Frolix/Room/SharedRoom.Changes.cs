using Frolix.Framework;

namespace Frolix.Room;

/// <summary>
/// Changes by other players.
/// They wait in one queue for each kind of record and are applied after the frame, always in the same order of kinds.
/// A queue also waits during a download of all its records, so that no change is applied too early.
/// The host writes settings, player infos and events, and ignores changes to them from the server.
/// </summary>
partial class SharedRoom
{
    readonly Queue<(string Uid, Wolf.Player? Player)> l_playerQueue = new();
    readonly Queue<Wolf.RoomStatus> l_statusQueue = new();
    readonly Queue<Wolf.Settings> l_settingsQueue = new();
    readonly Queue<Wolf.RoomEvent> l_eventQueue = new();

    protected virtual void SetListeners()
    {
        socket.SetConnectedListener(() =>
        {
            Log("Connected");
            Raise(OnConnected);
        });
        socket.SetDisconnectedListener(() =>
        {
            Log("Disconnected");
            lossReason = socket.Manager?.EndReason ?? "";
            Raise(OnDisconnected);
        });
        socket.SetPlayerListener(
            player => l_playerQueue.Enqueue((player.uid, player)),
            uid => l_playerQueue.Enqueue((uid, null)));
        socket.SetRoomStatusListener(l_statusQueue.Enqueue);
        socket.SetSettingsListener(UnlessHost<Wolf.Settings>(l_settingsQueue.Enqueue));
        socket.SetRoomEventListener(UnlessHost<Wolf.RoomEvent>(AddEvent));
        socket.SetProfilePicListener(uid => Raise(OnProfilePicUpdated, uid));
    }

    /// <summary>Returns a handler that does nothing on the host's device. The host writes these records itself.</summary>
    protected Action<T> UnlessHost<T>(Action<T> action) => value =>
    {
        if (!isHost)
            action(value);
    };

    protected virtual void RemoveAllListeners()
    {
        socket.SetConnectedListener(null);
        socket.SetDisconnectedListener(null);
        socket.SetPlayerListener(null, null);
        socket.SetRoomStatusListener(null);
        socket.SetSettingsListener(null);
        socket.SetRoomEventListener(null);
        socket.SetProfilePicListener(null);
    }

    protected virtual void ApplyChanges(bool evenWhileDownloading = false)
    {
        if (!isSetUp)
            return;
        Apply(l_playerQueue, socket.downloading_player && !evenWhileDownloading, ApplyPlayer);
        ApplyGameRecords(evenWhileDownloading);
        Apply(l_statusQueue, socket.downloading_roomStatus && !evenWhileDownloading, ApplyRoomStatus);
        Apply(l_settingsQueue, socket.downloading_settings && !evenWhileDownloading, ApplySettings);
        Apply(l_eventQueue, socket.downloading_events && !evenWhileDownloading, ApplyRoomEvent);
    }

    /// <summary>Applies changes to a game's records, after those to the players and before those to the status.</summary>
    protected virtual void ApplyGameRecords(bool evenWhileDownloading) { }

    protected static void Apply<T>(Queue<T> queue, bool isWaiting, Action<T> apply)
    {
        while (!isWaiting && queue.TryDequeue(out var change))
            apply(change);
    }

    void ApplyPlayer((string Uid, Wolf.Player? Player) change)
    {
        if (change.Player == null || change.Uid == self_uid && isPositionUnknown)
            d_players.Remove(change.Uid);
        if (change.Player != null)
            d_players[change.Uid] = change.Player;
        isPositionUnknown &= change.Uid != self_uid;
        Raise(OnPlayerChanged);
    }

    void ApplyRoomStatus(Wolf.RoomStatus status)
    {
        if (isHost && status.host == self_uid)
        {
            // This device's status is newer, except for the values that the server sets.
            roomStatus.host = status.host;
            roomStatus.suspended = status.suspended;
            roomStatus.suspend_start = status.suspend_start;
            if (roomStatus.suspended)
                EndSuspension();
            else
                Raise(OnRoomStatusChanged);
            return;
        }

        roomStatus = status;
        OnStatusReceived();
        Raise(OnRoomStatusChanged);
        if (isSetUp)
            CheckHost();
    }

    void ApplySettings(Wolf.Settings changed)
    {
        settings = changed;
        Raise(OnRoomSettingsChanged);
    }

    protected virtual void AddEvent(Wolf.RoomEvent roomEvent) => l_eventQueue.Enqueue(roomEvent);

    protected void ClearEvents() => l_eventQueue.Clear();

    protected virtual void ApplyRoomEvent(Wolf.RoomEvent roomEvent)
    {
        if (roomEvent.id == Wolf.EventID.clear)
        {
            roomEvents.Clear();
            return;
        }
        roomEvents.Add(roomEvent);
        Raise(OnRoomEvent, roomEvent);
    }

    void ClearEventQueues()
    {
        l_playerQueue.Clear();
        l_statusQueue.Clear();
        l_settingsQueue.Clear();
        l_eventQueue.Clear();
    }

    /// <summary>Removes waiting events that are already at the end of a downloaded log.</summary>
    void DiscardKnownEvents(List<Wolf.RoomEvent> log)
    {
        var waiting = l_eventQueue.Select(Text).ToArray();
        var known = log.TakeLast(waiting.Length).Select(Text).ToArray();
        var count = known.Length;
        while (!known.AsSpan(known.Length - count).SequenceEqual(waiting.AsSpan(0, count)))
            count--;
        for (; count > 0; count--)
            l_eventQueue.Dequeue();

        static string Text(Wolf.RoomEvent roomEvent) => Json.Write(roomEvent, ContractResolver.Compact);
    }
}
