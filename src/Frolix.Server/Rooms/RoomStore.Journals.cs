using System.Buffers;
using System.Collections.Concurrent;

namespace Frolix.Server.Rooms;

/// <summary>Each room has a journal, from which the next server restores it.</summary>
partial class RoomStore
{
    const string JournalExtension = ".room";

    readonly ConcurrentQueue<Room> droppedRooms = new();
    string? journalFolder;
    bool journalsFail;

    /// <summary>Called when journals can't be written. Not called again until all of them could be written.</summary>
    public Action<Exception> JournalsFailed { get; set; } = _ => { };

    /// <summary>
    /// Saves journals in this folder from now on, and restores the rooms that an earlier server has saved.
    /// Call this before players connect.
    /// </summary>
    public void OpenJournals(string folder)
    {
        if (journalFolder != null)
            return;
        journalFolder = folder;
        if (!Directory.Exists(journalFolder))
            return;

        // The earlier server kept this date up to date.
        DateTimeOffset serverEndedAt = Directory.GetLastWriteTimeUtc(journalFolder);
        // With these options, the result is empty if the folder can't be read.
        var paths = Directory.GetFiles(journalFolder, "*" + JournalExtension, new EnumerationOptions());
        if (paths.Length > 0)
            time.ContinueFrom(serverEndedAt);

        var unusedTime = isPlayerOwned ? time.SystemTime - File.GetLastWriteTimeUtc(LastUsePath) : TimeSpan.Zero;
        foreach (var path in paths)
        {
            var code = Path.GetFileNameWithoutExtension(path)[1..];
            var room = new Room(code, null, Households.RoomBudget, JournalOf(code), time);
            var problem = "it contains no complete room";
            try
            {
                if (unusedTime > EmptyRoomLife)
                {
                    problem = "this computer's clock says that it is too old";
                }
                else if (IsCode(code) && room.Restore(serverEndedAt))
                {
                    room.LastUse = UtcNow - unusedTime;
                    rooms[code] = room;
                    continue;
                }
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                problem = e.GetType().Name;
            }
            Reported($"A saved room of {new FileInfo(path).Length} bytes isn't restored: {problem}.");
            room.Records.Drop();
            room.Journal!.Delete();
        }
    }

    /// <summary>
    /// Writes all changes to the journals.
    /// A crash loses the changes since the last call, so call this many times a second.
    /// </summary>
    public void WriteJournals()
    {
        if (journalFolder == null)
            return;
        while (droppedRooms.TryDequeue(out var room))
            if (!rooms.ContainsKey(room.Code))
                room.Journal!.Delete();

        if (rooms.IsEmpty)
            return;
        Exception? error = null;
        try
        {
            Directory.CreateDirectory(journalFolder);
            var buffer = new ArrayBufferWriter<byte>();
            foreach (var (_, room) in rooms)
                error = room.Journal!.Write(room, buffer) ?? error;
            Directory.SetLastWriteTimeUtc(journalFolder, UtcNow.UtcDateTime);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Players can continue, but rooms without a journal are lost when the server ends.
            error = e;
        }

        if (error != null && !journalsFail)
            JournalsFailed(error);
        journalsFail = error != null;
    }

    /// <summary>The file name starts with an extra letter, because Windows reserves some names, for example "con".</summary>
    Journal? JournalOf(string code) =>
        journalFolder == null ? null : new(Path.Combine(journalFolder, $"r{code}{JournalExtension}"));
}
