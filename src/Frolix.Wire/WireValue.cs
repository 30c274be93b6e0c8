using System.Buffers;
using System.Buffers.Binary;
using System.Text;
using MessagePack;

namespace Frolix.Wire;

/// <summary>Reads and writes wire values as MessagePack, with the extensions that JavaScript clients use.</summary>
static class WireValue
{
    const int MaxDepth = 64;

    /// <summary>Approximate bytes in memory: for a simple value or a list, for a map, and for each field of a map.</summary>
    const int PlainMemory = 24, MapMemory = 120, FieldMemory = 40;

    static readonly object BoxedTrue = true, BoxedFalse = false;

    public static void Write(ref MessagePackWriter writer, object? value)
    {
        switch (value)
        {
            case null: writer.WriteNil(); break;
            case string text: writer.Write(text); break;
            case bool flag: writer.Write(flag); break;
            case int number: writer.Write(number); break;
            case long number: writer.Write(number); break;
            case double number: writer.Write(number); break;
            case byte[] bytes: writer.Write(bytes); break;
            case ReadOnlyMemory<byte> bytes: writer.Write(bytes.Span); break;
            case WireRecord record: writer.WriteRaw(record.Encoded.Span); break;
            case WireMap map:
                writer.WriteMapHeader(map.Count);
                foreach (var (name, field) in map)
                {
                    writer.Write(name);
                    Write(ref writer, field);
                }
                break;
            case object?[] list:
                writer.WriteArrayHeader(list.Length);
                foreach (var item in list)
                    Write(ref writer, item);
                break;
            default: throw new ArgumentException($"{value.GetType()} is no wire value");
        }
    }

    /// <summary>About how many bytes the encoded value has.</summary>
    public static long EstimateSize(object? value) => value switch
    {
        string text => text.Length,
        byte[] bytes => bytes.Length,
        WireRecord record => record.Encoded.Length,
        WireMap map => map.Values.Sum(EstimateSize),
        object?[] list => list.Sum(EstimateSize),
        _ => 8,
    };

    /// <param name="memoryLeft">
    /// How much memory the value can still take. One encoded byte can become a hundred bytes in memory.
    /// </param>
    public static object? Read(ref MessagePackReader reader, ref long memoryLeft, int depth = 0)
    {
        if (depth > MaxDepth)
            throw new InvalidDataException("the value is nested too deeply");
        switch (reader.NextMessagePackType)
        {
            case MessagePackType.Nil: reader.ReadNil(); return null;
            case MessagePackType.Boolean: return reader.ReadBoolean() ? BoxedTrue : BoxedFalse;
            case MessagePackType.Integer: TakeMemory(ref memoryLeft, PlainMemory); return ReadInteger(ref reader);
            case MessagePackType.Float: TakeMemory(ref memoryLeft, PlainMemory); return reader.ReadDouble();
            case MessagePackType.String: return ReadText(ref reader, ref memoryLeft);
            case MessagePackType.Binary:
                var bytes = reader.ReadBytes()!.Value;
                TakeMemory(ref memoryLeft, PlainMemory + bytes.Length);
                return bytes.ToArray();
            case MessagePackType.Array:
                var length = reader.ReadArrayHeader();
                TakeMemory(ref memoryLeft, PlainMemory + 8L * length);
                var list = new object?[length];
                for (var i = 0; i < list.Length; i++)
                    list[i] = Read(ref reader, ref memoryLeft, depth + 1);
                return list;
            case MessagePackType.Map:
                var count = reader.ReadMapHeader();
                TakeMemory(ref memoryLeft, MapMemory + (long)FieldMemory * count);
                var map = new WireMap(count);
                for (; count > 0; count--)
                    map[ReadText(ref reader, ref memoryLeft) ?? ""] = Read(ref reader, ref memoryLeft, depth + 1);
                return map;
            default:
                TakeMemory(ref memoryLeft, PlainMemory);
                return ReadExtension(ref reader);
        }
    }

