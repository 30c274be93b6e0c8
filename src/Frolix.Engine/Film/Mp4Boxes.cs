using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Text;

namespace Frolix.Engine;

/// <summary>Writes the nested boxes of which an MP4 file consists.</summary>
sealed class Mp4Boxes
{
    readonly List<byte> data = [];

    public ReadOnlySpan<byte> Bytes => CollectionsMarshal.AsSpan(data);

    /// <param name="type">Four letters.</param>
    public void Put(string type, Action content)
    {
        var start = data.Count;
        Int(0);
        Text(type);
        content();
        BinaryPrimitives.WriteInt32BigEndian(CollectionsMarshal.AsSpan(data)[start..], data.Count - start);
    }

    /// <summary>A box that begins with flags.</summary>
    public void Put(string type, int flags, Action content) => Put(type, () =>
    {
        Int(flags);
        content();
    });

    public void Short(int value) => data.AddRange([(byte)(value >> 8), (byte)value]);

    public void Int(int value)
    {
        Short(value >> 16);
        Short(value);
    }

    public void Long(long value)
    {
        Int((int)(value >> 32));
        Int((int)value);
    }

    public void Text(string text) => data.AddRange(Encoding.Latin1.GetBytes(text));

    public void Raw(ReadOnlySpan<byte> bytes) => data.AddRange(bytes);

    public void Zeros(int count) => data.AddRange(new byte[count]);

    /// <summary>Neither turned nor scaled.</summary>
    public void Upright()
    {
        foreach (var value in (int[])[0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000])
            Int(value);
    }
}
