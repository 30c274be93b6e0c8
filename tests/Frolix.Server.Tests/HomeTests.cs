using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using Frolix.Server.Rooms;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>A player's own machine, on which friends from the same home network are guests.</summary>
public sealed class HomeTests : IDisposable
{
    static readonly TimeSpan Limit = TimeSpan.FromMinutes(2);

    readonly string data = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n"));

    public void Dispose()
    {
        // Some tests only use a RoomStore or a HomeCard, so there may be no folder to delete.
        if (Directory.Exists(data))
            Directory.Delete(data, recursive: true);
    }

    /// <summary>
    /// Own address, network address and broadcast address are left out: 256 - 3 = 253 in the first
    /// case, and 4 - 3 = 1 in the second. The third has nobody else in it, and the last is too
    /// large to be asked one by one, so both give an empty list and null for first and last.
    /// </summary>
    [Theory]
    [InlineData("192.168.1.10", "255.255.255.0", 253, "192.168.1.1", "192.168.1.254")]
    [InlineData("192.168.1.130", "255.255.255.252", 1, "192.168.1.129", "192.168.1.129")]
    [InlineData("192.168.1.10", "255.255.255.255", 0, null, null)]
    [InlineData("172.16.3.4", "255.255.0.0", 0, null, null)]
    public void Everybody_in_a_house_can_be_asked_one_by_one(string own, string mask, int count, string? first, string? last)
    {
        var others = new HomeCard(IPAddress.Parse(own), IPAddress.Parse(mask)).Others.Select(other => $"{other}").ToArray();
        Assert.Equal((count, first, last), (others.Length, others.FirstOrDefault(), others.LastOrDefault()));
        Assert.DoesNotContain(own, others);
    }

    [Fact]
    public async Task It_is_found_as_long_as_it_has_a_room_of_this_evening_also_at_another_address()
    {
        var time = new ManualTime();
        var address = "127.0.0.2";
        HomeCard[] Cards() => [new(IPAddress.Parse(address), IPAddress.Parse("255.0.0.0"))];
        await using var server = new RoomServer(time, data, isPlayers: true) { Home = Cards };
        // Port 0 makes the system choose a free port. It is read once here, because the server
        // must come back on the same one after the restart below.
        Assert.True(await server.StartAsync(0));
        var port = server.Port;
        await Expect(found: false);

        var host = await ConnectAsync($"127.0.0.1:{port}", time);
        var room = await EnterAsync(host, "host", "a");
        host.Emit("upload_status", room, new WireMap { ["host"] = "a", ["status"] = "playing" });
        host.Emit("upload_player", room, "a", new WireMap());
        // The reply is awaited only for its order: it is asked for after the two events on the
        // same line, so the room is being played and has its player before the next look.
        await AskAsync(host, "time");
        await Expect(found: true);

        address = "127.0.0.3";
        await Expect(found: true);
        address = "127.0.0.2";
        Assert.False(Listens("127.0.0.2"));
        await Expect(found: true);

        // Friends whose lids are shut while they eat come back to a computer that was left on.
        host.Close();
        Assert.True(SpinWait.SpinUntil(() => !server.IsInUse, Limit));
        time.Advance(TimeSpan.FromMinutes(20));
        await Expect(found: true);

        await server.StopAsync();
        Assert.True(await server.StartAsync(port));
        await Expect(found: true);
        // Together with the 20 minutes before the restart this makes 31. The room was still there
        // right after the restart, so it is the age that ends it and not the restart.
        time.Advance(TimeSpan.FromMinutes(11));
        await Expect(found: false);

        // OpenToHome has to come first, or the look would show the state before the last change.
        // The STUN id ties the answer to this very question; where nothing should be found, no
        // answer is awaited.
        async Task Expect(bool found)
        {
            server.OpenToHome();
            Assert.Equal(found, Listens(address));
            using var asking = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
            var id = Stun.NewId();
            await asking.SendAsync(Stun.Write(Stun.Request, id), new IPEndPoint(IPAddress.Parse(address), port));
            if (found)
                Assert.Equal(id, Stun.Read((await asking.ReceiveAsync().WaitAsync(Limit)).Buffer)!.Id);
        }

        bool Listens(string at)
        {
            using var client = new TcpClient();
            try
            {
                client.Connect(IPAddress.Parse(at), port);
                return true;
            }
            catch (SocketException)
            {
                return false;
            }
        }
    }

