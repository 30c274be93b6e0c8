using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using Frolix.Server.Guests;
using Frolix.Server.Web;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>What is sent at once and what has to wait, when a player's line doesn't take it.</summary>
public sealed class LineTests : IAsyncLifetime
{
    static readonly TimeSpan Limit = TimeSpan.FromMinutes(2);

    readonly string data = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n"));
    readonly RoomServer server;

    public LineTests() => server = new(TimeProvider.System, data);

    public async Task InitializeAsync() => Assert.True(await server.StartAsync(0));

    public async Task DisposeAsync()
    {
        await server.StopAsync();
        if (Directory.Exists(data))
            Directory.Delete(data, recursive: true);
    }

    [Fact]
    public async Task Who_reads_late_gets_everything_whole_and_in_order()
    {
        const int events = 400;
        using var late = await RawLine.OpenAsync(server.Port);
        using var friend = await RawLine.OpenAsync(server.Port);
        var room = await AskAsync(late, "host", "a");
        Assert.Equal("joined", await AskAsync(friend, "join", room, "b"));

        for (var i = 0; i < events; i++)
        {
            // Far more than the system holds, of all sizes; the large ones go out in parts.
            var record = new WireMap { ["n"] = i, ["x"] = new string('x', i * 7919 % 20_000) };
            friend.Send(RawLine.Binary, Packet.Event("upload_player_event", [room, record]).Frame(4).Span);
            if (i % 100 != 0)
                continue;
            late.Send(RawLine.Ping, [(byte)(i / 100)]);
            late.Send(RawLine.Text, "3"u8); // still there, however slow this machine is
            friend.Send(RawLine.Text, "3"u8);
        }

        await AskAsync(friend, "join", room, "b");
        late.Send(RawLine.Close, [3, 232]);

        int came = 0, pongs = 0;
        while (await late.ReceiveAsync().WaitAsync(Limit) is var (kind, bytes) && kind != RawLine.Close)
        {
            if (kind == RawLine.Pong)
            {
                Assert.Equal([(byte)pongs], bytes);
                pongs++;
            }
            else if (kind == RawLine.Binary)
            {
                var data = (object?[])Packet.Decode(bytes, 4).Data!;
                Assert.Equal((long)came, ((WireMap)data[1]!)["n"]);
                came++;
            }
        }
        Assert.Equal((events, events / 100), (came, pongs));
    }

    [Fact]
    public async Task Who_never_reads_is_dropped_and_the_memory_is_free_again()
    {
        var (accepted, silent) = await PairAsync();
        using var socket = Open(new NetworkStream(accepted, ownsSocket: true));
        using var end = silent;
        long held = 0, most = 0;
        var wire = new PacketSocket(socket, 4, 1000, TimeProvider.System)
        {
            EngineTextReceived = _ => { },
            PacketReceived = _ => { },
            Hold = bytes =>
            {
                most = Math.Max(most, Interlocked.Add(ref held, bytes));
                return true;
            },
        };

        var running = wire.RunAsync();
        var packet = Packet.Event("x", [new byte[10_000]]);
        for (var i = 0; i < 10_000 && wire.Send(packet); i++)
            Assert.False(running.IsCompleted);

        await running.WaitAsync(Limit);
        Assert.InRange(most, 30 << 20, 33 << 20);
        Assert.Equal(0, held);
        Assert.False(wire.Send(packet));
        Assert.Equal(0, held);
    }

    [Fact]
    public async Task What_cannot_be_encoded_ends_the_connection()
    {
        var (accepted, friend) = await PairAsync();
        using var line = Open(new NetworkStream(accepted, ownsSocket: true));
        using var end = friend;
        var wire = new PacketSocket(line, 4, 1000, TimeProvider.System) { EngineTextReceived = _ => { }, PacketReceived = _ => { } };
        var running = wire.RunAsync();
        wire.SendUnencoded(Packet.Event("x", [new()]));
        await running.WaitAsync(Limit);
    }

    [Fact]
    public async Task Who_has_said_nothing_yet_does_not_hold_up_the_end()
    {
        await using var other = new RoomServer(new ManualTime(), data);
        Assert.True(await other.StartAsync(0));
        using var silent = new TcpClient();
        await silent.ConnectAsync(IPAddress.Loopback, other.Port);
        await other.StopAsync().WaitAsync(Limit);
    }

