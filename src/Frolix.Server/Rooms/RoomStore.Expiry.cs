namespace Frolix.Server.Rooms;

/// <summary>Closes unused rooms. A file keeps the time of the last use while the computer is off.</summary>
partial class RoomStore
{
    /// <summary>How often the time of the last use is saved while a player is in a room.</summary>
    static readonly TimeSpan LastUseWriteInterval = TimeSpan.FromSeconds(10);

    DateTimeOffset lastUseWrittenAt;

    /// <summary>The date of this file is the time of the last use.</summary>
    string LastUsePath => Path.Combine(journalFolder!, "used");

    /// <summary>
    /// Players can't find an expired room, even if it still exists.
    /// On a player's server, this can be a room with players. They were in it when the computer fell asleep.
    /// </summary>
    bool IsExpired(Room room) => (isPlayerOwned || room.IsEmpty) && UtcNow - room.LastUse > EmptyRoomLife;

    /// <summary>Saves when a player was last in a room.</summary>
    void SaveLastUse()
    {
        // The next server compares the date of the file with the system's clock.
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
