using System.Buffers;
using System.Text;
using MessagePack;

namespace Frolix.Wire;

/// <summary>
/// A map that a server keeps and hands on as it came: it stays encoded, which takes a fraction of the memory and of the time.
/// It never changes, so it can be sent at any later time, on any thread.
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
            var place = Find(name);
            var reader = new MessagePackReader(Encoded[place.Value..]);
            return place.Value < place.End ? WireValue.Read(ref reader, ref left) : null;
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
        var place = Find(name);
        var isNew = place.Start == place.End;
        return Join(isNew ? place.Count + 1 : place.Count, place, writer =>
        {
            writer.Write(name);
            WireValue.Write(ref writer, value);
            writer.Flush();
        });
    }

    public WireRecord Without(string name)
    {
        var place = Find(name);
        return place.Start == place.End ? this : Join(place.Count - 1, place);
    }

    /// <summary>Puts something in the place of a field.</summary>
    WireRecord Join(int count, Place place, Action<MessagePackWriter>? write = null)
    {
        var buffer = new ArrayBufferWriter<byte>(Encoded.Length + 64);
        var writer = new MessagePackWriter(buffer);
        writer.WriteMapHeader(count);
        writer.WriteRaw(Encoded.Span[place.First..place.Start]);
        writer.Flush();
        write?.Invoke(new(buffer));
        buffer.Write(Encoded.Span[place.End..]);
        return new(buffer.WrittenMemory, Cost);
    }

    Place Find(string name)
    {
        var reader = new MessagePackReader(Encoded);
        var count = reader.ReadMapHeader();
        var place = new Place(count, (int)reader.Consumed, Encoded.Length, Encoded.Length, Encoded.Length);
        for (; count > 0; count--)
        {
            var start = (int)reader.Consumed;
            var isIt = reader.TryReadStringSpan(out var next) && Ascii.Equals(next, name);
            var value = (int)reader.Consumed;
            reader.Skip();
            if (isIt)
                place = place with { Start = start, Value = value, End = (int)reader.Consumed };
        }
        return place;
    }

    /// <summary>Where a field stands, or would.</summary>
    /// <param name="Count">Of all fields.</param>
    /// <param name="First">Where they begin.</param>
    readonly record struct Place(int Count, int First, int Start, int Value, int End);
}
