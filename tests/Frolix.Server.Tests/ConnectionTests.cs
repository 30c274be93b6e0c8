using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using Frolix.Server.Guests;
using Frolix.Server.Web;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>WebSocket connections whose clients are slow or silent, or never stop sending.</summary>
public sealed class ConnectionTests : IAsyncLifetime
{
    static readonly TimeSpan TestTimeout = TimeSpan.FromMinutes(2);

    readonly string dataFolder = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n"));
    readonly RoomServer server;

    public ConnectionTests() => server = new(TimeProvider.System, dataFolder);

    public async Task InitializeAsync() => Assert.True(await server.StartAsync(0));

    public async Task DisposeAsync()
    {
        await server.StopAsync();
        if (Directory.Exists(dataFolder))
            Directory.Delete(dataFolder, recursive: true);
    }

    [Fact]
    public async Task A_slow_reader_receives_all_packets_complete_and_in_order()
    {
        const int eventCount = 48, eventsPerPing = 12;
        using var slowReader = await RawWebSocket.OpenAsync(server.Port);
        using var friend = await RawWebSocket.OpenAsync(server.Port);
        var room = await RequestAsync(slowReader, "host", "a");
        Assert.Equal("joined", await RequestAsync(friend, "join", room, "b"));

        for (var i = 0; i < eventCount; i++)
        {
            // Together, these records are larger than the buffers of the system, but small enough that the server doesn't
            // slow the sender down. Otherwise it could time out on a busy computer. Large records are sent in parts.
            var record = new WireMap { ["n"] = i, ["x"] = new string('x', i * 7919 % 20_000) };
            friend.Send(RawWebSocket.Binary, Packet.Event("upload_player_event", [room, record]).ToFrame(4).Span);
            if (i % eventsPerPing != 0)
                continue;
            slowReader.Send(RawWebSocket.Ping, [(byte)(i / eventsPerPing)]);
            slowReader.Send(RawWebSocket.Text, "3"u8); // a pong, so that the server doesn't time out on a slow computer
            friend.Send(RawWebSocket.Text, "3"u8);
        }

        await RequestAsync(friend, "join", room, "b");
        slowReader.Send(RawWebSocket.Close, [3, 232]);

        int receivedCount = 0, pongCount = 0;
        while (await slowReader.ReceiveAsync().WaitAsync(TestTimeout) is var (kind, bytes) && kind != RawWebSocket.Close)
        {
            if (kind == RawWebSocket.Pong)
            {
                Assert.Equal([(byte)pongCount], bytes);
                pongCount++;
            }
            else if (kind == RawWebSocket.Binary)
            {
                var data = (object?[])Packet.Decode(bytes, 4).Data!;
                Assert.Equal((long)receivedCount, ((WireMap)data[1]!)["n"]);
                receivedCount++;
            }
        }
        Assert.Equal((eventCount, eventCount / eventsPerPing), (receivedCount, pongCount));
    }

    [Fact]
    public async Task A_player_who_never_reads_is_disconnected_and_the_memory_is_released()
    {
        var (accepted, silent) = await ConnectSocketsAsync();
        using var socket = CreateWebSocket(new NetworkStream(accepted, ownsSocket: true));
        using var end = silent;
        long heldMemory = 0, peakMemory = 0;
        var packetSocket = new PacketSocket(socket, 4, 1000, TimeProvider.System)
        {
            EngineTextReceived = _ => { },
            PacketReceived = _ => { },
            TryTakeMemory = bytes =>
            {
                peakMemory = Math.Max(peakMemory, Interlocked.Add(ref heldMemory, bytes));
                return true;
            },
        };

        var running = packetSocket.RunAsync();
        var packet = Packet.Event("x", [new byte[10_000]]);
        for (var i = 0; i < 10_000 && packetSocket.Send(packet); i++)
            Assert.False(running.IsCompleted);

        await running.WaitAsync(TestTimeout);
        Assert.InRange(peakMemory, 30 << 20, 33 << 20);
        Assert.Equal(0, heldMemory);
        Assert.False(packetSocket.Send(packet));
        Assert.Equal(0, heldMemory);
    }

