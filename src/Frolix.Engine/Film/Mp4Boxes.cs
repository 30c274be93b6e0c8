using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Text;

namespace Frolix.Engine;

/// <summary>Writes the nested boxes of an MP4 file.</summary>
sealed class Mp4Boxes
{
    readonly List<byte> data = [];

    public ReadOnlySpan<byte> Bytes => CollectionsMarshal.AsSpan(data);

    /// <param name="type">Four letters.</param>
    public void WriteBox(string type, Action content)
    {
        var start = data.Count;
        WriteInt(0);
        WriteText(type);
        content();
        BinaryPrimitives.WriteInt32BigEndian(CollectionsMarshal.AsSpan(data)[start..], data.Count - start);
    }

    /// <summary>Writes a box that begins with flags.</summary>
    public void WriteBox(string type, int flags, Action content) => WriteBox(type, () =>
    {
        WriteInt(flags);
        content();
    });

    public void WriteShort(int value) => data.AddRange([(byte)(value >> 8), (byte)value]);

    public void WriteInt(int value)
    {
        WriteShort(value >> 16);
        WriteShort(value);
    }

    public void WriteLong(long value)
    {
        WriteInt((int)(value >> 32));
        WriteInt((int)value);
    }

    public void WriteText(string text) => data.AddRange(Encoding.Latin1.GetBytes(text));

    public void WriteBytes(ReadOnlySpan<byte> bytes) => data.AddRange(bytes);

    public void WriteZeros(int count) => data.AddRange(new byte[count]);

    /// <summary>Writes the matrix of a film that is neither rotated nor scaled.</summary>
    public void WriteIdentityMatrix()
    {
        foreach (var value in (int[])[0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000])
            WriteInt(value);
    }
}
