using System.Buffers;
using System.Text.Json;
using MessagePack;

namespace Frolix.Wire;

enum PacketType
{
    Connect,
    Disconnect,
    Event,
    Acknowledgement,
    ConnectError,
    BinaryEvent,
    BinaryAcknowledgement,
}

/// <summary>
/// One Socket.IO packet: a MessagePack map of type, data, id and nsp, in which absent parts are left out.
/// It is encoded once, however many connections it goes to.
/// </summary>
public sealed class Packet
{
    const byte Version3Prefix = 4;

    /// <summary>The memory that one packet may take where nobody says otherwise.</summary>
    const long DefaultMaxMemory = 512 << 20;

    readonly Lazy<ReadOnlyMemory<byte>> frame;

    Packet(PacketType type, object? data = null, long? id = null, string nameSpace = "/")
    {
        Type = type;
        Data = data;
        Id = id;
        NameSpace = nameSpace;
        frame = new(Encode);
    }

    internal PacketType Type { get; }

    internal object? Data { get; }

    internal long? Id { get; }

    internal string NameSpace { get; }

    /// <summary>About what it takes in memory when all of it is read; 0 when it was made here.</summary>
    internal int MemorySize { get; private init; }

    /// <summary>About how many bytes it takes, known without encoding it.</summary>
    internal long EstimatedSize => WireValue.EstimateSize(Data);

    internal static Packet Connect(WireMap? data = null) => new(PacketType.Connect, data);

    internal static Packet Disconnect() => new(PacketType.Disconnect);

    internal static Packet Event(string name, object?[] arguments, long? id = null) =>
        new(PacketType.Event, (object?[])[name, .. arguments], id);

    internal static Packet Acknowledgement(long id, object? value) =>
        new(PacketType.Acknowledgement, new[] { value }, id);

    /// <summary>The binary frame of an engine version: in version 3 it starts with the message type.</summary>
    internal ReadOnlyMemory<byte> ToFrame(int version) => version == 3 ? frame.Value : frame.Value[1..];

    /// <param name="keepsMapsEncoded">Leaves records encoded.</param>
    /// <exception cref="InvalidDataException">The frame holds no packet that a peer may send.</exception>
    internal static Packet Decode(ReadOnlyMemory<byte> frame, int version, long maxMemory = DefaultMaxMemory, bool keepsMapsEncoded = false)
    {
        if (version == 3)
        {
            if (frame.Length == 0 || frame.Span[0] != Version3Prefix)
                throw new InvalidDataException("no message");
            frame = frame[1..];
        }

        try
        {
            return Decode(new MessagePackReader(frame), maxMemory, keepsMapsEncoded);
        }
        catch (Exception e) when (e is MessagePackSerializationException or EndOfStreamException or OverflowException)
        {
            throw new InvalidDataException("no packet", e);
        }
    }

    /// <summary>Version 3 servers send the packets without arguments as text.</summary>
    /// <exception cref="InvalidDataException">The text holds no packet.</exception>
    internal static Packet Decode(string json)
    {
        try
        {
            if (WireJson.Parse(json) is WireMap map && map.GetValueOrDefault("type") is long type)
                return CreateChecked(type, map.GetValueOrDefault("data"), null, map.GetValueOrDefault("nsp") as string, 0);
        }
        catch (JsonException)
        {
        }
        throw new InvalidDataException("no packet");
    }

    static Packet Decode(MessagePackReader reader, long maxMemory, bool keepsMapsEncoded)
    {
        var left = maxMemory;
        long type = -1;
        long? id = null;
        object? data = null;
        string? nameSpace = null;
        for (var fields = reader.ReadMapHeader(); fields > 0; fields--)
        {
            switch (reader.ReadString())
            {
                case "type": type = ReadInteger(ref reader, ref left) ?? -1; break;
                case "data":
                    data = keepsMapsEncoded && reader.NextMessagePackType == MessagePackType.Array
                        ? WireValue.ReadList(ref reader, ref left)
                        : WireValue.Read(ref reader, ref left);
                    break;
                case "nsp": nameSpace = reader.ReadString(); break;
                case "id": id = ReadInteger(ref reader, ref left); break;
                default: reader.Skip(); break;
            }
        }

        if (!reader.End)
            throw new InvalidDataException("trailing bytes");
        return CreateChecked(type, data, id, nameSpace, (int)(maxMemory - left));
    }

    /// <summary>JavaScript may write a whole number as a float, and an absent one as undefined.</summary>
    static long? ReadInteger(ref MessagePackReader reader, ref long left) => WireValue.Read(ref reader, ref left) switch
    {
        long whole => whole,
        double number => (long)number,
        _ => null,
    };

    static Packet CreateChecked(long type, object? data, long? id, string? nameSpace, int memorySize)
    {
        var kind = (PacketType)type switch
        {
            PacketType.BinaryEvent => PacketType.Event,
            PacketType.BinaryAcknowledgement => PacketType.Acknowledgement,
            var plain => plain,
        };
        var valid = kind switch
        {
            PacketType.Event => data is object?[] and [string, ..],
            PacketType.Acknowledgement => data is object?[] && id != null,
            PacketType.Connect or PacketType.Disconnect or PacketType.ConnectError => true,
            _ => false,
        };
        return valid && nameSpace != null
            ? new(kind, data, id, nameSpace) { MemorySize = memorySize }
            : throw new InvalidDataException("no packet");
    }

    ReadOnlyMemory<byte> Encode()
    {
        var buffer = new ArrayBufferWriter<byte>(128);
        buffer.Write([Version3Prefix]);

        var writer = new MessagePackWriter(buffer);
        writer.WriteMapHeader(2 + (Data == null ? 0 : 1) + (Id == null ? 0 : 1));
        writer.Write("type");
        writer.Write((int)Type);
        if (Data != null)
        {
            writer.Write("data");
            WireValue.Write(ref writer, Data);
        }
        if (Id is { } id)
        {
            writer.Write("id");
            writer.Write(id);
        }
        writer.Write("nsp");
        writer.Write(NameSpace);
        writer.Flush();
        return buffer.WrittenMemory;
    }
}
