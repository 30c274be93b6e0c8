using System.Buffers;
using System.Text;
using MessagePack;

namespace Frolix.Wire;

/// <summary>
/// A map that a server keeps and hands on as it came: it stays encoded, which takes a fraction of the memory and of the time.
/// It never changes, so it can be sent at any later time, on any thread.
/// </summary>
/// <param name="memorySize">About how many bytes of memory it takes for who reads it.</param>
sealed class WireRecord(ReadOnlyMemory<byte> encoded, int memorySize)
{
    public ReadOnlyMemory<byte> Encoded { get; } = encoded;

    public int MemorySize { get; } = memorySize;

    /// <summary>Null when there is no such field.</summary>
    public object? this[string name]
    {
        get
        {
            var left = long.MaxValue;
            var position = FindField(name);
            var reader = new MessagePackReader(Encoded[position.Value..]);
            return position.Value < position.End ? WireValue.Read(ref reader, ref left) : null;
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
        var position = FindField(name);
        var isNew = position.Start == position.End;
        return ReplaceField(isNew ? position.Count + 1 : position.Count, position, writer =>
        {
            writer.Write(name);
            WireValue.Write(ref writer, value);
            writer.Flush();
        });
    }

    public WireRecord Without(string name)
    {
        var position = FindField(name);
        return position.Start == position.End ? this : ReplaceField(position.Count - 1, position);
    }

    /// <summary>Puts something in the place of a field.</summary>
    WireRecord ReplaceField(int count, FieldPosition position, Action<MessagePackWriter>? write = null)
    {
        var buffer = new ArrayBufferWriter<byte>(Encoded.Length + 64);
        var writer = new MessagePackWriter(buffer);
        writer.WriteMapHeader(count);
        writer.WriteRaw(Encoded.Span[position.First..position.Start]);
        writer.Flush();
        write?.Invoke(new(buffer));
        buffer.Write(Encoded.Span[position.End..]);
        return new(buffer.WrittenMemory, MemorySize);
    }

    FieldPosition FindField(string name)
    {
        var reader = new MessagePackReader(Encoded);
        var count = reader.ReadMapHeader();
        var position = new FieldPosition(count, (int)reader.Consumed, Encoded.Length, Encoded.Length, Encoded.Length);
        for (; count > 0; count--)
        {
            var start = (int)reader.Consumed;
            var isMatch = reader.TryReadStringSpan(out var next) && Ascii.Equals(next, name);
            var value = (int)reader.Consumed;
            reader.Skip();
            if (isMatch)
                position = position with { Start = start, Value = value, End = (int)reader.Consumed };
        }
        return position;
    }

    /// <summary>Where a field stands, or would.</summary>
    /// <param name="Count">Of all fields.</param>
    /// <param name="First">Where they begin.</param>
    readonly record struct FieldPosition(int Count, int First, int Start, int Value, int End);
}
