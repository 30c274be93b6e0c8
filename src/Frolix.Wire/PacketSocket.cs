using System.Buffers;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json;

namespace Frolix.Wire;

/// <summary>
/// An open WebSocket for packets and the protocol's short texts, used by clients and servers.
/// Only one thread sends at a time, because parts of different messages would mix.
/// </summary>
sealed class PacketSocket(WebSocket socket, int version, int maxReceivedSize, TimeProvider time)
{
    const int MaxQueuedBytes = 32 << 20;
    const int MaxTextSize = 10_000;

    /// <summary>The socket keeps a copy of each block until the other side has received it, so the blocks are small.</summary>
    const int ChunkSize = 16 << 10;

    const int MinBufferSize = 2 << 10;

    /// <summary>Large buffers are reused, because garbage collections delay all connections.</summary>
    static readonly ArrayPool<byte> Buffers = ArrayPool<byte>.Create(1 << 20, 8);

    /// <summary>After this many packets, other work gets a turn, even if the other side never stops sending.</summary>
    const int PacketsPerTurn = 32;

    static readonly TimeSpan CloseTimeout = TimeSpan.FromSeconds(2);

    /// <param name="Packet">Encoded when it is sent. Null if <c>Bytes</c> has the encoded data.</param>
    readonly record struct Frame(long Size, WebSocketMessageType Type, ReadOnlyMemory<byte> Bytes, Packet? Packet = null);

    readonly Queue<Frame> queue = [];

    readonly TaskCompletionSource sendingEnded = new(TaskCreationOptions.RunContinuationsAsynchronously);
    readonly CancellationTokenSource aborting = new(Timeout.InfiniteTimeSpan, time);
    long queuedBytes;
    int isClosing;
    TimeSpan silenceTimeout;
    string? endReason;
    bool isSending, isQueueClosed;

    public required Action<string> EngineTextReceived { get; init; }

    public required Action<Packet> PacketReceived { get; init; }

    public long MaxPacketMemory { get; init; } = 512 << 20;

    /// <summary>Whether received records stay encoded, because they are only passed on.</summary>
    public bool KeepsMapsEncoded { get; init; }

    /// <summary>
    /// Takes memory for data in transit, or releases it if the number is negative.
    /// If this returns false, the connection ends.
    /// </summary>
    public Func<long, bool> TryTakeMemory { get; init; } = _ => true;

    /// <summary>Called with the number of received bytes. Returns how long to wait before the next read.</summary>
    public Func<int, TimeSpan> CountReceived { get; init; } = _ => TimeSpan.Zero;

    /// <summary>The other side closes the connection if a packet is larger.</summary>
    public int MaxSentSize { get; set; } = int.MaxValue;

    /// <summary>Why the connection has ended, for a log file. Empty while it is open.</summary>
    public string EndReason => endReason ?? "";

    /// <summary>False if the packet is too large, if the connection has ended, or if the other side no longer reads.</summary>
    public bool Send(Packet packet)
    {
        var frame = packet.ToFrame(version);
        return frame.Length <= MaxSentSize && SendOrQueue(new(frame.Length, WebSocketMessageType.Binary, frame));
    }

    /// <summary>
    /// Sends a packet whose values no longer change.
    /// A large packet is encoded on another thread, so the caller doesn't have to wait.
    /// </summary>
    public void SendWithLazyEncoding(Packet packet) =>
        SendOrQueue(new(packet.EstimatedSize, WebSocketMessageType.Binary, default, packet));

    public void SendText(string text)
    {
        var bytes = Encoding.UTF8.GetBytes(text);
        SendOrQueue(new(bytes.Length, WebSocketMessageType.Text, bytes));
    }

    /// <summary>Ends the connection unless this is called again within the given time.</summary>
    public void RestartTimeout(TimeSpan timeout)
    {
        silenceTimeout = timeout;
        if (Volatile.Read(ref isClosing) == 0)
            aborting.CancelAfter(timeout);
    }

    /// <summary>
    /// Sends everything in the queue, then closes the connection. The other side has two seconds to do the same.
    /// </summary>
    /// <param name="reason">The reason for a log file. Ignored if the connection has already ended for another reason.</param>
    public void Close(string reason = "this side closed the connection")
    {
        if (Interlocked.Exchange(ref isClosing, 1) != 0)
            return;
        SetEndReason(reason);
        aborting.CancelAfter(CloseTimeout);
        SendOrQueue(new(0, WebSocketMessageType.Close, default));
    }

    /// <summary>Runs the connection until it ends. Errors of the other side end it without an exception.</summary>
    public async Task RunAsync()
    {
        await using var end = aborting.Token.UnsafeRegister(_ => socket.Abort(), null);
        try
        {
            await ReceiveAsync().ConfigureAwait(false);
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException or InvalidDataException or JsonException)
        {
            SetEndReason(e);
        }
        finally
        {
            Close();
            await sendingEnded.Task.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            lock (queue)
            {
                isQueueClosed = true;
                while (queue.TryDequeue(out var unsent))
                    Release(unsent);
            }
        }
        await sendingEnded.Task.ConfigureAwait(false); // throws if a packet couldn't be encoded
    }

    /// <summary>An exception that follows a timeout doesn't name the cause.</summary>
    void SetEndReason(Exception e)
    {
        if (aborting.IsCancellationRequested)
            SetEndReason($"nothing arrived for {silenceTimeout.TotalSeconds:0} s");
        else if (e is JsonException)
            SetEndReason("the received data was invalid"); // the message may quote the data
        else
            SetEndReason(ConnectionErrors.Describe(e));
    }

