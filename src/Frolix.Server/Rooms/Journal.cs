using System.Buffers;
using System.Buffers.Binary;
using System.Security.Cryptography;
using Frolix.Wire;
using MessagePack;

namespace Frolix.Server.Rooms;

/// <summary>
/// The file from which a room is restored after its server has ended.
/// It contains all changes in parts, each with its size and a checksum.
/// If it has grown too much, it is replaced by a file with only the current records. Only one thread writes journals.
/// </summary>
sealed class Journal(string path)
{
    const int PartHeaderSize = 4 + ChecksumSize;
    const int ChecksumSize = 16;

    /// <summary>A part ends when it has this many bytes.</summary>
    const int PartSize = 1 << 20;

    /// <summary>How many bytes the file can grow beyond twice its size after the last replacement.</summary>
    const int AllowedGrowth = 1 << 20;

    readonly string temporaryPath = path + ".part";

    /// <summary>0 before the first write and after an error. Then all records are written.</summary>
    long length;
    long baseLength;

    /// <summary>
    /// Writes the changes of a room, and returns an exception if the disk refuses them. Then the next call writes all records.
    /// </summary>
    /// <param name="buffer">Reused for the next room.</param>
    public Exception? Write(Room room, ArrayBufferWriter<byte> buffer)
    {
        var all = length == 0 || length > 2 * baseLength + AllowedGrowth;
        List<object?[]> changes;
        lock (room.Gate)
        {
            if (!all && !room.Records.HasChanged)
                return null;
            changes = room.Records.TakeChanges(all);
        }

        var from = all ? 0 : length;
        length = 0;
        try
        {
            var (target, mode) = all ? (temporaryPath, FileMode.Create) : (path, FileMode.Open);
            using (var file = File.OpenHandle(target, mode, FileAccess.Write))
                foreach (var part in Parts(changes, buffer))
                {
                    RandomAccess.Write(file, part.Span, from);
                    from += part.Length;
                }
            if (all)
            {
                File.Move(temporaryPath, path, overwrite: true);
                baseLength = from;
            }
            length = from;
            return null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Players can continue even if the disk is full.
            return e;
        }
    }

    public void Delete()
    {
        try
        {
            File.Delete(path);
            File.Delete(temporaryPath);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
        }
    }

    /// <summary>Reads the records of a new room, up to the first damaged part. The rest is lost.</summary>
    /// <exception cref="IOException">The file can't be read.</exception>
    public void Read(RoomRecords records)
    {
        var file = File.ReadAllBytes(path).AsMemory();
        var from = 0;
        try
        {
            while (file.Length - from > PartHeaderSize
                && BinaryPrimitives.ReadInt32LittleEndian(file.Span[from..]) is > 0 and var size
                && size <= file.Length - from - PartHeaderSize)
            {
                var part = file.Slice(from + PartHeaderSize, size);
                if (!SHA256.HashData(part.Span).AsSpan(0, ChecksumSize).SequenceEqual(file.Span.Slice(from + 4, ChecksumSize)))
                    break;
                Apply(part, records);
                from += PartHeaderSize + size;
            }
        }
        catch (Exception e)
            when (e is InvalidDataException or MessagePackSerializationException or EndOfStreamException or OverflowException)
        {
            // The file was written by another version.
        }

        records.TakeChanges(all: false);
        // If the file doesn't end with a complete part, the next write replaces it.
        length = from == file.Length ? from : 0;
        baseLength = length;
    }

    static void Apply(ReadOnlyMemory<byte> part, RoomRecords records)
    {
        var memoryLeft = long.MaxValue;
        var reader = new MessagePackReader(part);
        while (!reader.End)
            records.Apply(WireValue.ReadList(ref reader, ref memoryLeft));
    }

    static IEnumerable<ReadOnlyMemory<byte>> Parts(List<object?[]> changes, ArrayBufferWriter<byte> buffer)
    {
        for (var next = 0; next < changes.Count;)
        {
            buffer.ResetWrittenCount();
            buffer.Write(new byte[PartHeaderSize]);
            while (next < changes.Count && buffer.WrittenCount < PartSize)
                Write(buffer, changes[next++]);

            var part = System.Runtime.InteropServices.MemoryMarshal.AsMemory(buffer.WrittenMemory);
            BinaryPrimitives.WriteInt32LittleEndian(part.Span, part.Length - PartHeaderSize);
            SHA256.HashData(part.Span[PartHeaderSize..]).AsSpan(0, ChecksumSize).CopyTo(part.Span[4..]);
            yield return part;
        }
    }

    static void Write(ArrayBufferWriter<byte> buffer, object?[] change)
    {
        var writer = new MessagePackWriter(buffer);
        WireValue.Write(ref writer, change);
        writer.Flush();
    }
}
