/*
 * Speaks the player's side of a WebSocket directly over TCP, so that a test controls each frame.
 * OpenAsync connects, asks for the upgrade and sends the connect packet; after that, Send writes
 * single frames and ReceiveAsync puts the received ones together. Parts of an unfinished message
 * stay in two fields between calls, so only one ReceiveAsync may run at a time.
 */
using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>A player's line of which every frame is made by hand.</summary>
sealed class RawLine : IDisposable
{
    /// <summary>
    /// These are the opcodes of the WebSocket protocol. A further part of a message has the opcode
    /// 0.
    /// </summary>
    public const byte Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10;

    /// <summary>Asks for a WebSocket.</summary>
    public static readonly string Request =
        "GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\n"
        + "Host: server\r\n"
        + "Connection: Upgrade\r\n"
        + "Upgrade: websocket\r\n"
        + "Sec-WebSocket-Version: 13\r\n"
        + $"Sec-WebSocket-Key: {Convert.ToBase64String(new byte[16])}\r\n\r\n";

    readonly TcpClient client = new();

    /// <summary>The parts so far of a message.</summary>
    readonly List<byte> message = [];
    /// <summary>
    /// Opcode of the message in progress, or 0 between messages.
    /// </summary>
    byte kind;

    public NetworkStream Stream => client.GetStream();

    /// <param name="before">Is sent first on the same connection.</param>
    public static async Task<RawLine> OpenAsync(int port, string before = "", bool isNeighbour = false)
    {
        var line = new RawLine();
        if (isNeighbour)
            line.client.Client = await Neighbour.ConnectAsync(port);
        else
            await line.client.ConnectAsync(IPAddress.Loopback, port);

        // Only the head of the response is read. A body would stay in the stream and be taken for
        // the start of the next response.
        if (before.Length > 0)
        {
            line.Stream.Write(Encoding.ASCII.GetBytes(before));
            await line.ReadHeadAsync();
        }

        line.Stream.Write(Encoding.ASCII.GetBytes(Request));
        if (!(await line.ReadHeadAsync()).StartsWith("HTTP/1.1 101", StringComparison.Ordinal))
            throw new InvalidOperationException("refused");
        // Nothing is read after this, so what the server sends next is left for ReceiveAsync.
        line.Send(Binary, Packet.Connect().Frame(4).Span);
        return line;
    }

    /// <summary>The mask is zero, which leaves everything as it is.</summary>
    public void Send(byte kind, ReadOnlySpan<byte> bytes, bool last = true)
    {
        // Two bytes, eight for the length and four for the mask, which stay zero.
        var head = new byte[14];
        head[0] = (byte)(kind | (last ? 0x80 : 0));
        // The highest bit announces a mask, and the other bits, 127, a length of eight bytes. This
        // form is used even for short frames.
        head[1] = 0xFF;
        BinaryPrimitives.WriteInt64BigEndian(head.AsSpan(2), bytes.Length);
        Stream.Write([.. head, .. bytes]);
    }

    /// <summary>A whole message, or what came between its parts.</summary>
    public async Task<(byte Kind, byte[] Bytes)> ReceiveAsync()
    {
        while (true)
        {
            var head = await ReadAsync(2);
            // Frames from a server have no mask bit, so this byte is the length or a marker: 300
            // bytes arrive as 126, 1, 44.
            var length = head[1] switch
            {
                126 => BinaryPrimitives.ReadUInt16BigEndian(await ReadAsync(2)),
                127 => (int)BinaryPrimitives.ReadInt64BigEndian(await ReadAsync(8)),
                var few => few,
            };
            var bytes = await ReadAsync(length);
            // Control frames have opcodes from 8 up. They are returned at once, and the parts
            // collected so far wait for the next call.
            if ((head[0] & 8) != 0)
                return ((byte)(head[0] & 15), bytes);

            // Later parts have opcode 0, so the first part's kind remains.
            kind |= (byte)(head[0] & 15);
            message.AddRange(bytes);
            if (head[0] < 0x80)
                continue;

            var whole = (kind, message.ToArray());
            kind = 0;
            message.Clear();
            return whole;
        }
    }

    public void Dispose() => client.Dispose();

    async Task<byte[]> ReadAsync(int count)
    {
        var bytes = new byte[count];
        await Stream.ReadExactlyAsync(bytes);
        return bytes;
    }

    async Task<string> ReadHeadAsync()
    {
        var head = new StringBuilder();
        // Reads single bytes, because a larger read could swallow the first frame after the head.
        while (!head.ToString().EndsWith("\r\n\r\n", StringComparison.Ordinal))
            head.Append((char)(await ReadAsync(1))[0]);
        return head.ToString();
    }
}
