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
/// Thousands of players who take as little of the machine as they can, so that the server has it.
/// They come from several addresses, because one may have only so many rooms.
/// </summary>
sealed class Crowd : IDisposable
{
    const int RoomsOfAddress = 500;

    /// <summary>More than it takes while it plays.</summary>
    const long Memory = 240 << 20;

    /// <summary>Moments of a second at which somebody acts.</summary>
    const int Ticks = 100;

    static readonly TimeSpan Limit = TimeSpan.FromSeconds(60);

    readonly List<Line> lines = [];
    double[] times = [];
    int arrived;

    public static async Task<Crowd> SeatAsync(int port, int rooms, int players)
    {
        var crowd = new Crowd();
        foreach (var some in Enumerable.Range(0, rooms).Chunk(50))
        {
            var seated = await Task.WhenAll(some.Select(room =>
                crowd.SeatAsync(port, new IPAddress([127, 0, 0, (byte)(1 + room / RoomsOfAddress)]), players)));
            crowd.lines.AddRange(seated.SelectMany(line => line));
        }
        return crowd;
    }

    /// <summary>
    /// All act in turn, spread over the time.
    /// How long it took until everybody in the room had an action, in ms: 99 of 100 were faster.
    /// </summary>
    public async Task<double> PlayAsync(int players, int seconds, int deliveriesPerSecond)
    {
        var acts = deliveriesPerSecond / players * seconds;
        var next = 0;
        times = new double[acts * players];
        arrived = 0;

        // A pause of this process would count as the server's.
        var quiet = GC.TryStartNoGCRegion(Memory);
        try
        {
            var start = Stopwatch.GetTimestamp();
            using var timer = new PeriodicTimer(TimeSpan.FromSeconds(1.0 / Ticks));
            for (var tick = 1; tick <= seconds * Ticks && await timer.WaitForNextTickAsync(); tick++)
                for (; next < (long)acts * tick / (seconds * Ticks); next++)
                    lines[next * 7919 % lines.Count].Act();

            while (Volatile.Read(ref arrived) < times.Length)
            {
                if (Stopwatch.GetElapsedTime(start) > Limit)
                    throw new InvalidOperationException($"{arrived} of {times.Length} actions arrived");
                await Task.Delay(10);
            }
        }
        finally
        {
            if (quiet && GCSettings.LatencyMode == GCLatencyMode.NoGCRegion)
                GC.EndNoGCRegion();
        }
        Array.Sort(times);
        return times[(int)(.99 * times.Length)];
    }

    public void Dispose()
    {
        foreach (var line in lines)
            line.Dispose();
    }

    void Arrived(long sent)
    {
        var time = Stopwatch.GetElapsedTime(sent).TotalMilliseconds;
        times[Interlocked.Increment(ref arrived) - 1] = time;
    }

    async Task<Line[]> SeatAsync(int port, IPAddress address, int players)
    {
        var seated = await Task.WhenAll(Enumerable.Range(0, players)
            .Select(i => Line.ConnectAsync(port, address, $"player-{i}", Arrived)));
        var room = await seated[0].EnterAsync("host", seated[0].Uid);
        seated[0].Send(Packet.Event("upload_status", [room, new WireMap { ["host"] = seated[0].Uid, ["status"] = "playing" }]));
        foreach (var line in seated)
        {
            if (line != seated[0] && await line.EnterAsync("join", room, line.Uid) is not "joined")
                throw new InvalidOperationException("no seat");
            line.Room = room;
        }
        return seated;
    }

    sealed class Line(Socket socket, string uid, Action<long> arrived) : IDisposable
    {
        readonly TaskCompletionSource<string> entered = new(TaskCreationOptions.RunContinuationsAsynchronously);

        public string Uid => uid;

        public string Room { get; set; } = "";

        public static async Task<Line> ConnectAsync(int port, IPAddress address, string uid, Action<long> arrived)
        {
            var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
            socket.Bind(new IPEndPoint(address, 0));
            await socket.ConnectAsync(IPAddress.Loopback, port);
            await socket.SendAsync(Encoding.ASCII.GetBytes(RawLine.Request));

            var line = new Line(socket, uid, arrived);
            _ = line.ListenAsync();
            line.Send(Packet.Connect());
            return line;
        }

        public Task<string> EnterAsync(string way, params object?[] arguments)
        {
            Send(Packet.Event(way, arguments, 1));
            return entered.Task.WaitAsync(Limit);
        }

        public void Act()
        {
            var action = new WireMap { ["uid"] = Uid, ["id"] = "day_vote", ["sent"] = Stopwatch.GetTimestamp() };
            Send(Packet.Event("upload_player_action", [Room, Uid, action]));
        }

        public void Send(Packet packet) => Send(0x82, packet.Frame(4).Span);

        public void Dispose() => socket.Dispose();

        /// <summary>The mask is zero, which leaves everything as it is.</summary>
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
                    var taken = 0;
                    while (Take(buffer.AsMemory(taken, filled - taken)) is > 0 and var length)
                        taken += length;
                    buffer.AsSpan(taken, filled - taken).CopyTo(buffer);
                    filled -= taken;
                }
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException)
            {
            }
        }

        /// <summary>
        /// The length of the frame, or of the handshake before all frames, at the start of what came;
        /// 0 when some of it is missing.
        /// </summary>
        int Take(ReadOnlyMemory<byte> bytes)
        {
            var came = bytes.Span;
            if (came is [(byte)'H', ..])
                return came.IndexOf("\r\n\r\n"u8) is >= 0 and var end ? end + 4 : 0;
            if (came.Length < 4)
                return came is [0x81, 1, (byte)'2'] ? Pong() : 0;

            var (head, length) = came[1] < 126 ? (2, came[1]) : (4, came[2] << 8 | came[3]);
            if (came.Length < head + length)
                return 0;

            if (came[0] == 0x81)
                return came[head] == '2' ? Pong() : head + length;
            if (came[..(head + length)].IndexOf("sent"u8) is > 0 and var sent)
            {
                arrived(new MessagePackReader(bytes[(sent + 4)..]).ReadInt64());
            }
            else if (Packet.Decode(bytes.Slice(head, length), 4)
                is { Type: PacketType.Acknowledgement, Data: object?[] and [WireMap answer] })
            {
                entered.TrySetResult((string)answer["msg"]!);
            }
            return head + length;
        }

        int Pong()
        {
            Send(0x81, "3"u8);
            return 3;
        }
    }
}