    [Fact]
    public async Task Lines_that_serve_nobody_in_a_room_keep_out_neither_the_host_nor_friends()
    {
        var time = new ManualTime();
        await using var server = new RoomServer(time, data, isPlayers: true)
        {
            Home = () => [new(IPAddress.Parse("127.0.0.2"), IPAddress.Parse("255.0.0.0"))],
        };
        Assert.True(await server.StartAsync(0));
        string here = $"127.0.0.1:{server.Port}", home = $"127.0.0.2:{server.Port}";

        var host = await ConnectAsync(here, time);
        var room = await EnterAsync(host, "host", "a");
        // The home address is closed as long as there is no room, so this belongs between hosting
        // and the friend's connection.
        server.OpenToHome();
        var friend = await ConnectAsync(home, time);
        Assert.Equal("joined", await EnterAsync(friend, "join", room, "b"));

        using var call = new ClientWebSocket();
        await call.ConnectAsync(new($"ws://{home}/conferenceapp"), default).WaitAsync(Limit);
        await call.SendAsync(Encoding.ASCII.GetBytes($"{room} b"), WebSocketMessageType.Text, true, default);
        var listening = await call.ReceiveAsync(new byte[100], default).WaitAsync(Limit);
        Assert.Equal(WebSocketMessageType.Binary, listening.MessageType);

        var strangers = Enumerable.Range(0, 1000).Select(_ => new TcpClient()).ToArray();
        foreach (var stranger in strangers)
        {
            // Each of the thousand sends one whole request and then holds its line without
            // entering a room, which is what sets it apart from the friend and the call.
            await stranger.ConnectAsync(IPAddress.Parse("127.0.0.2"), server.Port).WaitAsync(Limit);
            await stranger.GetStream().WriteAsync("GET /query/0 HTTP/1.1\r\nHost: 127.0.0.2\r\n\r\n"u8.ToArray());
        }

        var next = await ConnectAsync(here, time);
        Assert.NotEqual("failed", await EnterAsync(next, "host", "a"));
        var other = new SocketConnection(home, action => action(), time);
        Assert.False(await other.ConnectAsync().WaitAsync(Limit));
        GC.KeepAlive(strangers); // it closes forgotten lines

        time.Advance(TimeSpan.FromSeconds(31));
        server.OpenToHome();
        // The predicate can't be asynchronous, so it blocks on Result. Each round tries a new
        // connection, since a refused one tells nothing about the moment after.
        Assert.True(SpinWait.SpinUntil(() => new SocketConnection(home, action => action(), time).ConnectAsync().Result, Limit));
        server.OpenToHome();
        // Clearing out the idle lines, now done twice, must spare those that serve a room: the
        // friend's line still gets answers and the call is still open.
        Assert.True(friend.IsConnected);
        Assert.Equal("joined", await EnterAsync(friend, "join", room, "b"));
        Assert.Equal(WebSocketState.Open, call.State);

        // Nobody is in a room any more.
        var last = await ConnectAsync(home, time);
        var ended = new TaskCompletionSource();
        // Attached before the players leave, so that the end of the line can't be missed.
        last.Disconnected += ended.SetResult;
        foreach (var player in (RoomConnection[])[host, friend, next])
            player.Close();
        Assert.True(await Task.Run(() => SpinWait.SpinUntil(() =>
        {
            server.OpenToHome();
            return ended.Task.IsCompleted;
        }, Limit)));
    }

    /// <summary>The one that has started it may be closed long before the last.</summary>
    [Fact]
    public async Task It_stays_as_long_as_its_machine_has_a_window()
    {
        await using var server = new RoomServer(new ManualTime(), data, isPlayers: true);
        Assert.True(await server.StartAsync(0));
        using (var window = new HttpClient())
        {
            // The answered request leaves a pooled connection behind, and this alone keeps the
            // server in use. Disposing the client closes it, which the server notices a moment
            // later.
            await window.GetStringAsync($"http://127.0.0.1:{server.Port}/guests");
            Assert.True(server.IsInUse);
        }
        Assert.True(SpinWait.SpinUntil(() => !server.IsInUse, Limit));
    }

