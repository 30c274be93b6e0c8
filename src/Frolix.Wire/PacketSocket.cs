using System.Buffers;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json;
using System.Threading.Channels;

namespace Frolix.Wire;

/// <summary>
/// An open WebSocket that carries packets and the engine's short texts: what client and server do alike.
/// A single loop sends, because fragments of concurrent sends would mix.
/// </summary>
sealed class PacketSocket(WebSocket socket, int version, int maxReceived, TimeProvider time)
{
    const int MaxQueuedBytes = 32 << 20;
    const int MaxText = 10_000;

    /// <summary>The web server keeps what it is given until the other end has taken it, so it gets so much at once.</summary>
    const int Part = 16 << 10;

    /// <summary>What the buffer holds on to between two packets.</summary>
    const int SmallBuffer = 4 << 10;

    /// <summary>Packets after which others have their turn, however fast this peer sends.</summary>
    const int Turn = 32;

    static readonly TimeSpan Farewell = TimeSpan.FromSeconds(2);

    /// <param name="Packet">Is encoded when its turn comes; null when the bytes are there.</param>
    readonly record struct Frame(long Weight, WebSocketMessageType Type, ReadOnlyMemory<byte> Bytes, Packet? Packet = null);

    readonly Channel<Frame> frames = Channel.CreateUnbounded<Frame>(new() { SingleReader = true });
    readonly CancellationTokenSource silence = new(Timeout.InfiniteTimeSpan, time);
    long queuedBytes;
    int closing;

    public required Action<string> EngineTextReceived { get; init; }

    public required Action<Packet> PacketReceived { get; init; }

    /// <summary>What a packet may take in memory.</summary>
    public long MaxCost { get; init; } = 512 << 20;

    /// <summary>Takes memory for what is under way, or gives it back when negative. False ends the connection.</summary>
    public Func<long, bool> Hold { get; init; } = _ => true;

    /// <summary>How long to wait after so many bytes.</summary>
    public Func<int, TimeSpan> Pace { get; init; } = _ => TimeSpan.Zero;

    /// <summary>The other end closes the connection when a packet is larger.</summary>
    public int MaxSent { get; set; } = int.MaxValue;

    /// <summary>False when the packet is too large, the connection has ended, or the other end no longer reads.</summary>
    public bool Send(Packet packet)
    {
        var frame = packet.Frame(version);
        return frame.Length <= MaxSent && Queue(new(frame.Length, WebSocketMessageType.Binary, frame));
    }

    /// <summary>Sends a packet whose values don't change any more. Costs the caller next to nothing, however large it is.</summary>
    public void SendUnencoded(Packet packet) => Queue(new(packet.Weight, WebSocketMessageType.Binary, default, packet));

    public void SendText(string text)
    {
        var bytes = Encoding.UTF8.GetBytes(text);
        Queue(new(bytes.Length, WebSocketMessageType.Text, bytes));
    }

    /// <summary>Ends the connection unless this is called again within the given time.</summary>
    public void ExpectSignWithin(TimeSpan patience)
    {
        if (Volatile.Read(ref closing) == 0)
            silence.CancelAfter(patience);
    }

    /// <summary>Sends what is queued, then closes; the other end has a moment to do the same.</summary>
    public void Close()
    {
        if (Interlocked.Exchange(ref closing, 1) != 0)
            return;
        frames.Writer.TryComplete();
        silence.CancelAfter(Farewell);
    }

    /// <summary>Runs the connection to its end. What a peer does wrong ends it without an exception.</summary>
    public async Task RunAsync()
    {
        var sending = SendQueuedAsync();
        try
        {
            await ReceiveAsync().ConfigureAwait(false);
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException or InvalidDataException or JsonException)
        {
        }
        finally
        {
            Close();
            await sending.ConfigureAwait(false);
            while (frames.Reader.TryRead(out var unsent))
                Hold(-unsent.Weight);
        }
    }

    bool Queue(Frame frame)
    {
        if (Interlocked.Add(ref queuedBytes, frame.Weight) <= MaxQueuedBytes && Hold(frame.Weight))
        {
            if (frames.Writer.TryWrite(frame))
                return true;
            Hold(-frame.Weight);
            return false;
        }
        _ = silence.CancelAsync(); // not here: the caller may hold a lock that the end of the connection needs
        return false;
    }

    async Task SendQueuedAsync()
    {
        try
        {
            await foreach (var frame in frames.Reader.ReadAllAsync().ConfigureAwait(false))
            {
                try
                {
                    var bytes = frame.Packet?.Frame(version) ?? frame.Bytes;
                    for (; bytes.Length > Part; bytes = bytes[Part..])
                        await socket.SendAsync(bytes[..Part], frame.Type, false, silence.Token).ConfigureAwait(false);
                    await socket.SendAsync(bytes, frame.Type, true, silence.Token).ConfigureAwait(false);
                }
                finally
                {
                    Interlocked.Add(ref queuedBytes, -frame.Weight);
                    Hold(-frame.Weight);
                }
            }
            if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived)
                await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, silence.Token).ConfigureAwait(false);
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException or InvalidOperationException)
        {
            socket.Abort();
        }
    }

    async Task ReceiveAsync()
    {
        var buffer = new ArrayBufferWriter<byte>();
        var held = 0;
        try
        {
            for (var count = 1; ; count++)
            {
                ValueWebSocketReceiveResult part;
                do
                {
                    // A large packet would leave many buffers behind that grew only by half.
                    var more = buffer.FreeCapacity > 0 ? 0 : Math.Clamp(3 * buffer.WrittenCount, 2048, Math.Max(2048, maxReceived - buffer.WrittenCount + 1));
                    part = await socket.ReceiveAsync(buffer.GetMemory(more), silence.Token).ConfigureAwait(false);
                    buffer.Advance(part.Count);
                    if (Pace(part.Count) is var pause && pause > TimeSpan.Zero)
                        await Task.Delay(pause, time, silence.Token).ConfigureAwait(false);
                    if (buffer.WrittenCount > maxReceived)
                        throw new InvalidDataException("the frame is too large");
                    if (buffer.Capacity > SmallBuffer && buffer.Capacity > held)
                    {
                        if (!Hold(buffer.Capacity - held))
                            throw new InvalidDataException("too much at once");
                        held = buffer.Capacity;
                    }
                } while (!part.EndOfMessage);

                if (part.MessageType == WebSocketMessageType.Close)
                    return;
                if (part.MessageType == WebSocketMessageType.Binary)
                    PacketReceived(Packet.Decode(buffer.WrittenMemory, version, MaxCost));
                else if (buffer.WrittenCount <= MaxText)
                    ReceiveText(Encoding.UTF8.GetString(buffer.WrittenSpan));
                else
                    throw new InvalidDataException("the text is too long");

                buffer.ResetWrittenCount();
                if (held > 0)
                {
                    (buffer, var given) = (new(), held);
                    held = 0;
                    Hold(-given);
                }
                if (count % Turn == 0)
                    await Task.Yield();
            }
        }
        finally
        {
            Hold(-held);
        }
    }

    void ReceiveText(string text)
    {
        if (text is "")
            throw new InvalidDataException("an empty text");
        if (text[0] != '4')
            EngineTextReceived(text);
        else if (version == 3)
            PacketReceived(Packet.Decode(text[1..]));
        else
            throw new InvalidDataException("the peer speaks version 3");
    }
}
