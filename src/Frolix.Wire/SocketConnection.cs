using System.Net.WebSockets;

namespace Frolix.Wire;

/// <summary>A connection over the network, to a server that speaks version 4 or 3 of the protocol.</summary>
/// <param name="endpoint">Host name or address, with a port where it is not 80.</param>
/// <param name="time">Drives the heartbeat.</param>
public sealed class SocketConnection(string endpoint, Action<Action> post, TimeProvider time) : RoomConnection(post)
{
    /// <summary>
    /// What a server may say at once, and what that may take in memory: it may be a stranger's.
    /// All that has happened in a long game is far less.
    /// </summary>
    const int MaxReceived = 4 << 20, MaxCost = 16 << 20;

    const long MaxHeartbeat = 3_600_000;

    /// <summary>Connections of this process that haven't ended.</summary>
    static int open;

    readonly CancellationTokenSource closing = new();
    volatile PacketSocket? wire;
    volatile bool greeted;
    TimeSpan patience = Timeout.InfiniteTimeSpan;
    ITimer? pinger;

    /// <summary>
    /// Before the process ends: a system may drop what is still under way then,
    /// and the others would wait for who has said goodbye.
    /// </summary>
    public static void AwaitEnds(TimeSpan limit) => SpinWait.SpinUntil(static () => Volatile.Read(ref open) == 0, limit);

    /// <summary>On a worker, because the first connection of a process takes long to set up.</summary>
    protected override void Open() => _ = Task.Run(RunAsync);

    protected override void Shut(bool goodbye)
    {
        if (goodbye && greeted)
            wire?.Send(Packet.Disconnect());
        closing.Cancel();
    }

    protected override bool Send(Packet packet) => greeted && wire is { } open && open.Send(packet);

    async Task RunAsync()
    {
        Interlocked.Increment(ref open);
        try
        {
            foreach (var version in (int[])[4, 3])
            {
                var found = await RunAsync(version).ConfigureAwait(false);
                if (!found || greeted || closing.IsCancellationRequested)
                    break;
            }
        }
        finally
        {
            Interlocked.Decrement(ref open);
            End();
        }
    }

    /// <summary>Runs the whole life of a connection in one version. False when nobody listens at the endpoint.</summary>
    async Task<bool> RunAsync(int version)
    {
        if (!Uri.TryCreate($"ws://{endpoint}/socket.io/?EIO={version}&transport=websocket", UriKind.Absolute, out var address))
            return false;

        using var socket = new ClientWebSocket();
        socket.Options.KeepAliveInterval = TimeSpan.Zero; // the engine has a heartbeat of its own
        socket.Options.Proxy = null; // else the system's proxy is asked even for this machine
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
            return e.InnerException is not HttpRequestException;
        }

        PacketSocket opened = null!;
        opened = new(socket, version, MaxReceived, time)
        {
            EngineTextReceived = text => ReceiveEngineText(opened, version, text),
            PacketReceived = packet => ReceivePacket(opened, packet),
            MaxCost = MaxCost,
        };
        wire = opened;
        using (closing.Token.Register(opened.Close))
            await opened.RunAsync().ConfigureAwait(false);
        pinger?.Dispose();
        return true;
    }

    void ReceiveEngineText(PacketSocket opened, int version, string text)
    {
        switch (text[0])
        {
            case '0': Begin(opened, version, text[1..]); break;
            case '1': opened.Close(); break;
            case '2' when version == 4: SignOfLife(opened, "3" + text[1..]); break;
        }
        opened.ExpectSignWithin(patience);
    }

    void Begin(PacketSocket opened, int version, string handshake)
    {
        if (WireJson.Parse(handshake) is not WireMap terms
            || terms.GetValueOrDefault("pingInterval") is not (long interval and > 0 and < MaxHeartbeat)
            || terms.GetValueOrDefault("pingTimeout") is not (long timeout and > 0 and < MaxHeartbeat))
        {
            throw new InvalidDataException("no handshake");
        }

        patience = TimeSpan.FromMilliseconds(interval + timeout);
        if (terms.GetValueOrDefault("maxPayload") is long most and > 0 and < int.MaxValue)
            opened.MaxSent = (int)most;
        if (version == 4)
        {
            opened.Send(Packet.Connect());
        }
        else
        {
            pinger = time.CreateTimer(
                _ => SignOfLife(opened, "2"), null,
                TimeSpan.FromMilliseconds(interval), TimeSpan.FromMilliseconds(interval));
        }
    }

    /// <summary>By way of the owner: when that hangs, the server must notice, or a whole room would wait for a host that is gone.</summary>
    void SignOfLife(PacketSocket opened, string text) => Post(() => opened.SendText(text));

    void ReceivePacket(PacketSocket opened, Packet packet)
    {
        if (packet.NameSpace != "/")
            return;
        switch (packet.Type)
        {
            case PacketType.Connect when !greeted:
                greeted = true;
                Opened();
                break;
            case PacketType.Disconnect or PacketType.ConnectError: opened.Close(); break;
            default: Receive(packet); break;
        }
    }
}