    [Theory]
    [InlineData("socket.io/?EIO=5", HttpStatusCode.BadRequest)]
    [InlineData("elsewhere", HttpStatusCode.NotFound)]
    public async Task Who_asks_for_a_line_that_there_is_not_hears_so(string address, HttpStatusCode answer)
    {
        using var socket = new ClientWebSocket { Options = { CollectHttpResponseDetails = true } };
        await Assert.ThrowsAsync<WebSocketException>(() =>
            socket.ConnectAsync(new($"ws://127.0.0.1:{server.Port}/{address}"), default).WaitAsync(Limit));
        Assert.Equal(answer, socket.HttpStatusCode);
    }

    [Fact]
    public async Task Who_never_stops_talking_keeps_nobody_from_coming_in()
    {
        var talkers = Enumerable.Range(0, 20).Select(_ => new TcpClient()).ToArray();
        byte[] talk = [.. Encoding.ASCII.GetBytes(RawLine.Request), .. Pongs(100_000)];

        // On threads of their own: the pool's are the server's.
        foreach (var talker in talkers)
        {
            _ = Task.Factory.StartNew(() =>
            {
                talker.Connect(IPAddress.Loopback, server.Port);
                for (var from = 0; ; from = RawLine.Request.Length)
                    talker.GetStream().Write(talk.AsSpan(from));
            }, TaskCreationOptions.LongRunning);
        }

        // All were let in.
        Assert.True(SpinWait.SpinUntil(() => talkers.All(talker => talker.Connected && talker.Available > 0), Limit));
        using (await RawLine.OpenAsync(server.Port, isNeighbour: true).WaitAsync(Limit))
            foreach (var talker in talkers)
                talker.Dispose();
    }

    [Fact]
    public async Task Also_what_only_the_framework_sees_counts_as_work()
    {
        var household = new Households(new ManualTime()).Of(IPAddress.Parse("1.2.3.4"));
        var (accepted, friend) = await PairAsync();
        using var line = Open(new Inflow(accepted, household, TimeProvider.System));
        using var end = friend;
        var receiving = line.ReceiveAsync(Memory<byte>.Empty, default);
        var talking = friend.SendAsync(Pongs(4_000_000));
        Assert.True(SpinWait.SpinUntil(() => household.Received(0) > TimeSpan.Zero, Limit));
        Assert.False(receiving.IsCompleted || talking.IsCompleted);
    }

    [Theory]
    [InlineData("HEAD /query/1 HTTP/1.1\r\nHost: server\r\n\r\n", 5)]
    [InlineData("", 5)]
    [InlineData("", 2047)] // leaves the last byte of the first buffer
    public async Task A_line_may_be_opened_after_other_requests_and_in_pieces(string before, int cut)
    {
        using var line = await RawLine.OpenAsync(server.Port, before);
        var ask = Packet.Event("host", ["a", new string('x', 2040)], 1).Frame(4).ToArray();
        line.Send(RawLine.Binary, ask.AsSpan(0, cut), last: false);
        line.Send(RawLine.Ping, "?"u8);
        line.Send(0, ask.AsSpan(cut));
        Assert.Equal(5, (await AnswerAsync(line)).Length);
    }

    static async Task<(Socket Accepted, Socket Friend)> PairAsync()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        var friend = new Socket(SocketType.Stream, ProtocolType.Tcp);
        await friend.ConnectAsync(listener.LocalEndpoint);
        return (await listener.AcceptSocketAsync(), friend);
    }

    static WebSocket Open(Stream stream) => WebSocket.CreateFromStream(stream, isServer: true, null, Timeout.InfiniteTimeSpan);

    static byte[] Pongs(int count) => [.. Enumerable.Repeat<byte[]>([0x8A, 0x80, 0, 0, 0, 0], count).SelectMany(pong => pong)];

    static Task<string> AskAsync(RawLine line, string name, params object?[] arguments)
    {
        line.Send(RawLine.Binary, Packet.Event(name, arguments, 1).Frame(4).Span);
        return AnswerAsync(line);
    }

    static async Task<string> AnswerAsync(RawLine line)
    {
        while (true)
        {
            var (kind, bytes) = await line.ReceiveAsync().WaitAsync(Limit);
            if (kind == RawLine.Binary
                && Packet.Decode(bytes, 4) is { Type: PacketType.Acknowledgement, Data: object?[] and [WireMap answer] })
            {
                return (string)answer["msg"]!;
            }
        }
    }
}
