using System.Buffers;
using System.Buffers.Binary;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Frolix.Server.Web;

/// <summary>
/// The server's end of a player's WebSocket. Thousands are open for hours and mostly silent, so it keeps next to nothing. What can be sent
/// or received at once costs no more than the system's own work: nothing of it is held, even for a moment, by what lives as long as the line.
/// </summary>
sealed class Line : WebSocket
{
    const byte Continuation = 0, Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10;
    const byte Last = 0x80, Reserved = 0x70, Masked = 0x80;
    const int LongestHead = 14, MaskLength = 4, MostOfControl = 125;

    readonly Socket socket;
    readonly SemaphoreSlim turn = new(1);
    readonly byte[] head = new byte[LongestHead];

    /// <summary>Of the frame that is being read: what is left of it, and the mask for that.</summary>
    long left;
    uint mask;

    /// <summary>Of the message.</summary>
    WebSocketMessageType type;
    bool isLast = true, sendsMore;

    public Line(Socket socket)
    {
        this.socket = socket;
        socket.Blocking = false;
    }

    public override WebSocketCloseStatus? CloseStatus => null;

    public override string? CloseStatusDescription => null;

    public override string? SubProtocol => null;

    public override WebSocketState State => WebSocketState.Open;

    /// <summary>Waits for the next frame. Unlike receiving, it leaves nothing behind for as long as it waits.</summary>
    public ValueTask<int> WaitAsync() => socket.ReceiveAsync(Memory<byte>.Empty, SocketFlags.None);

    /// <summary>A ping is an empty part of what comes next: the caller sees that there was something to do.</summary>
    public override async ValueTask<ValueWebSocketReceiveResult> ReceiveAsync(Memory<byte> buffer, CancellationToken cancel)
    {
        if (left == 0)
        {
            var kind = await ReadHeadAsync(cancel).ConfigureAwait(false);
            if (kind >= Close)
            {
                var bytes = new byte[left];
                await ReadWholeAsync(bytes, cancel).ConfigureAwait(false);
                if (kind == Ping)
                    await SendAsync(Last | Pong, bytes, cancel).ConfigureAwait(false);
                return kind == Close ? new(0, WebSocketMessageType.Close, true) : new(0, type, false);
            }
            if (left == 0)
                return new(0, type, isLast);
        }
        var count = buffer.Length == 0 ? 0 : await ReadAsync(buffer[..(int)Math.Min(buffer.Length, left)], cancel).ConfigureAwait(false);
        return new(count, type, isLast && left == 0);
    }

    public override async Task<WebSocketReceiveResult> ReceiveAsync(ArraySegment<byte> buffer, CancellationToken cancel)
    {
        var part = await ReceiveAsync(buffer.AsMemory(), cancel).ConfigureAwait(false);
        return new(part.Count, part.MessageType, part.EndOfMessage);
    }

    public override ValueTask SendAsync(ReadOnlyMemory<byte> bytes, WebSocketMessageType messageType, bool endOfMessage, CancellationToken cancel)
    {
        var kind = sendsMore ? Continuation : messageType == WebSocketMessageType.Text ? Text : Binary;
        sendsMore = !endOfMessage;
        return SendAsync((byte)(kind | (endOfMessage ? Last : 0)), bytes, cancel);
    }

    public override Task SendAsync(ArraySegment<byte> buffer, WebSocketMessageType messageType, bool endOfMessage, CancellationToken cancel) =>
        SendAsync((ReadOnlyMemory<byte>)buffer, messageType, endOfMessage, cancel).AsTask();

    public override Task CloseAsync(WebSocketCloseStatus status, string? description, CancellationToken cancel) => CloseOutputAsync(status, description, cancel);

    public override Task CloseOutputAsync(WebSocketCloseStatus status, string? description, CancellationToken cancel) =>
        SendAsync(Last | Close, new[] { (byte)((int)status >> 8), (byte)status }, cancel).AsTask();

    public override void Abort() => Dispose();

    public override void Dispose() => socket.Dispose();

