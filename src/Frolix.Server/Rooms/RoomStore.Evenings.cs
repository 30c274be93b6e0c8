namespace Frolix.Server.Rooms;

/// <summary>
/// On a player's machine the next evening begins anew. It is off or asleep in between,
/// and then only the system's clock goes on, by which rooms end here.
/// </summary>
partial class RoomStore
{
    /// <summary>How old the note of the last use may be while somebody is in a room: it is written to disk.</summary>
    static readonly TimeSpan LastUseWriteInterval = TimeSpan.FromSeconds(10);

    DateTimeOffset lastUseWrittenAt;

    /// <summary>A file that is touched as long as somebody is in a room.</summary>
    string LastUsePath => Path.Combine(journalFolder!, "used");

    /// <summary>Nobody finds it any more, also while it is still to be ended.</summary>
    bool IsExpired(Room room) => isPlayerOwned && time.SystemTime - room.LastUse > EmptyRoomLife;

    /// <summary>Ends the rooms in which nobody has been for too long.</summary>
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
            // Where nothing can be written, rooms end with the server.
        }
    }

    /// <summary>
    /// The lines of friends don't outlive such a sleep.
    /// Where one still stands, somebody has set the clock in the middle of a game.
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
            foreach (var peer in peers)
            {
                Leave(peer, goodbye: true);
                peer.Close();
            }
            Drop(room);
        }
    }
}
