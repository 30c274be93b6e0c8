using Frolix.Framework;

namespace Frolix.Room;

/// <summary>
/// What others change. It waits in a queue for each kind of record and is applied after the frame, always in the same order of
/// kinds; a kind also waits while all of its records are being downloaded, so that no change overtakes them.
/// The host writes settings, player infos and events itself and takes none from the server.
/// </summary>
partial class WolfRoom
{
    readonly Queue<(string Uid, Wolf.Player? Player)> l_playerQueue = new();
    readonly Queue<(string Uid, Wolf.PlayerInfo? Info)> l_playerInfoQueue = new();
    readonly Queue<Wolf.PlayerAction> l_playerActionQueue = new();
    readonly Queue<Wolf.RoomStatus> l_statusQueue = new();
    readonly Queue<Wolf.Settings> l_settingsQueue = new();
    readonly Queue<Wolf.RoomEvent> l_eventQueue = new();
    readonly Queue<(string Key, byte[] Bucket)> l_bucketQueue = new();

    void SetListeners()
    {
        socket.SetConnectedListener(() =>
        {
            Log("Connected");
            Raise(OnConnected);
        });
        socket.SetDisconnectedListener(() =>
        {
            Log("Disconnected");
            Raise(OnDisconnected);
        });
        socket.SetPlayerListener(player => l_playerQueue.Enqueue((player.uid, player)), uid => l_playerQueue.Enqueue((uid, null)));
        socket.SetPlayerInfoListener(
            FromHost<Wolf.PlayerInfo>(info => l_playerInfoQueue.Enqueue((info.uid, info))),
            FromHost<string>(uid => l_playerInfoQueue.Enqueue((uid, null))));
        socket.SetPlayerActionListener(l_playerActionQueue.Enqueue);
        socket.SetRoomStatusListener(l_statusQueue.Enqueue);
        socket.SetSettingsListener(FromHost<Wolf.Settings>(l_settingsQueue.Enqueue));
        socket.SetRoomEventListener(FromHost<Wolf.RoomEvent>(AddEvent));
        socket.SetPlayerBucketListener((key, bucket) => l_bucketQueue.Enqueue((key, bucket)));
        socket.SetPlayerEventListener(playerEvent => Raise(OnPlayerEvent, playerEvent));
        socket.SetProfilePicListener(uid => Raise(OnProfilePicUpdated, uid));
        socket.SetRestartGameListener(Restarted);

        Action<T> FromHost<T>(Action<T> action) => value =>
        {
            if (!isHost)
                action(value);
        };
    }

    void RemoveAllListeners()
    {
        socket.SetConnectedListener(null);
        socket.SetDisconnectedListener(null);
        socket.SetPlayerListener(null, null);
        socket.SetPlayerInfoListener(null, null);
        socket.SetPlayerActionListener(null);
        socket.SetRoomStatusListener(null);
        socket.SetSettingsListener(null);
        socket.SetRoomEventListener(null);
        socket.SetPlayerBucketListener(null);
        socket.SetPlayerEventListener(null);
        socket.SetProfilePicListener(null);
        socket.SetRestartGameListener(null);
    }

    void ApplyChanges(bool evenWhileDownloading = false)
    {
        if (isSetUp)
        {
            Apply(l_playerQueue, socket.downloading_player, ApplyPlayer);
            Apply(l_playerInfoQueue, socket.downloading_playerInfo, ApplyPlayerInfo);
            Apply(l_playerActionQueue, socket.downloading_playerActions, ApplyPlayerAction);
            Apply(l_statusQueue, socket.downloading_roomStatus, ApplyRoomStatus);
            Apply(l_settingsQueue, socket.downloading_settings, ApplySettings);
            Apply(l_eventQueue, socket.downloading_events, ApplyRoomEvent);
        }
        Apply(l_bucketQueue, downloading_binary, ApplyBucket);

        void Apply<T>(Queue<T> queue, bool downloading, Action<T> apply)
        {
            while ((!downloading || evenWhileDownloading) && queue.TryDequeue(out var change))
                apply(change);
        }
    }

    void ApplyPlayer((string Uid, Wolf.Player? Player) change)
    {
        if (change.Player == null)
            d_players.Remove(change.Uid);
        else
            d_players[change.Uid] = change.Player;
        Raise(OnPlayerChanged);
    }

    void ApplyPlayerInfo((string Uid, Wolf.PlayerInfo? Info) change)
    {
        if (change.Info == null)
            d_playerInfos.Remove(change.Uid);
        else
            d_playerInfos[change.Uid] = change.Info;
        Raise(OnPlayerInfosChanged);
    }

    void ApplyPlayerAction(Wolf.PlayerAction action)
    {
        d_playerActions[action.uid] = action;
        Raise(OnPlayerActionsChanged);
        if (isHost)
            Guard(() => PlayerActionUpdated(action));
    }

    void ApplyRoomStatus(Wolf.RoomStatus status)
    {
        if (isHost && status.host == self_uid)
        {
            // This device's own status is newer, but for what the server writes.
            (roomStatus.host, roomStatus.suspended, roomStatus.suspend_start) = (status.host, status.suspended, status.suspend_start);
            if (roomStatus.suspended)
                EndSuspension();
            else
                Raise(OnRoomStatusChanged);
            return;
        }
        roomStatus = status;
        Raise(OnRoomStatusChanged);
        if (isSetUp)
            CheckHost();
    }

    void ApplySettings(Wolf.Settings changed)
    {
        settings = changed;
        Raise(OnRoomSettingsChanged);
    }

    /// <summary>The actions that have arrived before this event are over; one that comes after it must stay, although it is applied first.</summary>
    void AddEvent(Wolf.RoomEvent roomEvent)
    {
        if (roomEvent.id == Wolf.EventID.clear_actions)
            foreach (var action in d_playerActions.Values.Concat(l_playerActionQueue))
                action.id = Wolf.PlayerActionID.none;
        l_eventQueue.Enqueue(roomEvent);
    }

    void ApplyRoomEvent(Wolf.RoomEvent roomEvent)
    {
        switch (roomEvent.id)
        {
            case Wolf.EventID.clear_actions:
                Raise(OnPlayerActionsChanged);
                break;
            case Wolf.EventID.clear:
                roomEvents.Clear();
                break;
            default:
                roomEvents.Add(roomEvent);
                Raise(OnRoomEvent, roomEvent);
                break;
        }
    }

    void ApplyBucket((string Key, byte[] Bucket) change)
    {
        foreach (var one in Delegate.EnumerateInvocationList(OnPlayerBucket))
            Guard(() => one(change.Key, change.Bucket));
    }

    void Restarted()
    {
        if (isHost)
            return;
        d_playerInfos.Clear();
        roomEvents.Clear();
        d_playerActions.Clear();
        l_playerInfoQueue.Clear();
        l_eventQueue.Clear();
        l_playerActionQueue.Clear();
        Raise(OnRestart);
    }

    /// <summary>All but the drawings, which belong to boards and not to the room's records.</summary>
    void ClearEventQueues()
    {
        l_playerQueue.Clear();
        l_playerInfoQueue.Clear();
        l_playerActionQueue.Clear();
        l_statusQueue.Clear();
        l_settingsQueue.Clear();
        l_eventQueue.Clear();
    }

    /// <summary>Drops the waiting events that a downloaded log already ends with.</summary>
    void ForgetKnownEvents(List<Wolf.RoomEvent> log)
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
