using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Runtime;
using System.Text;
using Frolix.Server.Tests;
using Frolix.Wire;
using MessagePack;

namespace Frolix.Benchmarks;

/// <summary>
/// Thousands of simulated players. They use little processor time, so that the server gets the rest.
/// They connect from several addresses, because the server limits the rooms of each address.
/// </summary>
sealed class Crowd : IDisposable
{
    const int RoomsPerAddress = 500;

    /// <summary>Bytes. More than this process allocates while the players act.</summary>
    const long ReservedMemory = 240 << 20;

    /// <summary>How many times per second some players act.</summary>
    const int TicksPerSecond = 100;

    static readonly TimeSpan Timeout = TimeSpan.FromSeconds(60);

    readonly List<PlayerConnection> connections = [];
    double[] deliveryTimes = [];
    int arrivedCount;

    public static async Task<Crowd> SeatAsync(int port, int rooms, int players)
    {
        var crowd = new Crowd();
        foreach (var someRooms in Enumerable.Range(0, rooms).Chunk(50))
        {
            var seated = await Task.WhenAll(someRooms.Select(room =>
                crowd.SeatAsync(port, new IPAddress([127, 0, 0, (byte)(1 + room / RoomsPerAddress)]), players)));
            crowd.connections.AddRange(seated.SelectMany(connection => connection));
        }
        return crowd;
    }

    /// <summary>
    /// Lets all players act in turn.
    /// Returns the time within which 99 % of the actions reached a player, in milliseconds.
    /// </summary>
    public async Task<double> PlayAsync(int players, int seconds, int deliveriesPerSecond)
    {
        var actionCount = deliveriesPerSecond / players * seconds;
        var nextAction = 0;
        deliveryTimes = new double[actionCount * players];
        arrivedCount = 0;

        // A garbage collection in this process would look like a delay of the server.
        var isGcPaused = GC.TryStartNoGCRegion(ReservedMemory);
        try
        {
            var startedAt = Stopwatch.GetTimestamp();
            using var timer = new PeriodicTimer(TimeSpan.FromSeconds(1.0 / TicksPerSecond));
            for (var tick = 1; tick <= seconds * TicksPerSecond && await timer.WaitForNextTickAsync(); tick++)
                for (; nextAction < (long)actionCount * tick / (seconds * TicksPerSecond); nextAction++)
                    connections[nextAction * 7919 % connections.Count].SendAction();

            while (Volatile.Read(ref arrivedCount) < deliveryTimes.Length)
            {
                if (Stopwatch.GetElapsedTime(startedAt) > Timeout)
                    throw new InvalidOperationException($"{arrivedCount} of {deliveryTimes.Length} actions arrived");
                await Task.Delay(10);
            }
        }
        finally
        {
            if (isGcPaused && GCSettings.LatencyMode == GCLatencyMode.NoGCRegion)
                GC.EndNoGCRegion();
        }
        Array.Sort(deliveryTimes);
        return deliveryTimes[(int)(.99 * deliveryTimes.Length)];
    }

    public void Dispose()
    {
        foreach (var connection in connections)
            connection.Dispose();
    }

    void HandleArrival(long sentAt)
    {
        var time = Stopwatch.GetElapsedTime(sentAt).TotalMilliseconds;
        deliveryTimes[Interlocked.Increment(ref arrivedCount) - 1] = time;
    }

    async Task<PlayerConnection[]> SeatAsync(int port, IPAddress address, int players)
    {
        var seated = await Task.WhenAll(Enumerable.Range(0, players)
            .Select(i => PlayerConnection.ConnectAsync(port, address, $"player-{i}", HandleArrival)));
        var room = await seated[0].EnterAsync("host", seated[0].Uid);
        seated[0].Send(Packet.Event("upload_status", [room, new WireMap { ["host"] = seated[0].Uid, ["status"] = "playing" }]));
        foreach (var connection in seated)
        {
            if (connection != seated[0] && await connection.EnterAsync("join", room, connection.Uid) is not "joined")
                throw new InvalidOperationException("no seat");
            connection.Room = room;
        }
        return seated;
    }

