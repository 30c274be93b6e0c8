using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using Frolix.Server.Rooms;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>A player's own server, on which friends in the same home network are guests.</summary>
public sealed class HomeServerTests : IDisposable
{
    static readonly TimeSpan TestTimeout = TimeSpan.FromMinutes(2);

    readonly string dataFolder = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n"));

    public void Dispose()
    {
        if (Directory.Exists(dataFolder))
            Directory.Delete(dataFolder, recursive: true);
    }

    [Theory]
    [InlineData("192.168.1.10", "255.255.255.0", 253, "192.168.1.1", "192.168.1.254")]
    [InlineData("192.168.1.130", "255.255.255.252", 1, "192.168.1.129", "192.168.1.129")]
    [InlineData("192.168.1.10", "255.255.255.255", 0, null, null)]
    [InlineData("172.16.3.4", "255.255.0.0", 0, null, null)]
    public void A_small_home_network_lists_all_its_other_addresses(
        string own, string mask, int count, string? first, string? last)
    {
        var others = new HomeNetwork(IPAddress.Parse(own), IPAddress.Parse(mask)).OtherAddresses.Select(other => $"{other}").ToArray();
        Assert.Equal((count, first, last), (others.Length, others.FirstOrDefault(), others.LastOrDefault()));
        Assert.DoesNotContain(own, others);
    }

    [Fact]
    public async Task The_home_network_can_reach_the_server_while_it_has_a_room_even_at_a_new_address()
    {
        var time = new ManualTime();
        // FindNetworks reads this variable at each call, so assigning it later is like the
        // computer getting another address.
        var address = "127.0.0.2";
        HomeNetwork[] FindNetworks() => [new(IPAddress.Parse(address), IPAddress.Parse("255.0.0.0"))];
        await using var server = new RoomServer(time, dataFolder, isPlayerOwned: true) { FindHomeNetworks = FindNetworks };
        Assert.True(await server.StartAsync(0));
        var port = server.Port;
        await CheckAccess(isReachable: false);

        var host = await ConnectAsync($"127.0.0.1:{port}", time);
        var room = await EnterAsync(host, "host", "a");
        host.Emit("upload_status", room, new WireMap { ["host"] = "a", ["status"] = "playing" });
        host.Emit("upload_player", room, "a", new WireMap());
        // Emit gives nothing to await, so the answer to a later request on the same connection
        // shows that the server has got past the two events.
        await RequestAsync(host, "time");
        await CheckAccess(isReachable: true);

        address = "127.0.0.3";
        await CheckAccess(isReachable: true);
        address = "127.0.0.2";
        // The variable has changed back but the server hasn't looked yet, so the old address is
        // still closed from the move to 127.0.0.3. The next check makes the server look and listen
        // here again.
        Assert.False(IsListening("127.0.0.2"));
        await CheckAccess(isReachable: true);

        // Friends whose laptops slept during dinner can return to a computer that stayed on.
        host.Close();
        Assert.True(SpinWait.SpinUntil(() => !server.IsInUse, TestTimeout));
        time.Advance(TimeSpan.FromMinutes(20));
        await CheckAccess(isReachable: true);

        await server.StopAsync();
        Assert.True(await server.StartAsync(port));
        await CheckAccess(isReachable: true);
        // 20 minutes before the restart and 11 after it make 31, which is too long for a room
        // without players. A count that began anew with the restart would still keep the room
        // here.
        time.Advance(TimeSpan.FromMinutes(11));
        await CheckAccess(isReachable: false);

        // Brings the server up to date first, then tries TCP and STUN over UDP on the same port.
        // The reply must bear the id just sent; when none is expected, the TCP attempt alone
        // decides.
        async Task CheckAccess(bool isReachable)
        {
            server.UpdateHomeNetworkAccess();
            Assert.Equal(isReachable, IsListening(address));
            using var udpClient = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
            var id = Stun.NewId();
            await udpClient.SendAsync(Stun.Write(Stun.Request, id), new IPEndPoint(IPAddress.Parse(address), port));
            if (isReachable)
                Assert.Equal(id, Stun.Read((await udpClient.ReceiveAsync().WaitAsync(TestTimeout)).Buffer)!.Id);
        }

        bool IsListening(string ip)
        {
            using var client = new TcpClient();
            try
            {
                client.Connect(IPAddress.Parse(ip), port);
                return true;
            }
            catch (SocketException)
            {
                return false;
            }
        }
    }

