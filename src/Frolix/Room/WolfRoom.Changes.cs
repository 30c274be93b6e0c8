namespace Frolix.Room;

/// <summary>What others change in a game; it waits for its turn as what they change in any <see cref="SharedRoom"/>.</summary>
partial class WolfRoom
{
    readonly Queue<(string Uid, Wolf.PlayerInfo? Info)> l_playerInfoQueue = new();
    readonly Queue<Wolf.PlayerAction> l_playerActionQueue = new();
    readonly Queue<(string Key, byte[] Bucket)> l_bucketQueue = new();

    protected override void SetListeners()
    {
        base.SetListeners();
        socket.SetPlayerInfoListener(
            UnlessHost<Wolf.PlayerInfo>(info => l_playerInfoQueue.Enqueue((info.uid, info))),
            UnlessHost<string>(uid => l_playerInfoQueue.Enqueue((uid, null))));
        socket.SetPlayerActionListener(l_playerActionQueue.Enqueue);
        socket.SetPlayerBucketListener((key, bucket) => l_bucketQueue.Enqueue((key, bucket)));
        socket.SetPlayerEventListener(HandlePlayerEvent);
        socket.SetRestartGameListener(HandleRestart);
    }

    protected override void RemoveAllListeners()
    {
        base.RemoveAllListeners();
        socket.SetPlayerInfoListener(null, null);
        socket.SetPlayerActionListener(null);
        socket.SetPlayerEventListener(null);
        socket.SetPlayerBucketListener(null);
        socket.SetRestartGameListener(null);
    }

    protected override void ApplyChanges(bool evenWhileDownloading = false)
    {
        base.ApplyChanges(evenWhileDownloading);
        Apply(l_bucketQueue, downloading_binary && !evenWhileDownloading, ApplyBucket);
    }

    protected override void ApplyGameRecords(bool evenWhileDownloading)
    {
        Apply(l_playerInfoQueue, socket.downloading_playerInfo && !evenWhileDownloading, ApplyPlayerInfo);
        Apply(l_playerActionQueue, socket.downloading_playerActions && !evenWhileDownloading, ApplyPlayerAction);
    }

    /// <summary>Who knocks is kept in mind, so that the next lobby can tell whoever has the room by then.</summary>
    void HandlePlayerEvent(Wolf.PlayerEvent playerEvent)
    {
        if (!d_players.ContainsKey(playerEvent.uid) && roomStatus.latecomers.Count < Wolf.MaxPlayers)
        {
            var isNew = roomStatus.latecomers.TryAdd(playerEvent.uid, Wolf.ToSingleLine(playerEvent.msg, Wolf.MaxNameLength));
            if (isNew && isHost)
                UploadRoomStatus(roomStatus);
        }
        Raise(OnPlayerEvent, playerEvent);
    }

    protected override void ApplyRoomStatus(Wolf.RoomStatus status)
    {
        // A host whose line was dead hasn't heard all that this device has.
        if (status.host == self_uid && !isHost)
            foreach (var (uid, name) in roomStatus.latecomers)
                status.latecomers.TryAdd(uid, name);
        base.ApplyRoomStatus(status);
    }

    /// <summary>Who is in waits no longer, also after leaving again.</summary>
    void RemoveArrivedLatecomers()
    {
        if (!isHost)
            return;
        var arrived = roomStatus.latecomers.Keys.Where(d_players.ContainsKey).ToArray();
        if (arrived.Length == 0)
            return;
        foreach (var uid in arrived)
            roomStatus.latecomers.Remove(uid);
        UploadRoomStatus(roomStatus);
    }

    /// <summary>
    /// The actions that have arrived before this event are over;
    /// one that comes after it must stay, although it is applied first.
    /// </summary>
    protected override void AddEvent(Wolf.RoomEvent roomEvent)
    {
        if (roomEvent.id == Wolf.EventID.clear_actions)
            foreach (var action in d_playerActions.Values.Concat(l_playerActionQueue))
                action.id = Wolf.PlayerActionID.none;
        base.AddEvent(roomEvent);
    }

    protected override void ApplyRoomEvent(Wolf.RoomEvent roomEvent)
    {
        if (roomEvent.id == Wolf.EventID.clear_actions)
            Raise(OnPlayerActionsChanged);
        else
            base.ApplyRoomEvent(roomEvent);
    }

    /// <summary>All but the drawings, which belong to boards and not to the room's records.</summary>
    protected override void ClearRecords()
    {
        base.ClearRecords();
        d_playerActions.Clear();
        d_playerInfos.Clear();
        l_playerInfoQueue.Clear();
        l_playerActionQueue.Clear();
    }

    void ApplyPlayerInfo((string Uid, Wolf.PlayerInfo? Info) change)
    {
        if (change.Info == null)
            d_playerInfos.Remove(change.Uid);
        else
            d_playerInfos[change.Uid] = change.Info;
        Raise(OnPlayerInfosChanged);
    }

    /// <summary>What was on its way while the host asked anew is void on every device, so that all see the same actions.</summary>
    protected override void OnStatusReceived()
    {
        foreach (var action in d_playerActions.Values.Where(IsOutdated))
            action.Clear();
    }

    bool IsOutdated(Wolf.PlayerAction action) => action.call != 0 && action.call < roomStatus.call;

    void ApplyPlayerAction(Wolf.PlayerAction action)
    {
        if (IsOutdated(action))
            action.Clear();
        d_playerActions[action.uid] = action;
        Raise(OnPlayerActionsChanged);
        if (isHost)
            RunAndLogErrors(() => PlayerActionUpdated(action));
    }

    void ApplyBucket((string Key, byte[] Bucket) change)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(OnPlayerBucket))
            RunAndLogErrors(() => handler(change.Key, change.Bucket));
    }

    void HandleRestart()
    {
        if (isHost)
            return;
        // Whose app has stood still hears how the game ended and that it is over in one moment.
        ApplyChanges();
        // What is being downloaded may be from before.
        writeCount++;

        d_playerInfos.Clear();
        roomEvents.Clear();
        d_playerActions.Clear();
        l_playerInfoQueue.Clear();
        ClearEvents();
        l_playerActionQueue.Clear();
        Raise(OnRestart);
    }
}
