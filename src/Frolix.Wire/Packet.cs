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
/// A Socket.IO packet: a MessagePack map with type, data, id and nsp, in which missing fields are left out.
/// It is encoded only once, even if it is sent to many connections.
/// </summary>
public sealed class Packet
{
    const byte Version3Prefix = 4;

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

    /// <summary>
    /// About how many bytes the packet takes in memory if all of it is decoded.
    /// 0 for packets that were created here or received as text.
    /// </summary>
    internal int MemorySize { get; private init; }

    /// <summary>About how many bytes the encoded packet has, estimated without encoding it.</summary>
    internal long EstimatedSize => WireValue.EstimateSize(Data);

    internal static Packet Connect(WireMap? data = null) => new(PacketType.Connect, data);

    internal static Packet Disconnect() => new(PacketType.Disconnect);

    internal static Packet Event(string name, object?[] arguments, long? id = null) =>
        new(PacketType.Event, (object?[])[name, .. arguments], id);

    internal static Packet Acknowledgement(long id, object? value) =>
        new(PacketType.Acknowledgement, new[] { value }, id);

    /// <summary>The packet as a binary frame. In version 3 of the protocol, the frame starts with the message type.</summary>
    internal ReadOnlyMemory<byte> ToFrame(int version) => version == 3 ? frame.Value : frame.Value[1..];

    /// <param name="keepsMapsEncoded">Whether records stay encoded, as <see cref="WireRecord"/>.</param>
    /// <exception cref="InvalidDataException">The frame isn't a valid packet.</exception>
    internal static Packet Decode(
        ReadOnlyMemory<byte> frame, int version, long maxMemory = DefaultMaxMemory, bool keepsMapsEncoded = false)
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

    /// <summary>Decodes a packet that was sent as text. Version 3 servers do this if a packet has no arguments.</summary>
    /// <exception cref="InvalidDataException">The text isn't a valid packet.</exception>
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
        var memoryLeft = maxMemory;
        long type = -1;
        long? id = null;
        object? data = null;
        string? nameSpace = null;
        for (var fields = reader.ReadMapHeader(); fields > 0; fields--)
        {
            switch (reader.ReadString())
            {
                case "type": type = ReadInteger(ref reader, ref memoryLeft) ?? -1; break;
                case "data":
                    data = keepsMapsEncoded && reader.NextMessagePackType == MessagePackType.Array
                        ? WireValue.ReadList(ref reader, ref memoryLeft)
                        : WireValue.Read(ref reader, ref memoryLeft);
                    break;
                case "nsp": nameSpace = reader.ReadString(); break;
                case "id": id = ReadInteger(ref reader, ref memoryLeft); break;
                default: reader.Skip(); break;
            }
        }

        if (!reader.End)
            throw new InvalidDataException("trailing bytes");
        return CreateChecked(type, data, id, nameSpace, (int)(maxMemory - memoryLeft));
    }

    /// <summary>JavaScript can write an integer as a float, and a missing integer as undefined.</summary>
    static long? ReadInteger(ref MessagePackReader reader, ref long memoryLeft) => WireValue.Read(ref reader, ref memoryLeft) switch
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
