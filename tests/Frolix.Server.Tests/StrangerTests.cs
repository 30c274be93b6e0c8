using System.Net;
using Frolix.Server.Web;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>The limits that protect the server and friends from strangers.</summary>
public sealed class StrangerTests : IDisposable
{
    readonly ServerStage server = new();

    /// <summary>A short form of the benchmark "stranger".</summary>
    [Fact]
    public async Task A_stranger_at_one_address_neither_fills_the_memory_nor_keeps_friends_from_playing()
    {
        using var server = await ServerProcess.StartAsync();
        using var stop = new CancellationTokenSource();
        var stranger = new Stranger(server.Endpoint, .03);
        var attacks = Stranger.AttackNames.Select(attack => Task.Run(() => stranger.RunAttack(attack, stop.Token))).ToArray();
        await Friends.MeasureSlowestMeeting(server.Endpoint, TimeSpan.FromSeconds(1));
        await stop.CancelAsync();
        await Task.WhenAll(attacks);
        Assert.InRange(server.PeakMemory, 20, 600);
    }

    /// <summary>Behind a reverse proxy, all players have the same address.</summary>
    [Fact]
    public void A_greedy_connection_leaves_a_little_memory_for_others_from_the_same_address()
    {
        var household = server.Rooms.Households.Of(IPAddress.Parse("10.0.0.1"));
        long greedy = 0, friend = 0;
        Assert.True(household.TryTakeTransitMemory(ref greedy, 64 << 20));
        Assert.False(household.TryTakeTransitMemory(ref greedy, 1));
        Assert.True(household.TryTakeTransitMemory(ref friend, 5000));
        Assert.False(household.TryTakeTransitMemory(ref friend, 5000));
        Assert.True(household.TryTakeTransitMemory(ref friend, -5000) && household.TryTakeTransitMemory(ref greedy, -(64 << 20)));
        Assert.Equal((0, 0, true), (greedy, friend, household.TransitBudget.IsUnused));
    }

    [Fact]
    public void A_long_game_continues_although_strangers_have_taken_all_memory()
    {
        var host = server.CreateRoom("day 1", "b")[0];
        server.Emit(host, "upload_event", $$"""{"x":"{{new string('x', 500_000)}}"}""");
        server.Rooms.Households.RoomBudget.Take(server.Rooms.Households.RoomBudget.Available + 1);
        server.Emit(host, "upload_status", """{"host":"a","status":"day 2"}""");
        Assert.Contains("day 2", server.RequestJson(host, "download_status"));
    }

    [Fact]
    public void An_address_with_too_many_rooms_loses_its_own_deserted_rooms_and_no_others()
    {
        var friends = HostRoom("10.0.0.1", "a").Room;
        var first = HostRoom("10.0.0.2", "b").Room;
        for (var i = 0; i < 5000; i++)
            HostRoom("10.0.0.2", "b");
        Assert.True(server.Rooms.Exists(friends));
        Assert.False(server.Rooms.Exists(first));

        // Rooms with players in them are never dropped.
        var attempts = Enumerable.Range(0, 60).Select(_ => HostRoom("10.0.0.3", "c", staysConnected: true)).ToArray();
        Assert.Equal(50, attempts.Count(room => room.Room != "failed"));
        Assert.NotEqual("failed", HostRoom("10.0.0.4", "d").Room);
    }

    /// <summary>Apps that know two servers choose the right one by the length of a code.</summary>
    [Theory]
    [InlineData(false, 5)]
    [InlineData(true, 6)]
    public void A_second_server_has_longer_room_codes(bool isSecond, int digits)
    {
        server.Network.StartServer(new(server, isSecondServer: isSecond));
        Assert.Equal(digits, server.CreateRoom("waiting")[0].Room.Length);
    }

    [Fact]
    public void Room_codes_cannot_be_guessed()
    {
        var (code, host) = HostRoom("10.0.0.1", "a", staysConnected: true);
        for (var i = 0; i < 20; i++)
            Assert.Equal("failed", EnterFrom("10.0.0.2", "join", $"{i}x", "b"));
        Assert.Equal("failed", EnterFrom("10.0.0.2", "join", code, "b"));
        Assert.Equal("failed", EnterFrom("10.0.0.2", "host_specific", "other", "b"));
        Assert.False(server.Rooms.CheckCode(server.Rooms.Households.Of(IPAddress.Parse("10.0.0.2")), code));
        Assert.Equal("joined", EnterFrom("10.0.0.3", "join", code, "b"));

        // A player with a seat in the room can return, even if others at the same address have tried wrong codes.
        server.Rooms.Leave(host, goodbye: false);
        Assert.Equal("joined", EnterFrom("10.0.0.2", "join", code, "a"));
        server.Advance(61);
        Assert.Equal("joined", EnterFrom("10.0.0.2", "join", code, "c"));
    }

