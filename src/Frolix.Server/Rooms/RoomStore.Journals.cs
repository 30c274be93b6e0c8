using System.Buffers;
using System.Collections.Concurrent;

namespace Frolix.Server.Rooms;

/// <summary>Rooms outlive their server: each has a journal.</summary>
partial class RoomStore
{
    const string Ending = ".room";

    readonly ConcurrentQueue<Room> dropped = new();
    string? folder;

    /// <summary>
    /// Keeps journals in the folder from now on, and takes up the rooms that an earlier server left there.
    /// Call it before anybody comes.
    /// </summary>
    public void Keep(string journals)
    {
        if (folder != null)
            return;
        folder = journals;
        if (!Directory.Exists(folder))
            return;

        // It was touched as long as the server lived.
        DateTimeOffset left = Directory.GetLastWriteTimeUtc(folder);
        var paths = Directory.GetFiles(folder, "*" + Ending, new EnumerationOptions()); // none where it may not look
        if (paths.Length > 0)
            time.Follow(left);

        DateTimeOffset lastUse = isPlayers ? File.GetLastWriteTimeUtc(UseNote) : time.SystemTime;
        foreach (var path in paths)
        {
            var code = Path.GetFileNameWithoutExtension(path)[1..];
            var room = new Room(code, null, Households.Rooms, JournalOf(code), time);
            try
            {
                if (time.SystemTime - lastUse <= EmptyRoomLife && IsCode(code) && room.Restore(left))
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
        if (folder == null)
            return;
        while (dropped.TryDequeue(out var room))
            if (!rooms.ContainsKey(room.Code))
                room.Journal!.Delete();

        if (rooms.IsEmpty)
            return;
        try
        {
            Directory.CreateDirectory(folder);
            var buffer = new ArrayBufferWriter<byte>();
            foreach (var (_, room) in rooms)
                room.Journal!.Write(room, buffer);
            Directory.SetLastWriteTimeUtc(folder, UtcNow.UtcDateTime);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Where nothing can be written, rooms end with the server.
        }
    }

    /// <summary>A letter comes first, because some names mean something else to a system.</summary>
    Journal? JournalOf(string code) => folder == null ? null : new(Path.Combine(folder, $"r{code}{Ending}"));
}