    [Fact]
    public async Task A_packet_that_cannot_be_encoded_ends_the_connection_with_an_exception()
    {
        var (accepted, friend) = await ConnectSocketsAsync();
        using var socket = CreateWebSocket(new NetworkStream(accepted, ownsSocket: true));
        using var end = friend;
        var packetSocket = new PacketSocket(socket, 4, 1000, TimeProvider.System)
        {
            EngineTextReceived = _ => { }, PacketReceived = _ => { },
        };
        var running = packetSocket.RunAsync();
        packetSocket.SendWithLazyEncoding(Packet.Event("x", [new()]));
        await Assert.ThrowsAsync<ArgumentException>(() => running.WaitAsync(TestTimeout));
    }

    [Fact]
    public async Task The_server_reports_why_it_has_lost_a_player()
    {
        ConcurrentQueue<string> reports = [];
        await using var other = new RoomServer(TimeProvider.System, dataFolder) { Reported = reports.Enqueue };
        Assert.True(await other.StartAsync(0));
        (Action<RawWebSocket> End, string Reason)[] cases =
        [
            (player => player.Send(RawWebSocket.Close, [3, 232]), "the other side closed the connection"),
            (player => player.Send(RawWebSocket.Text, "x"u8), "the received data was invalid"),
            (player => player.Dispose(), ConnectionErrors.Cut),
        ];
        foreach (var (end, reason) in cases)
        {
            using var player = await RawWebSocket.OpenAsync(other.Port);
            await RequestAsync(player, "host", "a");
            end(player);
            var report = "";
            Assert.True(SpinWait.SpinUntil(() => reports.TryDequeue(out report), TestTimeout));
            Assert.Contains(reason, report);
        }
    }

    [Fact]
    public async Task Errors_of_the_server_are_reported_but_not_lost_connections()
    {
        ConcurrentQueue<Exception> exceptions = new([new IOException(), new WebSocketException(), new InvalidOperationException()]);
        ConcurrentQueue<Exception> reported = [];
        var listener = new ConnectionListener(
            new Households(TimeProvider.System), TimeProvider.System, 10, isPlayerOwned: false,
            (_, _, _) => exceptions.TryDequeue(out var next) ? Task.FromException<bool>(next) : Task.FromResult(true), default)
        {
            Failed = reported.Enqueue,
        };
        await listener.BindAsync(new IPEndPoint(IPAddress.Loopback, 0));

        for (var left = exceptions.Count; left > 0; left--)
        {
            using var player = new TcpClient();
            await player.ConnectAsync((IPEndPoint)listener.EndPoint);
            await player.GetStream().WriteAsync(Encoding.ASCII.GetBytes(RawWebSocket.UpgradeRequest));
            Assert.True(SpinWait.SpinUntil(() => exceptions.Count < left, TestTimeout));
        }
        await listener.UnbindAsync();
        await listener.AllClosed.WaitAsync(TestTimeout);
        Assert.IsType<InvalidOperationException>(Assert.Single(reported));
    }

    [Theory]
    [InlineData("10.0.0.1", "10.0.0.1")]
    [InlineData("1.2.3.4, 10.0.0.1:4000", "10.0.0.1")]
    [InlineData("2001:db8::1", "2001:db8::1")]
    [InlineData("[2001:db8::1]:4000", "2001:db8::1")]
    [InlineData("unknown", null)]
    public async Task The_address_of_a_caller_behind_a_proxy_is_read_from_the_header(string header, string? address)
    {
        var (accepted, proxy) = await ConnectSocketsAsync();
        using var _ = accepted;
        using var end = proxy;
        var request = RawWebSocket.UpgradeRequest.Replace("Host: server", $"Host: server\r\nX-Forwarded-For: {header}");
        await proxy.SendAsync(Encoding.ASCII.GetBytes(request));
        var handshake = await Handshake.ReadAsync(accepted, TimeProvider.System, default);
        Assert.Equal(address, handshake!.ForwardedFor?.ToString());
    }

    [Fact]
    public async Task A_silent_connection_does_not_keep_the_server_from_stopping()
    {
        await using var other = new RoomServer(new ManualTime(), dataFolder);
        Assert.True(await other.StartAsync(0));
        using var silent = new TcpClient();
        await silent.ConnectAsync(IPAddress.Loopback, other.Port);
        await other.StopAsync().WaitAsync(TestTimeout);
    }

    [Theory]
    [InlineData("socket.io/?EIO=5", HttpStatusCode.BadRequest)]
    [InlineData("elsewhere", HttpStatusCode.NotFound)]
    public async Task A_WebSocket_at_an_unknown_address_is_refused(string address, HttpStatusCode status)
    {
        using var socket = new ClientWebSocket { Options = { CollectHttpResponseDetails = true } };
        await Assert.ThrowsAsync<WebSocketException>(() =>
            socket.ConnectAsync(new($"ws://127.0.0.1:{server.Port}/{address}"), default).WaitAsync(TestTimeout));
        Assert.Equal(status, socket.HttpStatusCode);
    }