    /// <summary>Only the first reason counts, because it is the cause of the others.</summary>
    void SetEndReason(string reason) => Interlocked.CompareExchange(ref endReason, reason, null);

    /// <summary>
    /// Sends a frame immediately, or adds it to the queue if another one is being sent.
    /// False if the connection can't send it.
    /// </summary>
    bool SendOrQueue(Frame frame)
    {
        if (frame.Size > 0 && (Interlocked.Add(ref queuedBytes, frame.Size) > MaxQueuedBytes || !TryTakeMemory(frame.Size)))
        {
            Interlocked.Add(ref queuedBytes, -frame.Size);
            SetEndReason("too much data was waiting for the other side");
            _ = aborting.CancelAsync(); // later, because the caller may hold a lock that the end of the connection needs
            return false;
        }

        lock (queue)
        {
            if (isQueueClosed)
            {
                Release(frame);
                return false;
            }
            isQueueClosed = frame.Type == WebSocketMessageType.Close;
            if (isSending)
            {
                queue.Enqueue(frame);
                return true;
            }
            isSending = true;
        }

        _ = SendAsync(frame);
        return true;
    }

    /// <summary>
    /// Sends a frame, then all frames in the queue. The first frame is never added to the queue,
    /// because references from an old object to new ones make garbage collections take longer.
    /// </summary>
    async Task SendAsync(Frame? first)
    {
        try
        {
            for (; first is { } frame; first = TakeNext())
            {
                try
                {
                    if (frame.Type == WebSocketMessageType.Close)
                    {
                        await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, default).ConfigureAwait(false);
                        sendingEnded.TrySetResult();
                        return;
                    }

                    if (frame.Packet != null && frame.Size > ChunkSize)
                        await Task.Yield(); // the caller shouldn't have to encode it
                    var bytes = frame.Packet?.ToFrame(version) ?? frame.Bytes;
                    for (; bytes.Length > ChunkSize; bytes = bytes[ChunkSize..])
                        await socket.SendAsync(bytes[..ChunkSize], frame.Type, false, default).ConfigureAwait(false);
                    await socket.SendAsync(bytes, frame.Type, true, default).ConfigureAwait(false);
                }
                finally
                {
                    Release(frame);
                }
            }
        }
        catch (Exception e)
        {
            // After any error, nothing more can be sent. RunAsync waits for sendingEnded, and throws unexpected errors.
            SetEndReason(e);
            _ = aborting.CancelAsync();
            if (ConnectionErrors.IsConnectionError(e))
                sendingEnded.TrySetResult();
            else
                sendingEnded.TrySetException(e);
        }
    }

    void Release(Frame frame)
    {
        Interlocked.Add(ref queuedBytes, -frame.Size);
        TryTakeMemory(-frame.Size);
    }

    Frame? TakeNext()
    {
        lock (queue)
        {
            isSending = queue.TryDequeue(out var next);
            return isSending ? next : null;
        }
    }

    async Task ReceiveAsync()
    {
        for (var count = 1; ; count++)
        {
            // Without a buffer, this only waits for data, so silent connections need no memory.
            var part = await socket.ReceiveAsync(Memory<byte>.Empty, default).ConfigureAwait(false);
            var buffer = Array.Empty<byte>();
            var length = 0;
            try
            {
                while (!part.EndOfMessage)
                {
                    if (length == buffer.Length)
                    {
                        var larger = Buffers.Rent(Math.Clamp(4 * length, MinBufferSize, Math.Max(MinBufferSize, maxReceivedSize + 1)));
                        if (!TryTakeMemory(larger.Length - buffer.Length))
                            throw new InvalidDataException("too much at once");
                        buffer.CopyTo(larger, 0);
                        Buffers.Return(buffer);
                        buffer = larger;
                    }
                    part = await socket.ReceiveAsync(buffer.AsMemory(length), default).ConfigureAwait(false);
                    length += part.Count;
                    var pause = CountReceived(part.Count);
                    if (pause > TimeSpan.Zero)
                        await Task.Delay(pause, time, aborting.Token).ConfigureAwait(false);
                    if (length > maxReceivedSize)
                        throw new InvalidDataException("the frame is too large");
                }

                if (part.MessageType == WebSocketMessageType.Close)
                {
                    SetEndReason("the other side closed the connection");
                    return;
                }
                if (part.MessageType == WebSocketMessageType.Binary)
                    PacketReceived(Packet.Decode(buffer.AsMemory(0, length), version, MaxPacketMemory, KeepsMapsEncoded));
                else if (length <= MaxTextSize)
                    ReceiveText(Encoding.UTF8.GetString(buffer, 0, length));
                else
                    throw new InvalidDataException("the text is too long");
            }
            finally
            {
                Buffers.Return(buffer);
                TryTakeMemory(-buffer.Length);
            }
            if (count % PacketsPerTurn == 0)
                await Task.Yield();
        }
    }

    void ReceiveText(string text)
    {
        if (text.Length == 0)
            throw new InvalidDataException("an empty text");
        if (text[0] != '4')
            EngineTextReceived(text);
        else if (version == 3)
            PacketReceived(Packet.Decode(text[1..]));
        else
            throw new InvalidDataException("the peer speaks version 3");
    }
}