    [Fact]
    public void The_same_wrong_code_from_several_friends_at_one_address_counts_once()
    {
        for (var friend = 0; friend < 18; friend++)
            Assert.Equal("failed", EnterFrom("10.0.0.2", "join", "family", $"{friend}"));
        Assert.Equal("family", EnterFrom("10.0.0.2", "host_specific", "family", "0"));
        for (var friend = 1; friend < 18; friend++)
            Assert.Equal("joined", EnterFrom("10.0.0.2", "join", "Family", $"{friend}"));
    }

    [Theory]
    [InlineData("mine", "mine", "joined")]
    [InlineData("mine", "yours", "full")]
    [InlineData("mine", null, "full")]
    [InlineData(null, null, "joined")]
    [InlineData(null, "any", "joined")]
    public void A_seat_that_was_taken_with_a_secret_requires_the_same_secret(
        string? firstSecret, string? secondSecret, string outcome)
    {
        var code = HostRoom("10.0.0.1", "a", staysConnected: true).Room;
        var player = new ManualPeer(server.Rooms);
        Assert.Equal("joined", player.Enter("join", code, "b", firstSecret));
        server.Rooms.Receive(player, Packet.Event("upload_player", [code, "b", new WireMap()]));
        server.Rooms.Leave(player, goodbye: false);
        Assert.Equal(outcome, EnterFrom("10.0.0.2", "join", code, "b", secondSecret));
    }

    [Fact]
    public void A_player_who_leaves_the_room_is_removed_from_its_call()
    {
        var players = server.CreateRoom("waiting", "b");
        List<byte[]> frames = [];
        Assert.Null(server.Network.JoinCall($"{players[0].Room} c", _ => { }));
        Assert.NotNull(server.Network.JoinCall($"{players[0].Room} a", frames.Add));
        Assert.NotNull(server.Network.JoinCall($"{players[0].Room} b", _ => { }));
        players[1].Connection.Close();
        server.Advance(1);
        Assert.Equal([0, 0, 3, 0, 2], frames[^1]);
    }

    [Fact]
    public async Task A_picture_is_refused_if_the_folder_cannot_be_written()
    {
        // A file has the name that the folder needs.
        var file = Path.GetTempFileName();
        using var picture = new MemoryStream([.. "RIFF\0\0\0\0WEBP"u8, 1]);
        Assert.False(await new PictureStore(Path.Combine(file, "pictures"), 10).SaveAsync("a", "", picture));
        File.Delete(file);
    }

    [Fact]
    public async Task Only_its_owner_can_replace_a_picture_and_an_address_can_upload_only_a_limited_number()
    {
        var http = new HttpClient(server.Network.Http) { BaseAddress = new("http://room") };
        bool[] results =
        [
            await Upload("a", "mine", 1),
            await Upload("a", "yours", 2),
            await Upload("a", "", 2),
            await Upload("a", "mine", 3),
            await Upload("b", "", 4),
        ];
        Assert.Equal((bool[])[true, false, false, true, true], results);
        Assert.Equal(3, (await http.GetByteArrayAsync("~melkorin/profile_pics/a.webp"))[^1]);

        var storedCount = 0;
        for (var i = 0; i < 2100; i++)
            storedCount += await Upload($"{i}", "", 5) ? 1 : 0;
        Assert.InRange(storedCount, 100, 1000);

        async Task<bool> Upload(string uid, string secret, byte content)
        {
            var response = await http.PostAsync("~melkorin/upload.php", new MultipartFormDataContent
            {
                { new StringContent("update_profile"), "command" },
                { new StringContent(uid), "uid" },
                { new StringContent(secret), "secret" },
                { new ByteArrayContent([.. "RIFF\0\0\0\0WEBP"u8, content]), "file2", "myImage.webp" },
            });
            return response.IsSuccessStatusCode;
        }
    }

    /// <summary>Connects from this address, hosts a room and takes a seat.</summary>
    (string Room, ManualPeer Connection) HostRoom(string address, string uid, bool staysConnected = false)
    {
        var peer = new ManualPeer(server.Rooms, address);
        var room = peer.Enter("host", uid);
        server.Rooms.Receive(peer, Packet.Event("upload_player", [room, uid, new WireMap()]));
        if (!staysConnected)
            server.Rooms.Leave(peer, goodbye: false);
        return (room, peer);
    }

    string EnterFrom(string address, string name, params object?[] arguments) =>
        new ManualPeer(server.Rooms, address).Enter(name, arguments);

    public void Dispose() => server.Dispose();
}
