namespace Frolix.Room;

/// <summary>
/// Changes to a game's records by other players.
/// They wait in queues, like the other changes in <see cref="SharedRoom"/>.
/// </summary>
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
        socket.SetPlayerEventListener(playerEvent => Raise(OnPlayerEvent, playerEvent));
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

    /// <summary>
    /// The event <c>clear_actions</c> ends all actions that arrived before it.
    /// Later actions stay, although they are applied before the event.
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

    /// <summary>Clears everything except the drawings, which belong to the boards.</summary>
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

    /// <summary>
    /// Clears actions that were sent before the host requested new ones, so that all devices have the same actions.
    /// </summary>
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
        // After the app has slept, the end of the game and this restart arrive together. The screens need to see the end first.
        ApplyChanges();
        Engine.Log.Notice($"The host takes everybody back to the lobby. The status was {roomStatus.status}.");
        // A download that is still running may contain records from before the restart.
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
