/*
 * Reads the index of an MP4 file once, in the constructor, and afterwards loads single frames by
 * their number. ReadMovieBox finds the "moov" box among the outermost boxes, and ReadTrack takes
 * the parameter sets from a track with an "avc1" description. ReadFrames then combines the track's
 * tables into Frames, with a position, size, time and key flag for each frame. Read uses that list
 * and the file, which stays open until Dispose; it moves the file's position, so calls must not
 * overlap.
 */
using System.Buffers.Binary;
using System.Text;

namespace Frolix.Engine;

/// <summary>Finds the H.264 frames in an MP4 file.</summary>
sealed class Mp4Reader : IDisposable
{
    /// <summary>
    /// Sizes come from the file, so they are compared with these limits before memory is allocated
    /// for them.
    /// </summary>
    const int MaxMovieBoxBytes = 64 << 20, MaxFrameBytes = 32 << 20;

    readonly FileStream file;

    /// <exception cref="NotSupportedException">The file has no H.264.</exception>
    /// <exception cref="InvalidDataException">The file is damaged.</exception>
    public Mp4Reader(string path)
    {
        file = File.OpenRead(path);
        try
        {
            // A track without H.264 adds no frames, so the search goes on to the next one.
            foreach (var (type, content) in BoxesOf(ReadMovieBox()))
                if (type == "trak" && Frames.Count == 0)
                    ReadTrack(content);
            if (Frames.Count == 0)
                throw new NotSupportedException("The film has no H.264.");
        }
        catch (Exception e)
        {
            // A caller gets no object to dispose when the constructor throws, so the file is
            // closed here.
            file.Dispose();
            // Sizes or counts that don't fit the data show up as these exceptions when a table is
            // sliced or indexed.
            if (e is ArgumentOutOfRangeException or IndexOutOfRangeException or EndOfStreamException or OverflowException)
                throw new InvalidDataException("The film is damaged.", e);
            throw;
        }
    }

    /// <summary>The sequence parameter set of <see cref="H264Parameters"/>.</summary>
    public byte[] SequenceParameters { get; private set; } = [];

    public byte[] PictureParameters { get; private set; } = [];

    public List<(long Position, int Size, TimeSpan Time, bool IsKey)> Frames { get; } = [];

    public byte[] Read(int frame)
    {
        var (position, size, _, _) = Frames[frame];
        // Subtracting the size, instead of adding it to the position, can't overflow with a huge
        // position.
        if (size is < 0 or > MaxFrameBytes || position < 0 || position > file.Length - size)
            throw new InvalidDataException("The film is damaged.");
        var data = new byte[size];
        file.Position = position;
        file.ReadExactly(data);
        return data;
    }

    public void Dispose() => file.Dispose();

    byte[] ReadMovieBox()
    {
        var header = new byte[16];
        for (long position = 0, size; position + 8 <= file.Length; position += size)
        {
            file.Position = position;
            // The last box may have fewer than 16 bytes, and ReadExactly would throw at the end of
            // the file.
            file.ReadExactly(header, 0, (int)Math.Min(header.Length, file.Length - position));
            // Size 0 means that the box reaches to the end of the file, and 1 that a 64-bit size
            // follows the type.
            size = BinaryPrimitives.ReadUInt32BigEndian(header) switch
            {
                0 => file.Length - position,
                1 => BinaryPrimitives.ReadInt64BigEndian(header.AsSpan(8)),
                var n => n,
            };
            // A size below 8 could keep the loop from advancing.
            if (size < 8 || size > file.Length - position)
                break;
            if (Encoding.Latin1.GetString(header, 4, 4) != "moov")
                continue;
            if (size > MaxMovieBoxBytes)
                break;

            var content = new byte[size - 8];
            file.Position = position + 8;
            file.ReadExactly(content);
            return content;
        }
        throw new InvalidDataException("The film isn't whole.");
    }

    static IEnumerable<(string Type, ReadOnlyMemory<byte> Content)> BoxesOf(ReadOnlyMemory<byte> data)
    {
        // The contents are slices of the same memory, not copies. A size that doesn't fit ends the
        // list without an exception; one above 2 GB reads as negative and ends it too.
        while (data.Length >= 8)
        {
            var size = IntAt(data, 0);
            if (size < 8 || size > data.Length)
                yield break;
            yield return (Encoding.Latin1.GetString(data.Span.Slice(4, 4)), data[8..size]);
            data = data[size..];
        }
    }

    /// <summary>Finds a box by the types of the boxes around it and its own type. Empty if it doesn't exist.</summary>
    static ReadOnlyMemory<byte> FindBox(ReadOnlyMemory<byte> data, params ReadOnlySpan<string> path)
    {
        // A missing box gives the default, which is empty, and so the remaining steps find nothing
        // either.
        foreach (var type in path)
            data = BoxesOf(data).FirstOrDefault(box => box.Type == type).Content;
        return data;
    }