    /// <summary>
    /// Reads a list in which maps stay encoded, because the server only passes them on.
    /// Lists within the list become null.
    /// </summary>
    public static object?[] ReadList(ref MessagePackReader reader, ref long memoryLeft)
    {
        var length = reader.ReadArrayHeader();
        TakeMemory(ref memoryLeft, PlainMemory + 8L * length);
        var list = new object?[length];
        for (var i = 0; i < list.Length; i++)
        {
            switch (reader.NextMessagePackType)
            {
                case MessagePackType.Map: list[i] = ReadRecord(ref reader, ref memoryLeft); break;
                case MessagePackType.Array: Skip(ref reader, ref memoryLeft, 1); break;
                default: list[i] = Read(ref reader, ref memoryLeft, 1); break;
            }
        }
        return list;
    }

    public static WireRecord ReadRecord(ref MessagePackReader reader, ref long memoryLeft)
    {
        var before = memoryLeft;
        var start = reader.Position;
        Skip(ref reader, ref memoryLeft, 2); // in a response with all records of a kind, each record is two levels deep.
        return new(reader.Sequence.Slice(start, reader.Position).ToArray(), (int)Math.Min(before - memoryLeft, int.MaxValue));
    }

    /// <summary>
    /// Skips the value that <see cref="Read"/> would return, and takes the same memory from <paramref name="memoryLeft"/>.
    /// </summary>
    static void Skip(ref MessagePackReader reader, ref long memoryLeft, int depth)
    {
        if (depth > MaxDepth)
            throw new InvalidDataException("the value is nested too deeply");
        switch (reader.NextMessagePackType)
        {
            case MessagePackType.Array:
                var length = reader.ReadArrayHeader();
                TakeMemory(ref memoryLeft, PlainMemory + 8L * length);
                for (; length > 0; length--)
                    Skip(ref reader, ref memoryLeft, depth + 1);
                break;
            case MessagePackType.Map:
                var count = reader.ReadMapHeader();
                TakeMemory(ref memoryLeft, MapMemory + (long)FieldMemory * count);
                for (; count > 0; count--)
                {
                    CheckText(ref reader, ref memoryLeft);
                    Skip(ref reader, ref memoryLeft, depth + 1);
                }
                break;
            case MessagePackType.String: CheckText(ref reader, ref memoryLeft); break;
            case MessagePackType.Binary: TakeMemory(ref memoryLeft, PlainMemory + reader.ReadBytes()!.Value.Length); break;
            case MessagePackType.Nil or MessagePackType.Boolean: reader.Skip(); break;
            case MessagePackType.Extension: TakeMemory(ref memoryLeft, PlainMemory); ReadExtension(ref reader); break;
            default: TakeMemory(ref memoryLeft, PlainMemory); reader.Skip(); break;
        }
    }

    static void CheckText(ref MessagePackReader reader, ref long memoryLeft)
    {
        if (!reader.TryReadStringSpan(out var text))
            throw new InvalidDataException("no text");
        TakeMemory(ref memoryLeft, PlainMemory + 2L * Encoding.UTF8.GetCharCount(text));
    }

    static string? ReadText(ref MessagePackReader reader, ref long memoryLeft)
    {
        var text = reader.ReadString();
        TakeMemory(ref memoryLeft, PlainMemory + 2L * (text?.Length ?? 0));
        return text;
    }

    static void TakeMemory(ref long memoryLeft, long bytes)
    {
        memoryLeft -= bytes;
        if (memoryLeft < 0)
            throw new InvalidDataException("the value takes too much memory");
    }

    static object ReadInteger(ref MessagePackReader reader)
    {
        if (reader.NextCode != MessagePackCode.UInt64)
            return reader.ReadInt64();
        var number = reader.ReadUInt64();
        return number <= long.MaxValue ? (object)(long)number : (double)number;
    }

    static object? ReadExtension(ref MessagePackReader reader)
    {
        var code = reader.NextCode;
        var extension = reader.ReadExtensionFormat();
        if (extension.TypeCode != 0)
            throw new InvalidDataException("unknown extension");
        var data = extension.Data.ToArray();
        return code switch
        {
            MessagePackCode.FixExt1 => null, // undefined. A typed array of one byte has another code
            MessagePackCode.FixExt8 => BinaryPrimitives.ReadInt64BigEndian(data), // a date, in milliseconds
            _ => data, // a typed array
        };
    }
}
