using System.Buffers.Binary;
using System.Text;

namespace Frolix.Engine;

/// <summary>Finds the H.264 pictures of an MP4 file.</summary>
sealed class Mp4Reader : IDisposable
{
    const int MostTableBytes = 64 << 20, MostPictureBytes = 32 << 20;

    readonly FileStream file;

    /// <exception cref="NotSupportedException">There is no H.264 in it.</exception>
    /// <exception cref="InvalidDataException">It is damaged.</exception>
    public Mp4Reader(string path)
    {
        file = File.OpenRead(path);
        try
        {
            foreach (var (type, content) in Boxes(ReadTable()))
                if (type == "trak" && Pictures.Count == 0)
                    ReadTrack(content);
            if (Pictures.Count == 0)
                throw new NotSupportedException("The film has no H.264.");
        }
        catch (Exception e)
        {
            file.Dispose();
            if (e is ArgumentOutOfRangeException or IndexOutOfRangeException or EndOfStreamException or OverflowException)
                throw new InvalidDataException("The film is damaged.", e);
            throw;
        }
    }

    /// <summary>The two records of <see cref="H264Parameters"/>.</summary>
    public byte[] Sequence { get; private set; } = [];

    public byte[] Parameters { get; private set; } = [];

    public List<(long Position, int Size, TimeSpan Time, bool IsKey)> Pictures { get; } = [];

    public byte[] Read(int picture)
    {
        var (position, size, _, _) = Pictures[picture];
        if (size is < 0 or > MostPictureBytes || position < 0 || position > file.Length - size)
            throw new InvalidDataException("The film is damaged.");
        var data = new byte[size];
        file.Position = position;
        file.ReadExactly(data);
        return data;
    }

    public void Dispose() => file.Dispose();

    byte[] ReadTable()
    {
        var head = new byte[16];
        for (long at = 0, size; at + 8 <= file.Length; at += size)
        {
            file.Position = at;
            file.ReadExactly(head, 0, (int)Math.Min(head.Length, file.Length - at));
            size = BinaryPrimitives.ReadUInt32BigEndian(head) switch
            {
                0 => file.Length - at,
                1 => BinaryPrimitives.ReadInt64BigEndian(head.AsSpan(8)),
                var n => n,
            };
            if (size < 8 || size > file.Length - at)
                break;
            if (Encoding.Latin1.GetString(head, 4, 4) != "moov")
                continue;
            if (size > MostTableBytes)
                break;

            var table = new byte[size - 8];
            file.Position = at + 8;
            file.ReadExactly(table);
            return table;
        }
        throw new InvalidDataException("The film isn't whole.");
    }

    static IEnumerable<(string Type, ReadOnlyMemory<byte> Content)> Boxes(ReadOnlyMemory<byte> data)
    {
        while (data.Length >= 8)
        {
            var size = Int(data, 0);
            if (size < 8 || size > data.Length)
                yield break;
            yield return (Encoding.Latin1.GetString(data.Span.Slice(4, 4)), data[8..size]);
            data = data[size..];
        }
    }

    /// <summary>A box by its way from outside; empty when there is none.</summary>
    static ReadOnlyMemory<byte> Find(ReadOnlyMemory<byte> data, params ReadOnlySpan<string> way)
    {
        foreach (var type in way)
            data = Boxes(data).FirstOrDefault(box => box.Type == type).Content;
        return data;
    }

    static int Int(ReadOnlyMemory<byte> data, int at) => BinaryPrimitives.ReadInt32BigEndian(data.Span[at..]);

    void ReadTrack(ReadOnlyMemory<byte> track)
    {
        var table = Find(track, "mdia", "minf", "stbl");
        var kind = Find(table, "stsd");
        var description = kind.Length < 8 ? default : Find(kind[8..], "avc1");
        if (description.Length < 78)
            return;

        var parameters = Find(description[78..], "avcC");
        var size = parameters.Span[6] << 8 | parameters.Span[7];
        Sequence = parameters.Slice(8, size).ToArray();
        var nextSize = parameters.Span[size + 9] << 8 | parameters.Span[size + 10];
        Parameters = parameters.Slice(size + 11, nextSize).ToArray();

        var header = Find(track, "mdia", "mdhd");
        ReadPictures(table, Int(header, header.Span[0] == 1 ? 20 : 12));
    }

    /// <param name="scale">Units of time a second.</param>
    void ReadPictures(ReadOnlyMemory<byte> table, long scale)
    {
        var sizes = Find(table, "stsz");
        var groups = Find(table, "stsc");
        var near = Find(table, "stco");
        var far = Find(table, "co64");
        var keyTable = Find(table, "stss");
        HashSet<int> keys = keyTable.IsEmpty
            ? []
            : [.. Enumerable.Range(0, Int(keyTable, 4)).Select(i => Int(keyTable, 8 + i * 4))];
        using var times = Times(Find(table, "stts")).GetEnumerator();

        long time = 0;
        var group = 0;
        var count = Int(sizes, 8);
        var chunks = Int(near.IsEmpty ? far : near, 4);
        for (var chunk = 0; chunk < chunks; chunk++)
        {
            while (group + 1 < Int(groups, 4) && Int(groups, 20 + group * 12) <= chunk + 1)
                group++;
            var at = near.IsEmpty
                ? BinaryPrimitives.ReadInt64BigEndian(far.Span[(8 + chunk * 8)..])
                : (uint)Int(near, 8 + chunk * 4);
            for (var left = Int(groups, 12 + group * 12); left > 0 && Pictures.Count < count; left--)
            {
                var size = Int(sizes, 4) is not 0 and var same ? same : Int(sizes, 12 + Pictures.Count * 4);
                var isKey = keys.Count == 0 || keys.Contains(Pictures.Count + 1);
                Pictures.Add((at, size, TimeSpan.FromSeconds((double)time / scale), isKey));
                at += size;
                time += times.MoveNext() ? times.Current : 0;
            }
        }
    }

    static IEnumerable<int> Times(ReadOnlyMemory<byte> table)
    {
        for (var run = 0; run < Int(table, 4); run++)
            for (var left = Int(table, 8 + run * 8); left > 0; left--)
                yield return Int(table, 12 + run * 8);
    }
}