    static int IntAt(ReadOnlyMemory<byte> data, int position) => BinaryPrimitives.ReadInt32BigEndian(data.Span[position..]);

    void ReadTrack(ReadOnlyMemory<byte> track)
    {
        var table = FindBox(track, "mdia", "minf", "stbl");
        var descriptions = FindBox(table, "stsd");
        // The list of descriptions follows 4 bytes of version and flags and a 4-byte count.
        var description = descriptions.Length < 8 ? default : FindBox(descriptions[8..], "avc1");
        if (description.Length < 78)
            return;

        // An "avc1" box has 78 bytes of fixed fields before its nested boxes. In "avcC", the
        // sequence set begins at 8 after its 16-bit size. With 20 bytes it ends before 28, where a
        // count takes one byte; the picture set's size is at 29 and its bytes begin at 31.
        var parameters = FindBox(description[78..], "avcC");
        var sequenceParametersSize = parameters.Span[6] << 8 | parameters.Span[7];
        SequenceParameters = parameters.Slice(8, sequenceParametersSize).ToArray();
        var sizePosition = sequenceParametersSize + 9;
        var pictureParametersSize = parameters.Span[sizePosition] << 8 | parameters.Span[sizePosition + 1];
        PictureParameters = parameters.Slice(sequenceParametersSize + 11, pictureParametersSize).ToArray();

        var header = FindBox(track, "mdia", "mdhd");
        // Version 1 has two 64-bit times before the time scale, version 0 two 32-bit ones: 4 + 16
        // = 20 or 4 + 8 = 12.
        ReadFrames(table, IntAt(header, header.Span[0] == 1 ? 20 : 12));
    }

    /// <param name="timeScale">Units of time per second.</param>
    void ReadFrames(ReadOnlyMemory<byte> table, long timeScale)
    {
        var sizes = FindBox(table, "stsz");
        var groups = FindBox(table, "stsc");
        var offsets32 = FindBox(table, "stco");
        var offsets64 = FindBox(table, "co64");
        var keyTable = FindBox(table, "stss");
        // The table numbers frames from 1. Without it, each frame counts as a key frame.
        HashSet<int> keyFrames = keyTable.IsEmpty
            ? []
            : [.. Enumerable.Range(0, IntAt(keyTable, 4)).Select(i => IntAt(keyTable, 8 + i * 4))];
        using var durations = DurationsOf(FindBox(table, "stts")).GetEnumerator();

        long time = 0;
        var group = 0;
        var frameCount = IntAt(sizes, 8);
        var chunkCount = IntAt(offsets32.IsEmpty ? offsets64 : offsets32, 4);
        for (var chunk = 0; chunk < chunkCount; chunk++)
        {
            // An entry has 12 bytes and holds from its first chunk, counted from 1, until the next
            // entry's. With entries for chunk 1 (3 frames) and chunk 4 (2 frames), the indices 0
            // to 2 have 3 frames each and later ones 2.
            while (group + 1 < IntAt(groups, 4) && IntAt(groups, 20 + group * 12) <= chunk + 1)
                group++;
            // The cast to uint keeps 32-bit positions above 2 GB positive.
            var position = offsets32.IsEmpty
                ? BinaryPrimitives.ReadInt64BigEndian(offsets64.Span[(8 + chunk * 8)..])
                : (uint)IntAt(offsets32, 8 + chunk * 4);
            for (var left = IntAt(groups, 12 + group * 12); left > 0 && Frames.Count < frameCount; left--)
            {
                // A common size other than 0 holds for all frames, and then there is no list of
                // sizes.
                var size = IntAt(sizes, 4) is not 0 and var commonSize ? commonSize : IntAt(sizes, 12 + Frames.Count * 4);
                var isKey = keyFrames.Count == 0 || keyFrames.Contains(Frames.Count + 1);
                // Frames in a chunk lie directly one after another, and a frame's time is the sum
                // of the durations before it.
                Frames.Add((position, size, TimeSpan.FromSeconds((double)time / timeScale), isKey));
                position += size;
                time += durations.MoveNext() ? durations.Current : 0;
            }
        }
    }

    /// <summary>
    /// Expands runs of a count and a duration: (3, 20) and (1, 40) give 20, 20, 20, 40. It is lazy,
    /// so a huge count costs no memory.
    /// </summary>
    static IEnumerable<int> DurationsOf(ReadOnlyMemory<byte> table)
    {
        for (var run = 0; run < IntAt(table, 4); run++)
            for (var left = IntAt(table, 8 + run * 8); left > 0; left--)
                yield return IntAt(table, 12 + run * 8);
    }
}
