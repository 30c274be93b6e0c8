using System.Buffers;
using System.Text;
using MessagePack;

namespace Frolix.Wire;

/// <summary>
/// A map that a server stores and passes on without decoding it.
/// This saves most of the memory and the time. It never changes, so it can be sent later and on any thread.
/// </summary>
/// <param name="memorySize">About how many bytes the decoded map takes in memory.</param>
sealed class WireRecord(ReadOnlyMemory<byte> encoded, int memorySize)
{
    public ReadOnlyMemory<byte> Encoded { get; } = encoded;

    public int MemorySize { get; } = memorySize;

    /// <summary>The value of a field. Null if there is no such field.</summary>
    public object? this[string name]
    {
        get
        {
            var memoryLeft = long.MaxValue;
            var position = FindField(name);
            var reader = new MessagePackReader(Encoded[position.Value..]);
            return position.Value < position.End ? WireValue.Read(ref reader, ref memoryLeft) : null;
        }
    }

    public static WireRecord Of(WireMap fields)
    {
        var buffer = new ArrayBufferWriter<byte>();
        var writer = new MessagePackWriter(buffer);
        WireValue.Write(ref writer, fields);
        writer.Flush();

        var memoryLeft = long.MaxValue;
        var reader = new MessagePackReader(buffer.WrittenMemory);
        return WireValue.ReadRecord(ref reader, ref memoryLeft);
    }

    /// <summary>A copy of the record with a new value in one field.</summary>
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

    /// <summary>A copy of the record in which one field is replaced, added or removed.</summary>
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

    /// <summary>The position of a field. If there is no such field, the end of the record.</summary>
    /// <param name="Count">The number of all fields.</param>
    /// <param name="First">The position of the first field.</param>
    readonly record struct FieldPosition(int Count, int First, int Start, int Value, int End);
}
