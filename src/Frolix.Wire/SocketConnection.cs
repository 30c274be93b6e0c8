using System.Net.WebSockets;

namespace Frolix.Wire;

/// <summary>A connection over a network. It supports servers with version 4 or 3 of the protocol.</summary>
/// <param name="endpoint">Host name or address, with a port if it isn't 80.</param>
/// <param name="time">The clock for the heartbeat.</param>
public sealed class SocketConnection(string endpoint, Action<Action> post, TimeProvider time) : RoomConnection(post)
{
    /// <summary>
    /// The maximum size of a message from the server, and of a packet in memory.
    /// The server may be a stranger's. Even a long game needs far less.
    /// </summary>
    const int MaxReceivedSize = 4 << 20, MaxPacketMemory = 16 << 20;

    const long MaxHeartbeat = 3_600_000;

    const string ClosedByServer = "the server closed the connection";

    /// <summary>How many connections of this process haven't ended.</summary>
    static int openCount;

    readonly CancellationTokenSource closing = new();
    volatile PacketSocket? packetSocket;
    volatile bool wasGreeted;
    string endReason = "";
    TimeSpan silenceTimeout = Timeout.InfiniteTimeSpan;
    ITimer? pinger;

    /// <summary>
    /// Call this before the process ends.
    /// Otherwise the system may discard the last packets, and the other players would wait for a player who has left.
    /// </summary>
    public static void WaitUntilAllClosed(TimeSpan limit) =>
        SpinWait.SpinUntil(static () => Volatile.Read(ref openCount) == 0, limit);

    /// <summary>Uses another thread, because the first connection of a process takes long to open.</summary>
    protected override void OpenTransport() => _ = Task.Run(RunAsync);

    protected override void CloseTransport(bool goodbye)
    {
        if (goodbye && wasGreeted)
            packetSocket?.Send(Packet.Disconnect());
        closing.Cancel();
    }

    protected override bool Send(Packet packet) => wasGreeted && packetSocket is { } open && open.Send(packet);

    async Task RunAsync()
    {
        Interlocked.Increment(ref openCount);
        try
        {
            foreach (var version in (int[])[4, 3])
            {
                var isServerFound = await RunAsync(version).ConfigureAwait(false);
                if (!isServerFound || wasGreeted || closing.IsCancellationRequested)
                    break;
            }
        }
        finally
        {
            pinger?.Dispose();
            Interlocked.Decrement(ref openCount);
            ReportEnd(endReason);
        }
    }

    /// <summary>
    /// Runs a connection with this version of the protocol until it ends. False if there is no server at the endpoint.
    /// </summary>
    async Task<bool> RunAsync(int version)
    {
        if (!Uri.TryCreate($"ws://{endpoint}/socket.io/?EIO={version}&transport=websocket", UriKind.Absolute, out var address))
        {
            endReason = "this is no address of a server";
            return false;
        }

        using var socket = new ClientWebSocket();
        socket.Options.KeepAliveInterval = TimeSpan.Zero; // the protocol has its own heartbeat
        socket.Options.Proxy = null; // otherwise the system's proxy would be used even for this computer
        try
        {
            await socket.ConnectAsync(address, closing.Token).ConfigureAwait(false);
        }
        catch (OperationCanceledException)
        {
            return true;
        }
        catch (WebSocketException e)
        {
            endReason = ConnectionErrors.Describe(e);
            return e.InnerException is not HttpRequestException;
        }

        PacketSocket opened = null!;
        opened = new(socket, version, MaxReceivedSize, time)
        {
            EngineTextReceived = text => ReceiveEngineText(opened, version, text),
            PacketReceived = packet => ReceivePacket(opened, packet),
            MaxPacketMemory = MaxPacketMemory,
        };
        packetSocket = opened;
        using (closing.Token.Register(() => opened.Close()))
            await opened.RunAsync().ConfigureAwait(false);
        endReason = opened.EndReason;
        return true;
    }

    void ReceiveEngineText(PacketSocket opened, int version, string text)
    {
        switch (text[0])
        {
            case '0': HandleHandshake(opened, version, text[1..]); break;
            case '1': opened.Close(ClosedByServer); break;
            case '2' when version == 4: SendHeartbeat(opened, "3" + text[1..]); break;
        }
        opened.RestartTimeout(silenceTimeout);
    }

    void HandleHandshake(PacketSocket opened, int version, string handshake)
    {
        if (WireJson.Parse(handshake) is not WireMap settings
            || settings.GetValueOrDefault("pingInterval") is not (long interval and > 0 and < MaxHeartbeat)
            || settings.GetValueOrDefault("pingTimeout") is not (long timeout and > 0 and < MaxHeartbeat))
        {
            throw new InvalidDataException("no handshake");
        }

        silenceTimeout = TimeSpan.FromMilliseconds(interval + timeout);
        if (settings.GetValueOrDefault("maxPayload") is long maxPayload and > 0 and < int.MaxValue)
            opened.MaxSentSize = (int)maxPayload;
        if (version == 4)
        {
            opened.Send(Packet.Connect());
        }
        else
        {
            pinger = time.CreateTimer(
                _ => SendHeartbeat(opened, "2"), null,
                TimeSpan.FromMilliseconds(interval), TimeSpan.FromMilliseconds(interval));
        }
    }

    /// <summary>
    /// Sent through the owner's thread. If this thread hangs, the server notices it,
    /// and the other players don't wait for a host that no longer responds.
    /// </summary>
    void SendHeartbeat(PacketSocket opened, string text) => Post(() => opened.SendText(text));

    void ReceivePacket(PacketSocket opened, Packet packet)
    {
        if (packet.NameSpace != "/")
            return;
        switch (packet.Type)
        {
            case PacketType.Connect when !wasGreeted:
                wasGreeted = true;
                ReportOpened();
                break;
            case PacketType.Disconnect or PacketType.ConnectError: opened.Close(ClosedByServer); break;
            default: Receive(packet); break;
        }
    }
}
