using System.Net.WebSockets;
using System.Security.Cryptography;
using Frolix.Server.Guests;
using Frolix.Server.Rooms;
using Frolix.Wire;

namespace Frolix.Server.Web;

/// <summary>A player's connection over a WebSocket, from the handshake to the end.</summary>
sealed class SocketPeer : IRoomPeer
{
    const int MaxReceivedSize = 1_000_000;
    const long MaxPacketMemory = 8 << 20;
    static readonly TimeSpan PingInterval = TimeSpan.FromSeconds(5);
    static readonly TimeSpan PingTimeout = TimeSpan.FromSeconds(10);

    /// <summary>Short, because another connection waits to join as the same player.</summary>
    static readonly TimeSpan AnswerTimeout = TimeSpan.FromSeconds(1.5);

    readonly RoomStore rooms;
    readonly TimeProvider time;
    readonly int version;
    readonly PacketSocket packetSocket;

    /// <summary>Limits how much a player can send. All of it is passed on to friends, whose connections may be slow.</summary>
    readonly RateLimit receivedLimit;
    readonly string id = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(10));

    /// <summary>Completed by the next sign of life, or by the end of the connection. Null if nothing waits for it.</summary>
    TaskCompletionSource<bool>? nextSign;
    bool hasGreeted;
    bool hasSaidGoodbye;
    int lastPacketMemory, lastPacketDeliveries;
    long heldMemory;

    public SocketPeer(WebSocket socket, int version, Household household, RoomStore rooms, TimeProvider time)
    {
        this.rooms = rooms;
        this.time = time;
        this.version = version;
        Household = household;
        receivedLimit = new(time, 512 << 10, TimeSpan.FromSeconds(2));
        packetSocket = new(socket, version, MaxReceivedSize, time)
        {
            EngineTextReceived = ReceiveEngineText,
            PacketReceived = ReceivePacket,
            MaxPacketMemory = MaxPacketMemory,
            KeepsMapsEncoded = true,
            TryTakeMemory = bytes => household.TryTakeTransitMemory(ref heldMemory, bytes),
            CountReceived = CountReceived,
        };
    }

    public Household Household { get; }

    public void Send(Packet packet) => packetSocket.SendWithLazyEncoding(packet);

    public void CheckConnection(Action<bool> onChecked)
    {
        var sign = new TaskCompletionSource<bool>(TaskCreationOptions.RunContinuationsAsynchronously);
        sign = Interlocked.CompareExchange(ref nextSign, sign, null) ?? sign;
        if (version == 4)
            packetSocket.SendText("2");
        _ = WaitAsync();

        async Task WaitAsync()
        {
            var limit = version == 4 ? AnswerTimeout : PingInterval + AnswerTimeout;
            await Task.WhenAny(sign.Task, Task.Delay(limit, time)).ConfigureAwait(false);
            onChecked(sign.Task.IsCompleted && sign.Task.Result);
        }
    }

    public void Close() => packetSocket.Close();

    public async Task RunAsync(CancellationToken stopping)
    {
        packetSocket.SendText("0" + WireJson.Write(new WireMap
        {
            ["sid"] = id,
            ["upgrades"] = Array.Empty<object?>(),
            ["pingInterval"] = PingInterval.TotalMilliseconds,
            ["pingTimeout"] = PingTimeout.TotalMilliseconds,
            ["maxPayload"] = MaxReceivedSize,
        }));
        if (version == 3)
            Greet(); // version 3 connects without a request

        packetSocket.RestartTimeout(PingInterval + PingTimeout);
        await using var pinger = version == 4
            ? time.CreateTimer(_ => packetSocket.SendText("2"), null, PingInterval, PingInterval)
            : null;
        await using var stop = stopping.Register(Close);
        var begin = time.GetTimestamp();
        try
        {
            await packetSocket.RunAsync().ConfigureAwait(false);
        }
        finally
        {
            var age = time.GetElapsedTime(begin).TotalSeconds;
            rooms.Leave(this, hasSaidGoodbye, $" after {age:0} s: {packetSocket.EndReason}");
            Interlocked.Exchange(ref nextSign, null)?.TrySetResult(false);
        }
    }

    /// <summary>
    /// Counts the received bytes, and the work for the previous packet. Returns how long to wait before the next read.
    /// </summary>
    TimeSpan CountReceived(int received)
    {
        var workPause = Household.CountPacket(lastPacketMemory, lastPacketDeliveries);
        var trafficPause = receivedLimit.Take(received);
        lastPacketMemory = lastPacketDeliveries = 0;
        return workPause > trafficPause ? workPause : trafficPause;
    }

    void Greet()
    {
        hasGreeted = true;
        packetSocket.Send(Packet.Connect(version == 4 ? new() { ["sid"] = id } : null));
    }

    /// <summary>In version 4 the server pings, in version 3 the client does.</summary>
    void ReceiveEngineText(string text)
    {
        if (text[0] != (version == 4 ? '3' : '2'))
            throw new InvalidDataException("not for the server");
        if (version == 3)
            packetSocket.SendText("3" + text[1..]);
        Interlocked.Exchange(ref nextSign, null)?.TrySetResult(true);
        packetSocket.RestartTimeout(PingInterval + PingTimeout);
    }

    void ReceivePacket(Packet packet)
    {
        if (packet.NameSpace != "/")
            return;
        switch (packet.Type)
        {
            case PacketType.Connect when !hasGreeted:
                Greet();
                break;
            case PacketType.Disconnect:
                hasSaidGoodbye = true;
                packetSocket.Close();
                break;
            case PacketType.Event when hasGreeted:
                lastPacketDeliveries = rooms.Receive(this, packet);
                lastPacketMemory = packet.MemorySize;
                break;
            case PacketType.Event:
                throw new InvalidDataException("an event before the connect packet");
        }
    }
}