    [Fact]
    public void Only_who_is_in_a_room_opens_another_one_and_a_guest_may_be_gone_for_two_minutes()
    {
        using var table = new Table();
        var rooms = new RoomStore(table, new Random(1), isPlayers: true);
        var host = new ManualPeer(rooms);
        var guest = new ManualPeer(rooms, "192.168.1.7");
        var stranger = new ManualPeer(rooms, "192.168.1.66");

        var code = host.Enter("host", "a");
        // Hosting and calling are both closed to a guest who is in no room yet. Joining opens
        // both, for another line from the same address too, but not for the stranger's address.
        Assert.Equal("failed", guest.Enter("host", "b"));
        Assert.Null(rooms.Call(guest.Household, "meeting", _ => { }));
        Assert.Equal("joined", guest.Enter("join", code, "b"));
        var another = new ManualPeer(rooms, "192.168.1.7");
        Assert.NotEqual("failed", another.Enter("host", "b"));
        Assert.NotNull(rooms.Call(guest.Household, "meeting", _ => { }));
        Assert.Equal("failed", stranger.Enter("host", "c"));
        rooms.Leave(another, goodbye: true);

        // A router that starts anew ends no game, though the host's window is closed.
        rooms.Receive(guest, Packet.Event("upload_player", [code, "b", new WireMap()]));
        rooms.Leave(host, goodbye: true);
        rooms.Leave(guest, goodbye: false);
        // 110 seconds after the lost line the guest still holds the game, although the host has
        // said goodbye. The 121 seconds at the end are more than the two minutes allowed.
        table.Pass(110);
        rooms.Sweep();
        Assert.True(rooms.HasPlayers);

        var back = new ManualPeer(rooms, "192.168.1.7");
        Assert.Equal("joined", back.Enter("join", code, "b"));
        table.Pass(60);
        rooms.Sweep();
        rooms.Leave(back, goodbye: true);
        // A goodbye counts at once, without a sweep. The room itself remains, as the next join
        // succeeds.
        Assert.False(rooms.HasPlayers);

        back = new(rooms, "192.168.1.7");
        Assert.Equal("joined", back.Enter("join", code, "b"));
        rooms.Leave(back, goodbye: false);
        table.Pass(121);
        rooms.Sweep();
        Assert.False(rooms.HasPlayers);
    }

    [Fact]
    public void A_stranger_with_several_addresses_leaves_friends_enough_for_a_drawing()
    {
        var rooms = new RoomStore(TimeProvider.System, isPlayers: true);
        // Four addresses try to take 64 << 20 = 67,108,864 each, 256 MiB in all. A limit shared
        // without regard to the household could leave nothing for the 100,000 asked for below.
        for (var last = 66; last < 70; last++)
            rooms.Households.Of(IPAddress.Parse($"192.168.1.{last}")).UnderWay.TryTake(64 << 20);
        var held = 0L;
        Assert.True(rooms.Households.Of(IPAddress.Loopback).TryTake(ref held, 100_000));
    }

    static async Task<RoomConnection> ConnectAsync(string address, TimeProvider time)
    {
        var connection = new SocketConnection(address, action => action(), time);
        Assert.True(await connection.ConnectAsync().WaitAsync(Limit));
        return connection;
    }

    /// <summary>
    /// The msg field is the room's code after hosting, "joined" after joining, and "failed" when
    /// refused.
    /// </summary>
    static async Task<string> EnterAsync(RoomConnection connection, string name, params object?[] arguments) =>
        (string)((WireMap)await AskAsync(connection, name, arguments))["msg"]!;

    static async Task<object> AskAsync(RoomConnection connection, string name, params object?[] arguments)
    {
        var answer = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
        connection.Request(name, arguments, answer.SetResult);
        return (await answer.Task.WaitAsync(Limit))![0]!;
    }
}
