using System.Buffers;
using System.Text;
using MessagePack;

namespace Frolix.Wire;

/// <summary>
/// A map that a server keeps and hands on as it came: it stays encoded, which takes a fraction of the memory and of the time. It never
/// changes, so it can be sent at any later time, on any thread.
/// </summary>
/// <param name="cost">About how many bytes of memory it takes for who reads it.</param>
sealed class WireRecord(ReadOnlyMemory<byte> encoded, int cost)
{
    public ReadOnlyMemory<byte> Encoded { get; } = encoded;

    public int Cost { get; } = cost;

    /// <summary>Null when there is no such field.</summary>
    public object? this[string name]
    {
        get
        {
            var left = long.MaxValue;
            object? value = null;
            var reader = new MessagePackReader(Encoded);
            for (var fields = reader.ReadMapHeader(); fields > 0; fields--)
                if (reader.TryReadStringSpan(out var next) && Ascii.Equals(next, name))
                    value = WireValue.Read(ref reader, ref left);
                else
                    reader.Skip();
            return value;
        }
    }

    public static WireRecord Of(WireMap fields)
    {
        var buffer = new ArrayBufferWriter<byte>();
        var writer = new MessagePackWriter(buffer);
        WireValue.Write(ref writer, fields);
        writer.Flush();
        var left = long.MaxValue;
        var reader = new MessagePackReader(buffer.WrittenMemory);
        return WireValue.ReadRecord(ref reader, ref left);
    }

    /// <summary>The record with another value in one field.</summary>
    public WireRecord With(string name, object? value)
    {
        var fields = Read();
        fields[name] = value;
        return Of(fields);
    }

    public WireRecord Without(string name)
    {
        if (this[name] == null)
            return this;
        var fields = Read();
        fields.Remove(name);
        return Of(fields);
    }

    WireMap Read()
    {
        var left = long.MaxValue;
        var reader = new MessagePackReader(Encoded);
        return (WireMap)WireValue.Read(ref reader, ref left)!;
    }
}
