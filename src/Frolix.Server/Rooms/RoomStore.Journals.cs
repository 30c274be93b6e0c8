using System.Buffers;
using System.Collections.Concurrent;

namespace Frolix.Server.Rooms;

/// <summary>Rooms outlive their server: each has a journal.</summary>
partial class RoomStore
{
    const string JournalExtension = ".room";

    readonly ConcurrentQueue<Room> droppedRooms = new();
    string? journalFolder;

    /// <summary>
    /// Keeps journals in the folder from now on, and takes up the rooms that an earlier server left there.
    /// Call it before anybody comes.
    /// </summary>
    public void OpenJournals(string folder)
    {
        if (journalFolder != null)
            return;
        journalFolder = folder;
        if (!Directory.Exists(journalFolder))
            return;

        // It was touched as long as the server lived.
        DateTimeOffset serverEndedAt = Directory.GetLastWriteTimeUtc(journalFolder);
        var paths = Directory.GetFiles(journalFolder, "*" + JournalExtension, new EnumerationOptions()); // none where it may not look
        if (paths.Length > 0)
            time.ContinueFrom(serverEndedAt);

        DateTimeOffset lastUse = isPlayerOwned ? File.GetLastWriteTimeUtc(LastUsePath) : time.SystemTime;
        foreach (var path in paths)
        {
            var code = Path.GetFileNameWithoutExtension(path)[1..];
            var room = new Room(code, null, Households.RoomBudget, JournalOf(code), time);
            try
            {
                if (time.SystemTime - lastUse <= EmptyRoomLife && IsCode(code) && room.Restore(serverEndedAt))
                {
                    room.LastUse = lastUse;
                    rooms[code] = room;
                    continue;
                }
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
            }
            room.Records.Drop();
            room.Journal!.Delete();
        }
    }

    /// <summary>Writes down what has changed. What comes after that is lost with the server, so call it many times a second.</summary>
    public void WriteJournals()
    {
        if (journalFolder == null)
            return;
        while (droppedRooms.TryDequeue(out var room))
            if (!rooms.ContainsKey(room.Code))
                room.Journal!.Delete();

        if (rooms.IsEmpty)
            return;
        try
        {
            Directory.CreateDirectory(journalFolder);
            var buffer = new ArrayBufferWriter<byte>();
            foreach (var (_, room) in rooms)
                room.Journal!.Write(room, buffer);
            Directory.SetLastWriteTimeUtc(journalFolder, UtcNow.UtcDateTime);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Where nothing can be written, rooms end with the server.
        }
    }

    /// <summary>A letter comes first, because some names mean something else to a system.</summary>
    Journal? JournalOf(string code) => journalFolder == null ? null : new(Path.Combine(journalFolder, $"r{code}{JournalExtension}"));
}
