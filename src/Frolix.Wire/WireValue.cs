using System.Buffers;
using System.Buffers.Binary;
using MessagePack;

namespace Frolix.Wire;

/// <summary>Wire values as MessagePack, with the extensions that JavaScript peers use.</summary>
static class WireValue
{
    const int MaxDepth = 64;

    /// <summary>What is nested too deeply for a reader is left out: one such record must not spoil a whole answer.</summary>
    public static void Write(ref MessagePackWriter writer, object? value, int depth = 0)
    {
        switch (value)
        {
            case null:
            case var _ when depth == MaxDepth: writer.WriteNil(); break;
            case string text: writer.Write(text); break;
            case bool flag: writer.Write(flag); break;
            case int number: writer.Write(number); break;
            case long number: writer.Write(number); break;
            case double number: writer.Write(number); break;
            case byte[] bytes: writer.Write(bytes); break;
            case WireRecord record: Write(ref writer, record.Fields, depth); break;
            case WireMap map:
                writer.WriteMapHeader(map.Count);
                foreach (var (name, field) in map)
                {
                    writer.Write(name);
                    Write(ref writer, field, depth + 1);
                }
                break;
            case object?[] list:
                writer.WriteArrayHeader(list.Length);
                foreach (var item in list)
                    Write(ref writer, item, depth + 1);
                break;
            default: throw new ArgumentException($"{value.GetType()} is no wire value");
        }
    }

    /// <summary>About how many bytes the value takes when it is written, without going into the records.</summary>
    public static long Weigh(object? value) => value switch
    {
        string text => text.Length,
        byte[] bytes => bytes.Length,
        WireRecord record => record.Size,
        WireMap map => map.Values.Sum(Weigh),
        object?[] list => list.Sum(Weigh),
        _ => 8,
    };

    public static object? Read(ref MessagePackReader reader, int depth = 0)
    {
        if (depth > MaxDepth)
            throw new InvalidDataException("the value is nested too deeply");
        switch (reader.NextMessagePackType)
        {
            case MessagePackType.Nil: reader.ReadNil(); return null;
            case MessagePackType.Boolean: return reader.ReadBoolean();
            case MessagePackType.Integer: return ReadWhole(ref reader);
            case MessagePackType.Float: return reader.ReadDouble();
            case MessagePackType.String: return reader.ReadString();
            case MessagePackType.Binary: return reader.ReadBytes()!.Value.ToArray();
            case MessagePackType.Array:
                var list = new object?[reader.ReadArrayHeader()];
                for (var i = 0; i < list.Length; i++)
                    list[i] = Read(ref reader, depth + 1);
                return list;
            case MessagePackType.Map:
                var count = reader.ReadMapHeader();
                var map = new WireMap(count);
                for (; count > 0; count--)
                    map[reader.ReadString() ?? ""] = Read(ref reader, depth + 1);
                return map;
            default: return ReadExtension(ref reader);
        }
    }

    static object ReadWhole(ref MessagePackReader reader)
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
            MessagePackCode.FixExt1 => null, // undefined; a typed array of one byte has another code
            MessagePackCode.FixExt8 => BinaryPrimitives.ReadInt64BigEndian(data), // a date, in milliseconds
            _ => data, // a typed array
        };
    }
}