    sealed class PlayerConnection(Socket socket, string uid, Action<long> onArrived) : IDisposable
    {
        readonly TaskCompletionSource<string> entered = new(TaskCreationOptions.RunContinuationsAsynchronously);

        public string Uid => uid;

        public string Room { get; set; } = "";

        public static async Task<PlayerConnection> ConnectAsync(int port, IPAddress address, string uid, Action<long> onArrived)
        {
            var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
            socket.Bind(new IPEndPoint(address, 0));
            await socket.ConnectAsync(IPAddress.Loopback, port);
            await socket.SendAsync(Encoding.ASCII.GetBytes(RawWebSocket.UpgradeRequest));

            var connection = new PlayerConnection(socket, uid, onArrived);
            _ = connection.ListenAsync();
            connection.Send(Packet.Connect());
            return connection;
        }

        public Task<string> EnterAsync(string eventName, params object?[] arguments)
        {
            Send(Packet.Event(eventName, arguments, 1));
            return entered.Task.WaitAsync(Timeout);
        }

        public void SendAction()
        {
            var action = new WireMap { ["uid"] = Uid, ["id"] = "day_vote", ["sent"] = Stopwatch.GetTimestamp() };
            Send(Packet.Event("upload_player_action", [Room, Uid, action]));
        }

        public void Send(Packet packet) => Send(0x82, packet.ToFrame(4).Span);

        public void Dispose() => socket.Dispose();

        /// <summary>Sends a WebSocket frame. Its mask is zero, which leaves the content unchanged.</summary>
        void Send(byte kind, ReadOnlySpan<byte> frame)
        {
            byte[] length = frame.Length < 126
                ? [(byte)(0x80 | frame.Length)]
                : [0xFE, (byte)(frame.Length >> 8), (byte)frame.Length];
            socket.Send([kind, .. length, 0, 0, 0, 0, .. frame]);
        }

        async Task ListenAsync()
        {
            var buffer = new byte[4096];
            var filled = 0;
            try
            {
                while (await socket.ReceiveAsync(buffer.AsMemory(filled)) is > 0 and var count)
                {
                    filled += count;
                    var readBytes = 0;
                    while (ReadFrame(buffer.AsMemory(readBytes, filled - readBytes)) is > 0 and var length)
                        readBytes += length;
                    buffer.AsSpan(readBytes, filled - readBytes).CopyTo(buffer);
                    filled -= readBytes;
                }
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException)
            {
            }
        }

        /// <summary>
        /// Handles the handshake or the frame at the beginning of the received bytes.
        /// Returns its length, or 0 if it is incomplete.
        /// </summary>
        int ReadFrame(ReadOnlyMemory<byte> bytes)
        {
            var received = bytes.Span;
            if (received is [(byte)'H', ..])
                return received.IndexOf("\r\n\r\n"u8) is >= 0 and var end ? end + 4 : 0;
            if (received.Length < 4)
                return received is [0x81, 1, (byte)'2'] ? AnswerPing() : 0;

            var (headerLength, length) = received[1] < 126 ? (2, received[1]) : (4, received[2] << 8 | received[3]);
            if (received.Length < headerLength + length)
                return 0;

            if (received[0] == 0x81)
                return received[headerLength] == '2' ? AnswerPing() : headerLength + length;
            if (received[..(headerLength + length)].IndexOf("sent"u8) is > 0 and var sent)
            {
                onArrived(new MessagePackReader(bytes[(sent + 4)..]).ReadInt64());
            }
            else if (Packet.Decode(bytes.Slice(headerLength, length), 4)
                is { Type: PacketType.Acknowledgement, Data: object?[] and [WireMap response] })
            {
                entered.TrySetResult((string)response["msg"]!);
            }
            return headerLength + length;
        }

        int AnswerPing()
        {
            Send(0x81, "3"u8);
            return 3;
        }
    }
}
