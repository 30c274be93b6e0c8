using Frolix.Engine;

namespace Frolix.Room;

/// <summary>The host's device runs the rules. There is only one host at a time, who is named in the room's status.</summary>
partial class SharedRoom
{
    /// <summary>Seconds to wait for the last changes by the former host.</summary>
    const double TakeOverDelay = .3;

    /// <summary>The <see cref="currentVisit"/> in which this device is becoming the host; -1 if it isn't.</summary>
    int takeOverVisit = -1;

    /// <summary>
    /// The last room in which this device was the host; empty after another device has become the host.
    /// A player who returns to this room is not a new host.
    /// </summary>
    string lastHostedRoom = "";

    /// <summary>Makes another player the host, unless that player is absent or the server refuses.</summary>
    public void TransferHost(string uid)
    {
        if (!d_players.TryGetValue(uid, out var player) || player.disconnected)
            return;
        var visit = currentVisit;
        writeCount++;
        socket.Emit<string>("transfer_host", response =>
        {
            if (response == "failed" || visit != currentVisit)
                return;
            roomStatus.host = uid;
            ChangeToClient();
            Raise(OnRoomStatusChanged);
        }, uid);
    }

    /// <summary>Becomes the host or stops being it, depending on the status.</summary>
    public void CheckHost()
    {
        var isNamedHost = roomStatus.host == self_uid;
        if (isNamedHost && !isHost)
            ChangeToHost().Forget();
        else if (!isNamedHost && isHost)
            ChangeToClient();
    }

    public async Task ChangeToHost()
    {
        if (takeOverVisit == currentVisit)
            return;
        var visit = currentVisit;
        takeOverVisit = currentVisit;
        Log("changed to host");
        await Clocks.Delay(TakeOverDelay);
        if (visit != currentVisit)
            return;

        ApplyChanges(evenWhileDownloading: true);
        if (visit != currentVisit)
            return;
        takeOverVisit = -1;
        if (roomStatus.host != self_uid || isHost)
            return;

        isHost = true;
        if (roomStatus.suspended)
            EndSuspension();
        Raise(OnChangedToHost);
        if (lastHostedRoom != ID)
            Raise(OnNamedHost);
        lastHostedRoom = ID;
        OnTookOver();
    }

    public void ChangeToClient()
    {
        isHost = false;
        lastHostedRoom = "";
        Raise(OnChangedToClient);
    }

    /// <summary>Called when this device has become the host.</summary>
    protected virtual void OnTookOver() { }

    /// <summary>Continues a room that was suspended because no device could be the host.</summary>
    protected virtual void EndSuspension()
    {
        roomStatus.suspended = false;
        UploadRoomStatus(roomStatus);
    }
}