    [Fact]
    public async Task Idle_connections_of_strangers_block_neither_the_host_nor_friends()
    {
        var time = new ManualTime();
        await using var server = new RoomServer(time, dataFolder, isPlayerOwned: true)
        {
            FindHomeNetworks = () => [new(IPAddress.Parse("127.0.0.2"), IPAddress.Parse("255.0.0.0"))],
        };
        Assert.True(await server.StartAsync(0));
        string localEndpoint = $"127.0.0.1:{server.Port}", homeEndpoint = $"127.0.0.2:{server.Port}";

        var host = await ConnectAsync(localEndpoint, time);
        var room = await EnterAsync(host, "host", "a");
        server.UpdateHomeNetworkAccess();
        var friend = await ConnectAsync(homeEndpoint, time);
        Assert.Equal("joined", await EnterAsync(friend, "join", room, "b"));

        using var call = new ClientWebSocket();
        await call.ConnectAsync(new($"ws://{homeEndpoint}/conferenceapp"), default).WaitAsync(TestTimeout);
        await call.SendAsync(Encoding.ASCII.GetBytes($"{room} b"), WebSocketMessageType.Text, true, default);
        // Waiting for this first message makes sure the call is set up before the crowd arrives.
        var notice = await call.ReceiveAsync(new byte[100], default).WaitAsync(TestTimeout);
        Assert.Equal(WebSocketMessageType.Binary, notice.MessageType);

        var strangers = Enumerable.Range(0, 1000).Select(_ => new TcpClient()).ToArray();
        foreach (var stranger in strangers)
        {
            await stranger.ConnectAsync(IPAddress.Parse("127.0.0.2"), server.Port).WaitAsync(TestTimeout);
            await stranger.GetStream().WriteAsync("GET /query/0 HTTP/1.1\r\nHost: 127.0.0.2\r\n\r\n"u8.ToArray());
        }

        // The crowd came through the home address. The computer's own address must still let a
        // window in, while one more connection from home is turned away.
        var secondWindow = await ConnectAsync(localEndpoint, time);
        Assert.NotEqual("failed", await EnterAsync(secondWindow, "host", "a"));
        var refused = new SocketConnection(homeEndpoint, action => action(), time);
        Assert.False(await refused.ConnectAsync().WaitAsync(TestTimeout));
        GC.KeepAlive(strangers); // otherwise the garbage collector would close their connections

        time.Advance(TimeSpan.FromSeconds(31));
        server.UpdateHomeNetworkAccess();
        // Connections close in real time even after the clock has moved, so new ones are tried
        // until one is accepted.
        Assert.True(SpinWait.SpinUntil(
            () => new SocketConnection(homeEndpoint, action => action(), time).ConnectAsync().Result,
            TestTimeout));
        server.UpdateHomeNetworkAccess();
        Assert.True(friend.IsConnected);
        Assert.Equal("joined", await EnterAsync(friend, "join", room, "b"));
        Assert.Equal(WebSocketState.Open, call.State);

        // After the last room has ended, the server closes idle connections immediately.
        var idle = await ConnectAsync(homeEndpoint, time);
        var disconnected = new TaskCompletionSource();
        idle.Disconnected += disconnected.SetResult;
        foreach (var player in (RoomConnection[])[host, friend, secondWindow])
            player.Close();
        // The server learns of the closed players a little later, so the update is repeated until
        // the idle connection drops. Task.Run keeps the blocking wait off the thread that runs the
        // test.
        Assert.True(await Task.Run(() => SpinWait.SpinUntil(() =>
        {
            server.UpdateHomeNetworkAccess();
            return disconnected.Task.IsCompleted;
        }, TestTimeout)));
    }

