using Frolix.Engine;

namespace Frolix.Room;

/// <summary>Who runs the rules: one device at a time, the one that the room's status names.</summary>
partial class SharedRoom
{
    /// <summary>A moment in which the former host's last changes arrive.</summary>
    const double TakeOverDelay = .3;

    /// <summary>The visit in which this device is taking over; -1 when it isn't.</summary>
    int takeOverVisit = -1;

    /// <summary>
    /// The room that this device last ran the rules of, as long as nobody else does:
    /// who comes back to it as its host is no new one.
    /// </summary>
    string lastHostedRoom = "";

    /// <summary>Hands the rules to another player, unless that player is away or the server refuses.</summary>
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

    /// <summary>Takes over or gives up, as the status says.</summary>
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

    /// <summary>What else follows from running the rules.</summary>
    protected virtual void OnTookOver() { }

    /// <summary>Ends the time in which nobody could take over.</summary>
    protected virtual void EndSuspension()
    {
        roomStatus.suspended = false;
        UploadRoomStatus(roomStatus);
    }
}
