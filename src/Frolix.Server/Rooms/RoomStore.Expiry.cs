namespace Frolix.Server.Rooms;

/// <summary>
/// The expiry of unused rooms on a player's server. The computer may be off or asleep between two evenings.
/// Only the system's clock continues then, so it decides when a room expires.
/// </summary>
partial class RoomStore
{
    /// <summary>How often the time of the last use is saved while a player is in a room.</summary>
    static readonly TimeSpan LastUseWriteInterval = TimeSpan.FromSeconds(10);

    DateTimeOffset lastUseWrittenAt;

    /// <summary>The date of this file is the time of the last use.</summary>
    string LastUsePath => Path.Combine(journalFolder!, "used");

    /// <summary>Players can't find an expired room, even if it still exists.</summary>
    bool IsExpired(Room room) => isPlayerOwned && time.SystemTime - room.LastUse > EmptyRoomLife;

    /// <summary>Closes rooms that were unused for too long, and saves when a player was last in a room.</summary>
    void DropExpiredRooms()
    {
        var now = time.SystemTime;
        foreach (var (_, room) in rooms)
            if (IsExpired(room))
                EndUnlessFriendsAnswer(room);
            else if (!room.IsEmpty)
                room.LastUse = now;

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

    /// <summary>
    /// Closes an expired room, unless a friend's connection still works.
    /// In that case, the user has only changed the clock, because no connection survives such a long sleep.
    /// </summary>
    void EndUnlessFriendsAnswer(Room room)
    {
        IRoomPeer[] peers;
        lock (room.Gate)
            peers = [.. room.Peers];

        var friends = Array.FindAll(peers, peer => !peer.Household.IsLocal);
        var silent = 0;
        if (friends.Length == 0)
            End();
        foreach (var friend in friends)
        {
            friend.CheckConnection(responds =>
            {
                if (responds)
                    room.LastUse = time.SystemTime;
                else if (Interlocked.Increment(ref silent) == friends.Length)
                    End();
            });
        }

        void End()
        {
            var unusedTime = time.SystemTime - room.LastUse;
            Reported($"A room was closed, because this computer's clock says that it was unused for {unusedTime.TotalMinutes:0} minutes.");
            foreach (var peer in peers)
            {
                Leave(peer, goodbye: true);
                peer.Close();
            }
            Drop(room);
        }
    }
}
