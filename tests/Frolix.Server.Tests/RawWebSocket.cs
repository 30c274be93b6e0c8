/*
 * Gives a test a WebSocket client whose frames it can split, mix or choose freely. OpenAsync must
 * come first: it connects, upgrades the connection and sends the connect packet. Send then writes
 * exactly one frame per call, while ReceiveAsync reads as many as a message needs. It keeps the
 * parts of an incomplete message in fields, so calls to it must follow one another.
 */
using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>A player's WebSocket for which the test creates each frame.</summary>
sealed class RawWebSocket : IDisposable
{
    public const byte Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10;

    public static readonly string UpgradeRequest =
        "GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\n"
        + "Host: server\r\n"
        + "Connection: Upgrade\r\n"
        + "Upgrade: websocket\r\n"
        + "Sec-WebSocket-Version: 13\r\n"
        + $"Sec-WebSocket-Key: {Convert.ToBase64String(new byte[16])}\r\n\r\n";

    readonly TcpClient client = new();

    /// <summary>The received parts of an incomplete message.</summary>
    readonly List<byte> messageParts = [];
    /// <summary>
    /// Stays 0 until the first part of a message has arrived, and is set back to 0 after the last.
    /// </summary>
    byte messageKind;

    /// <summary>
    /// Can be used only after the client has connected, since GetStream throws before that.
    /// </summary>
    public NetworkStream Stream => client.GetStream();

    /// <param name="firstRequest">An HTTP request that is sent first on the same connection.</param>
    public static async Task<RawWebSocket> OpenAsync(int port, string firstRequest = "", bool usesSecondAddress = false)
    {
        var socket = new RawWebSocket();
        // The client takes over a socket that is already connected, instead of connecting by
        // itself.
        if (usesSecondAddress)
            socket.client.Client = await SecondAddress.ConnectAsync(port);
        else
            await socket.client.ConnectAsync(IPAddress.Loopback, port);

        if (firstRequest.Length > 0)
        {
            socket.Stream.Write(Encoding.ASCII.GetBytes(firstRequest));
            await socket.ReadHeadersAsync();
        }

        socket.Stream.Write(Encoding.ASCII.GetBytes(UpgradeRequest));
        if (!(await socket.ReadHeadersAsync()).StartsWith("HTTP/1.1 101", StringComparison.Ordinal))
            throw new InvalidOperationException("refused");
        // The packet is encoded for version 4 because the upgrade request asks for EIO=4.
        socket.Send(Binary, Packet.Connect().ToFrame(4).Span);
        return socket;
    }

    /// <summary>Sends a frame. Its mask is zero, so the bytes stay as they are.</summary>
    public void Send(byte kind, ReadOnlySpan<byte> bytes, bool isLastPart = true)
    {
        var header = new byte[14];
        // 0x80 marks the last part. A binary message in two parts starts with the bytes 0x02 and
        // 0x80, so the second call passes the kind 0.
        header[0] = (byte)(kind | (isLastPart ? 0x80 : 0));
        header[1] = 0xFF;
        // The length fills bytes 2 to 9 in network byte order. Bytes 10 to 13 are the mask.
        BinaryPrimitives.WriteInt64BigEndian(header.AsSpan(2), bytes.Length);
        Stream.Write([.. header, .. bytes]);
    }

    /// <summary>Receives a complete message, or a control frame that arrived between its parts.</summary>
    public async Task<(byte Kind, byte[] Bytes)> ReceiveAsync()
    {
        while (true)
        {
            var header = await ReadAsync(2);
            // Values up to 125 are the length itself. 126 and 127 say that it follows in two or
            // eight bytes.
            var length = header[1] switch
            {
                126 => BinaryPrimitives.ReadUInt16BigEndian(await ReadAsync(2)),
                127 => (int)BinaryPrimitives.ReadInt64BigEndian(await ReadAsync(8)),
                var shortLength => shortLength,
            };
            var bytes = await ReadAsync(length);
            // Bit 8 is set in the opcodes of Close, Ping and Pong, but not in those of messages or
            // their parts. Returning here leaves both fields untouched, so an interrupted message
            // can go on.
            if ((header[0] & 8) != 0)
                return ((byte)(header[0] & 15), bytes);

            messageKind |= (byte)(header[0] & 15);
            messageParts.AddRange(bytes);
            if (header[0] < 0x80)
                continue;

            // ToArray makes a copy, so clearing the list doesn't empty the result.
            var complete = (messageKind, messageParts.ToArray());
            messageKind = 0;
            messageParts.Clear();
            return complete;
        }
    }

    public void Dispose() => client.Dispose();

    async Task<byte[]> ReadAsync(int count)
    {
        var bytes = new byte[count];
        // TCP may deliver a frame in pieces. This waits for all of its bytes, and throws if the
        // server closes the connection earlier.
        await Stream.ReadExactlyAsync(bytes);
        return bytes;
    }

    async Task<string> ReadHeadersAsync()
    {
        var headers = new StringBuilder();
        while (!headers.ToString().EndsWith("\r\n\r\n", StringComparison.Ordinal))
            headers.Append((char)(await ReadAsync(1))[0]);
        return headers.ToString();
    }
}