    /// <summary>In one piece, though the answer to a ping may come at the same time.</summary>
    async ValueTask SendAsync(byte kind, ReadOnlyMemory<byte> bytes, CancellationToken cancel)
    {
        if (!turn.Wait(0, cancel))
            await turn.WaitAsync(cancel).ConfigureAwait(false);
        var frame = ArrayPool<byte>.Shared.Rent(LongestHead + bytes.Length);
        try
        {
            frame[0] = kind;
            var length = 2;
            if (bytes.Length <= MostOfControl)
            {
                frame[1] = (byte)bytes.Length;
            }
            else if (bytes.Length <= ushort.MaxValue)
            {
                frame[1] = 126;
                BinaryPrimitives.WriteUInt16BigEndian(frame.AsSpan(2), (ushort)bytes.Length);
                length = 4;
            }
            else
            {
                frame[1] = 127;
                BinaryPrimitives.WriteInt64BigEndian(frame.AsSpan(2), bytes.Length);
                length = 10;
            }
            bytes.CopyTo(frame.AsMemory(length));
            length += bytes.Length;
            var sent = AtOnce(socket.Send(frame.AsSpan(0, length), SocketFlags.None, out var error), error) ?? 0;
            while (sent < length)
                sent += await socket.SendAsync(frame.AsMemory(sent, length - sent), SocketFlags.None, cancel).ConfigureAwait(false);
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(frame);
            turn.Release();
        }
    }

    /// <summary>Returns the kind of the next frame, with <see cref="left"/> as its length.</summary>
    async ValueTask<byte> ReadHeadAsync(CancellationToken cancel)
    {
        await FillAsync(0, 2 + MaskLength, cancel).ConfigureAwait(false); // no frame is shorter
        var more = (head[1] & ~Masked) switch { 126 => 2, 127 => 8, _ => 0 };
        if (more > 0)
            await FillAsync(2 + MaskLength, more, cancel).ConfigureAwait(false);
        left = more switch
        {
            0 => head[1] & ~Masked,
            2 => BinaryPrimitives.ReadUInt16BigEndian(head.AsSpan(2)),
            _ => BinaryPrimitives.ReadInt64BigEndian(head.AsSpan(2)),
        };
        mask = BinaryPrimitives.ReadUInt32LittleEndian(head.AsSpan(2 + more));
        var kind = (byte)(head[0] & ~(Last | Reserved));
        var ends = (head[0] & Last) != 0;
        if ((head[0] & Reserved) != 0 || (head[1] & Masked) == 0 || left < 0 || kind switch
        {
            Continuation => isLast,
            Text or Binary => !isLast,
            Close or Ping or Pong => !ends || left > MostOfControl,
            _ => true,
        })
            throw new WebSocketException(WebSocketError.Faulted);
        if (kind is Text or Binary)
            type = kind == Text ? WebSocketMessageType.Text : WebSocketMessageType.Binary;
        if (kind < Close)
            isLast = ends;
        return kind;
    }

    async ValueTask FillAsync(int start, int count, CancellationToken cancel)
    {
        for (var end = start + count; start < end;)
            start += await TakeAsync(head.AsMemory(start, end - start), cancel).ConfigureAwait(false);
    }

    async ValueTask ReadWholeAsync(Memory<byte> bytes, CancellationToken cancel)
    {
        while (bytes.Length > 0)
            bytes = bytes[await ReadAsync(bytes, cancel).ConfigureAwait(false)..];
    }

    /// <summary>Some of the frame.</summary>
    async ValueTask<int> ReadAsync(Memory<byte> bytes, CancellationToken cancel)
    {
        var count = await TakeAsync(bytes, cancel).ConfigureAwait(false);
        Unmask(bytes.Span[..count]);
        left -= count;
        return count;
    }

    async ValueTask<int> TakeAsync(Memory<byte> bytes, CancellationToken cancel)
    {
        var count = AtOnce(socket.Receive(bytes.Span, SocketFlags.None, out var error), error) ?? await socket.ReceiveAsync(bytes, SocketFlags.None, cancel).ConfigureAwait(false);
        return count > 0 ? count : throw new WebSocketException(WebSocketError.ConnectionClosedPrematurely);
    }

    /// <summary>Null when the system has no place or nothing there yet.</summary>
    static int? AtOnce(int count, SocketError error) => error switch
    {
        SocketError.Success => count,
        SocketError.WouldBlock => null,
        _ => throw new SocketException((int)error),
    };

    void Unmask(Span<byte> bytes)
    {
        var fours = MemoryMarshal.Cast<byte, uint>(bytes);
        foreach (ref var four in fours)
            four ^= mask;
        for (var i = 4 * fours.Length; i < bytes.Length; i++)
            bytes[i] ^= (byte)(mask >> (8 * (i & 3)));
        mask = BitOperations.RotateRight(mask, 8 * (bytes.Length & 3));
    }
}
