namespace Frolix.Server.Rooms;

/// <summary>
/// The expiry of unused rooms on a player's server. The computer may be off or asleep between two evenings.
/// </summary>
partial class RoomStore
{
    /// <summary>How often the time of the last use is saved while a player is in a room.</summary>
    static readonly TimeSpan LastUseWriteInterval = TimeSpan.FromSeconds(10);

    DateTimeOffset lastUseWrittenAt;

    /// <summary>The date of this file is the time of the last use.</summary>
    string LastUsePath => Path.Combine(journalFolder!, "used");

    /// <summary>Players can't find an expired room, even if it still exists.</summary>
    bool IsExpired(Room room) => isPlayerOwned && UtcNow - room.LastUse > EmptyRoomLife;

    /// <summary>Closes rooms that were unused for too long, and saves when a player was last in a room.</summary>
    void DropExpiredRooms()
    {
        foreach (var (_, room) in rooms)
            if (IsExpired(room))
                CloseExpired(room);
            else if (!room.IsEmpty)
                room.LastUse = UtcNow;

        var now = time.SystemTime;
        if (journalFolder == null || members.IsEmpty || (now - lastUseWrittenAt).Duration() < LastUseWriteInterval)
            return;
        lastUseWrittenAt = now;
        try
        {
            Directory.CreateDirectory(journalFolder);
            File.Create(LastUsePath).Dispose();
            File.SetLastWriteTimeUtc(LastUsePath, now.UtcDateTime);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Without a recent time, the next server doesn't restore the rooms.
        }
    }

    void CloseExpired(Room room)
    {
        Reported($"A room was closed, because it was unused for {(UtcNow - room.LastUse).TotalMinutes:0} minutes.");
        IRoomPeer[] peers;
        lock (room.Gate)
            peers = [.. room.Peers];
        foreach (var peer in peers)
        {
            Leave(peer, goodbye: true);
            peer.Close();
        }
        Drop(room);
    }
}