    /// <summary>The window that started the server may be closed long before the last one.</summary>
    [Fact]
    public async Task The_server_is_in_use_while_a_window_is_open_on_its_computer()
    {
        await using var server = new RoomServer(new ManualTime(), dataFolder, isPlayerOwned: true);
        Assert.True(await server.StartAsync(0));
        using (var window = new HttpClient())
        {
            // HttpClient keeps the connection in its pool after the answer, so the server sees an
            // open window until the client is disposed.
            await window.GetStringAsync($"http://127.0.0.1:{server.Port}/guests");
            Assert.True(server.IsInUse);
        }
        Assert.True(SpinWait.SpinUntil(() => !server.IsInUse, TestTimeout));
    }

    [Fact]
    public void Only_guests_in_a_room_can_open_another_one_and_they_can_return_within_two_minutes()
    {
        using var time = new ServerStage();
        var rooms = new RoomStore(time, new Random(1), isPlayerOwned: true);
        var host = new ManualPeer(rooms);
        var guest = new ManualPeer(rooms, "192.168.1.7");
        var stranger = new ManualPeer(rooms, "192.168.1.66");

        var code = host.Enter("host", "a");
        // The same request is refused before the join and granted after it, even on a second
        // connection, because the permission goes with the guest's address. The stranger at .66
        // stays refused throughout.
        Assert.Equal("failed", guest.Enter("host", "b"));
        Assert.Null(rooms.JoinCall(guest.Household, "meeting", _ => { }));
        Assert.Equal("joined", guest.Enter("join", code, "b"));
        var secondConnection = new ManualPeer(rooms, "192.168.1.7");
        Assert.NotEqual("failed", secondConnection.Enter("host", "b"));
        Assert.NotNull(rooms.JoinCall(guest.Household, "meeting", _ => { }));
        Assert.Equal("failed", stranger.Enter("host", "c"));
        rooms.Leave(secondConnection, goodbye: true);

        // A game doesn't end when a router restarts, even if the host's window is closed.
        rooms.Receive(guest, Packet.Event("upload_player", [code, "b", new WireMap()]));
        rooms.Leave(host, goodbye: true);
        rooms.Leave(guest, goodbye: false);
        // 110 seconds are within the two minutes a lost guest may take, and the 121 further down
        // are past them. Sweep follows each step so that the store acts on the new time.
        time.Advance(110);
        rooms.Sweep();
        Assert.True(rooms.HasPlayers);

        var returned = new ManualPeer(rooms, "192.168.1.7");
        Assert.Equal("joined", returned.Enter("join", code, "b"));
        time.Advance(60);
        rooms.Sweep();
        rooms.Leave(returned, goodbye: true);
        Assert.False(rooms.HasPlayers);

        returned = new(rooms, "192.168.1.7");
        Assert.Equal("joined", returned.Enter("join", code, "b"));
        rooms.Leave(returned, goodbye: false);
        time.Advance(121);
        rooms.Sweep();
        Assert.False(rooms.HasPlayers);
    }

    [Fact]
    public void A_stranger_with_several_addresses_leaves_memory_for_the_host()
    {
        var rooms = new RoomStore(TimeProvider.System, isPlayerOwned: true);
        // Four addresses each ask for 64 << 20, that is 67,108,864 bytes. Whether they get it
        // doesn't matter here, only that the computer's own household can still take 100,000
        // afterwards.
        for (var lastByte = 66; lastByte < 70; lastByte++)
            rooms.Households.Of(IPAddress.Parse($"192.168.1.{lastByte}")).TransitBudget.TryTake(64 << 20);
        var heldMemory = 0L;
        Assert.True(rooms.Households.Of(IPAddress.Loopback).TryTakeTransitMemory(ref heldMemory, 100_000));
    }

    static async Task<RoomConnection> ConnectAsync(string address, TimeProvider time)
    {
        var connection = new SocketConnection(address, action => action(), time);
        Assert.True(await connection.ConnectAsync().WaitAsync(TestTimeout));
        return connection;
    }

    static async Task<string> EnterAsync(RoomConnection connection, string name, params object?[] arguments) =>
        (string)((WireMap)await RequestAsync(connection, name, arguments))["msg"]!;

    static async Task<object> RequestAsync(RoomConnection connection, string name, params object?[] arguments)
    {
        // These connections run their callbacks at once, wherever they are raised. Without this
        // option the rest of the test could carry on inside the connection's own work.
        var response = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
        connection.Request(name, arguments, response.SetResult);
        return (await response.Task.WaitAsync(TestTimeout))![0]!;
    }
}
