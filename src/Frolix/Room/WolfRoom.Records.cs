using Frolix.Framework;

namespace Frolix.Room;

/// <summary>Downloads a game's records, and uploads changes by this device.</summary>
partial class WolfRoom
{
    public async Task<Wolf.Response> DownloadPlayerInfos() =>
        Replace(await DownloadLatest(socket.DownloadPlayerInfos), infos => d_playerInfos = ByUid(infos));

    public async Task<Wolf.Response> DownloadPlayerActions() =>
        Replace(await DownloadLatest(socket.DownloadPlayerActions), actions =>
        {
            d_playerActions = ByUid(actions);
            OnStatusReceived();
        });

    /// <summary>The keys of the boards that contain drawings; null if the server doesn't respond.</summary>
    public Task<List<string>?> GetAvailableBuckets() => socket.GetPlayerBinaryListKeys();

    /// <summary>Does nothing for the temporary record of a player without a seat.</summary>
    public void UploadPlayerInfo(Wolf.PlayerInfo info)
    {
        if (info.pid == Wolf.PlayerInfo.Placeholder)
            return;
        writeCount++;
        d_playerInfos[info.uid] = info;
        socket.UploadPlayerInfo(info);
        Raise(OnPlayerInfosChanged);
    }

    /// <summary>Creates an event that contains only a number, and sends it.</summary>
    public Wolf.RoomEvent UploadRoomEvent(Wolf.EventID id, int i)
    {
        var roomEvent = new Wolf.RoomEvent { id = id, param_int = i };
        roomEvents.Add(roomEvent);
        UploadRoomEvent(roomEvent);
        return roomEvent;
    }

    /// <summary>Shows a message to everybody. It isn't stored.</summary>
    public void UploadSelfPlayerEvent(string s, int f)
    {
        var playerEvent = new Wolf.PlayerEvent { uid = self_uid, msg = s, font = f };
        socket.UploadPlayerEvent(playerEvent);
        Raise(OnPlayerEvent, playerEvent);
    }

    public void UploadPlayerBucket(string id, byte[] b) =>
        socket.UploadPlayerBucket(id, b, () => Raise(OnPlayerBucketRefused, id));

    /// <summary>Deletes all drawings of the room.</summary>
    public void ClearPlayerBuckets() => socket.Emit("clear_player_bucket");

    // These methods send the local player's action.
    // The local record changes only when the server sends the action back. onDone is called when the server has stored it.

    public void SetSelfPlayerAction(Wolf.PlayerAction playerAction, Action? onDone = null)
    {
        playerAction.uid = self_uid;
        playerAction.day = roomStatus.day;
        playerAction.turn = roomStatus.turn;
        playerAction.call = roomStatus.call;
        UploadPlayerAction(playerAction, onDone);
    }

    public void SetSelfPlayerAction(Wolf.PlayerActionID id, string? target, bool confirmed, Action? onDone = null) =>
        SetSelfPlayerAction(new Wolf.PlayerAction { id = id, target = target, confirmed = confirmed }, onDone);

    public void SetSelfPlayerAction(Wolf.PlayerActionID id, Action? onDone = null) => SetSelfPlayerAction(id, null, true, onDone);

    public void SetSelfPlayerAction(Wolf.PlayerActionID id, string? target, Action? onDone = null) =>
        SetSelfPlayerAction(id, target, true, onDone);

    /// <summary>Sends the current action again, with one more part.</summary>
    public void AddToSelfPlayerAction(Wolf.PlayerActionSub playerAction, Action? onDone = null)
    {
        playerAction.uid = self_uid;
        playerAction.day = roomStatus.day;

        var action = ObjectCopier.Clone(selfPlayerAction);
        action.call = roomStatus.call;
        (action.next ??= []).Add(playerAction);
        UploadPlayerAction(action, onDone);
    }

    public void UploadPlayerAction(Wolf.PlayerAction playerAction, Action? onDone = null)
    {
        writeCount++;
        socket.UploadPlayerAction(playerAction, onDone);
    }
}
