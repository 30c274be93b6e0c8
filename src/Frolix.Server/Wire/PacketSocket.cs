using System.Buffers;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json;
using System.Threading.Channels;

namespace Frolix.Server.Wire;

/// <summary>
/// An open WebSocket that carries packets and the engine's short texts: what client and server do alike.
/// A single loop sends, because fragments of concurrent sends would mix.
/// </summary>
sealed class PacketSocket(WebSocket socket, int version, int maxReceived, TimeProvider time)
{
    const int MaxQueuedBytes = 32 << 20;
    static readonly TimeSpan Farewell = TimeSpan.FromSeconds(2);

    readonly record struct Frame(ReadOnlyMemory<byte> Bytes, WebSocketMessageType Type);

    readonly Channel<Frame> frames = Channel.CreateUnbounded<Frame>(new() { SingleReader = true });
    readonly CancellationTokenSource silence = new(Timeout.InfiniteTimeSpan, time);
    long queuedBytes;
    int closing;

    public required Action<string> EngineTextReceived { get; init; }

    public required Action<Packet> PacketReceived { get; init; }

    /// <summary>The other end closes the connection when a packet is larger.</summary>
    public int MaxSent { get; set; } = int.MaxValue;

    /// <summary>False when the packet is too large, the connection has ended, or the other end no longer reads.</summary>
    public bool Send(Packet packet)
    {
        var frame = packet.Frame(version);
        return frame.Length <= MaxSent && Queue(new(frame, WebSocketMessageType.Binary));
    }

    public void SendText(string text) => Queue(new(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text));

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
        }
    }

    bool Queue(Frame frame)
    {
        if (Interlocked.Add(ref queuedBytes, frame.Bytes.Length) <= MaxQueuedBytes)
            return frames.Writer.TryWrite(frame);
        _ = silence.CancelAsync(); // not here: the caller may hold a lock that the end of the connection needs
        return false;
    }

    async Task SendQueuedAsync()
    {
        try
        {
            await foreach (var frame in frames.Reader.ReadAllAsync().ConfigureAwait(false))
            {
                await socket.SendAsync(frame.Bytes, frame.Type, true, silence.Token).ConfigureAwait(false);
                Interlocked.Add(ref queuedBytes, -frame.Bytes.Length);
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
        while (true)
        {
            buffer.ResetWrittenCount();
            ValueWebSocketReceiveResult part;
            do
            {
                part = await socket.ReceiveAsync(buffer.GetMemory(2048), silence.Token).ConfigureAwait(false);
                buffer.Advance(part.Count);
                if (buffer.WrittenCount > maxReceived)
                    throw new InvalidDataException("the frame is too large");
            } while (!part.EndOfMessage);

            if (part.MessageType == WebSocketMessageType.Close)
                return;
            if (part.MessageType == WebSocketMessageType.Binary)
                PacketReceived(Packet.Decode(buffer.WrittenMemory, version));
            else
                ReceiveText(Encoding.UTF8.GetString(buffer.WrittenSpan));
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