    [Fact]
    public async Task Clients_that_never_stop_sending_do_not_block_new_connections()
    {
        var clients = Enumerable.Range(0, 20).Select(_ => new TcpClient()).ToArray();
        byte[] data = [.. Encoding.ASCII.GetBytes(RawWebSocket.UpgradeRequest), .. CreatePongs(100_000)];

        // Each client needs a separate thread, because the server uses the thread pool of the same process.
        foreach (var client in clients)
        {
            _ = Task.Factory.StartNew(() =>
            {
                client.Connect(IPAddress.Loopback, server.Port);
                for (var from = 0; ; from = RawWebSocket.UpgradeRequest.Length)
                    client.GetStream().Write(data.AsSpan(from));
            }, TaskCreationOptions.LongRunning);
        }

        // Each client has received a response.
        Assert.True(SpinWait.SpinUntil(() => clients.All(client => client.Connected && client.Available > 0), TestTimeout));
        using (await RawWebSocket.OpenAsync(server.Port, usesSecondAddress: true).WaitAsync(TestTimeout))
            foreach (var client in clients)
                client.Dispose();
    }

    [Fact]
    public async Task Pongs_count_as_received_data_although_only_the_framework_reads_them()
    {
        var household = new Households(new ManualTime()).Of(IPAddress.Parse("1.2.3.4"));
        var (accepted, friend) = await ConnectSocketsAsync();
        using var socket = CreateWebSocket(new ThrottledStream(accepted, household, TimeProvider.System));
        using var end = friend;
        var receiving = socket.ReceiveAsync(Memory<byte>.Empty, default);
        var sending = friend.SendAsync(CreatePongs(4_000_000));
        Assert.True(SpinWait.SpinUntil(() => household.CountReceived(0) > TimeSpan.Zero, TestTimeout));
        Assert.False(receiving.IsCompleted || sending.IsCompleted);
    }

    [Theory]
    [InlineData("HEAD /query/1 HTTP/1.1\r\nHost: server\r\n\r\n", 5)]
    [InlineData("", 5)]
    [InlineData("", 2047)] // leaves the last byte of the first buffer
    public async Task A_WebSocket_can_follow_another_request_and_receive_a_packet_in_parts(string firstRequest, int firstPartSize)
    {
        using var socket = await RawWebSocket.OpenAsync(server.Port, firstRequest);
        var request = Packet.Event("host", ["a", new string('x', 2040)], 1).ToFrame(4).ToArray();
        socket.Send(RawWebSocket.Binary, request.AsSpan(0, firstPartSize), isLastPart: false);
        socket.Send(RawWebSocket.Ping, "?"u8);
        socket.Send(0, request.AsSpan(firstPartSize));
        Assert.Equal(5, (await ReceiveResponseAsync(socket)).Length);
    }

    static async Task<(Socket Accepted, Socket Friend)> ConnectSocketsAsync()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        var friend = new Socket(SocketType.Stream, ProtocolType.Tcp);
        await friend.ConnectAsync(listener.LocalEndpoint);
        return (await listener.AcceptSocketAsync(), friend);
    }

    static WebSocket CreateWebSocket(Stream stream) =>
        WebSocket.CreateFromStream(stream, isServer: true, null, Timeout.InfiniteTimeSpan);

    static byte[] CreatePongs(int count) =>
        [.. Enumerable.Repeat<byte[]>([0x8A, 0x80, 0, 0, 0, 0], count).SelectMany(pong => pong)];

    static Task<string> RequestAsync(RawWebSocket socket, string name, params object?[] arguments)
    {
        socket.Send(RawWebSocket.Binary, Packet.Event(name, arguments, 1).ToFrame(4).Span);
        return ReceiveResponseAsync(socket);
    }

    static async Task<string> ReceiveResponseAsync(RawWebSocket socket)
    {
        while (true)
        {
            var (kind, bytes) = await socket.ReceiveAsync().WaitAsync(TestTimeout);
            if (kind == RawWebSocket.Binary
                && Packet.Decode(bytes, 4) is { Type: PacketType.Acknowledgement, Data: object?[] and [WireMap response] })
            {
                return (string)response["msg"]!;
            }
        }
    }
}
