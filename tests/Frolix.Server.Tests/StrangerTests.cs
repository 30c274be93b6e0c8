using System.Net;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>What somebody can't take who isn't a friend.</summary>
public sealed class StrangerTests : IDisposable
{
    readonly Table table = new();

    /// <summary>A moment of what the benchmark "stranger" does for a minute.</summary>
    [Fact]
    public async Task Whatever_one_address_sends_memory_suffices_and_friends_meet()
    {
        using var server = await ServerProcess.StartAsync();
        using var stop = new CancellationTokenSource();
        var stranger = new Stranger(server.Endpoint, .03);
        var annoying = Stranger.All.Select(way => Task.Run(() => stranger.Annoy(way, stop.Token))).ToArray();
        await Friends.Meet(server.Endpoint, TimeSpan.FromSeconds(1));
        await stop.CancelAsync();
        await Task.WhenAll(annoying);
        Assert.InRange(server.Memory, 20, 600);
    }

    /// <summary>Behind a gateway everybody comes from one address.</summary>
    [Fact]
    public void A_little_memory_is_left_for_everybody_behind_the_same_address()
    {
        var household = table.Rooms.Households.Of(IPAddress.Parse("10.0.0.1"));
        long greedy = 0, friend = 0;
        Assert.True(household.TryTake(ref greedy, 64 << 20));
        Assert.False(household.TryTake(ref greedy, 1));
        Assert.True(household.TryTake(ref friend, 5000));
        Assert.False(household.TryTake(ref friend, 5000));
        Assert.True(household.TryTake(ref friend, -5000) && household.TryTake(ref greedy, -(64 << 20)));
        Assert.Equal((0, 0, true), (greedy, friend, household.UnderWay.IsFree));
    }

    [Fact]
    public void A_long_game_goes_on_though_strangers_have_taken_all_memory_and_more()
    {
        var host = table.Seat("day 1", "b")[0];
        table.Say(host, "upload_event", $$"""{"x":"{{new string('x', 500_000)}}"}""");
        table.Rooms.Households.Rooms.Take(table.Rooms.Households.Rooms.Left + 1);
        table.Say(host, "upload_status", """{"host":"a","status":"day 2"}""");
        Assert.Contains("day 2", table.Query(host, "download_status"));
    }

    [Fact]
    public void Rooms_that_one_address_deserts_make_room_for_its_next_and_for_nobody_else_s()
    {
        var friends = Host("10.0.0.1", "a").Room;
        var first = Host("10.0.0.2", "b").Room;
        for (var i = 0; i < 5000; i++)
            Host("10.0.0.2", "b");
        Assert.True(table.Rooms.Exists(friends));
        Assert.False(table.Rooms.Exists(first));

        // As long as people are in them, they stay.
        var full = Enumerable.Range(0, 60).Select(_ => Host("10.0.0.3", "c", stays: true)).ToArray();
        Assert.Equal(50, full.Count(room => room.Room != "failed"));
        Assert.NotEqual("failed", Host("10.0.0.4", "d").Room);
    }

    /// <summary>By the length apps know which of two servers has the room.</summary>
    [Theory]
    [InlineData(false, 5)]
    [InlineData(true, 6)]
    public void A_second_server_has_longer_codes(bool isSecond, int digits)
    {
        table.Network.Start(new(table, isSecond: isSecond));
        Assert.Equal(digits, table.Seat("waiting")[0].Room.Length);
    }

    [Fact]
    public void Codes_can_t_be_guessed()
    {
        var (code, host) = Host("10.0.0.1", "a", stays: true);
        for (var i = 0; i < 20; i++)
            Assert.Equal("failed", Ask("10.0.0.2", "join", $"{i}x", "b"));
        Assert.Equal("failed", Ask("10.0.0.2", "join", code, "b"));
        Assert.Equal("failed", Ask("10.0.0.2", "host_specific", "other", "b"));
        Assert.False(table.Rooms.MayAsk(table.Rooms.Households.Of(IPAddress.Parse("10.0.0.2")), code));
        Assert.Equal("joined", Ask("10.0.0.3", "join", code, "b"));

        // Whoever has a seat there comes back whatever others at the same address tried.
        table.Rooms.Leave(host, goodbye: false);
        Assert.Equal("joined", Ask("10.0.0.2", "join", code, "a"));
        table.Pass(61);
        Assert.Equal("joined", Ask("10.0.0.2", "join", code, "c"));
    }

    [Fact]
    public void Friends_behind_one_address_who_all_look_for_the_same_room_guess_once()
    {
        for (var friend = 0; friend < 18; friend++)
            Assert.Equal("failed", Ask("10.0.0.2", "join", "family", $"{friend}"));
        Assert.Equal("family", Ask("10.0.0.2", "host_specific", "family", "0"));
        for (var friend = 1; friend < 18; friend++)
            Assert.Equal("joined", Ask("10.0.0.2", "join", "Family", $"{friend}"));
    }

    [Theory]
    [InlineData("mine", "mine", "joined")]
    [InlineData("mine", "yours", "full")]
    [InlineData("mine", null, "full")]
    [InlineData(null, null, "joined")]
    [InlineData(null, "any", "joined")]
    public void A_seat_belongs_to_whoever_gave_a_secret_with_it(string? first, string? then, string outcome)
    {
        var code = Host("10.0.0.1", "a", stays: true).Room;
        var player = new ManualPeer(table.Rooms);
        Assert.Equal("joined", player.Enter("join", code, "b", first));
        table.Rooms.Receive(player, Packet.Event("upload_player", [code, "b", new WireMap()]));
        table.Rooms.Leave(player, goodbye: false);
        Assert.Equal(outcome, Ask("10.0.0.2", "join", code, "b", then));
    }

    [Fact]
    public void Who_has_left_the_room_is_out_of_its_call()
    {
        var players = table.Seat("waiting", "b");
        List<byte[]> heard = [];
        Assert.Null(table.Network.Call($"{players[0].Room} c", _ => { }));
        Assert.NotNull(table.Network.Call($"{players[0].Room} a", heard.Add));
        Assert.NotNull(table.Network.Call($"{players[0].Room} b", _ => { }));
        players[1].Connection.Close();
        table.Pass(1);
        Assert.Equal([0, 0, 3, 0, 2], heard[^1]);
    }

    [Fact]
    public async Task A_picture_is_replaced_only_by_its_owner_and_one_address_pushes_out_no_others()
    {
        var http = new HttpClient(table.Network.Http) { BaseAddress = new("http://room") };
        bool[] answers =
        [
            await Upload("a", "mine", 1),
            await Upload("a", "yours", 2),
            await Upload("a", "", 2),
            await Upload("a", "mine", 3),
            await Upload("b", "", 4),
        ];
        Assert.Equal((bool[])[true, false, false, true, true], answers);
        Assert.Equal(3, (await http.GetByteArrayAsync("~melkorin/profile_pics/a.webp"))[^1]);

        var taken = 0;
        for (var i = 0; i < 2100; i++)
            taken += await Upload($"{i}", "", 5) ? 1 : 0;
        Assert.InRange(taken, 100, 1000);

        async Task<bool> Upload(string uid, string secret, byte content)
        {
            var answer = await http.PostAsync("~melkorin/upload.php", new MultipartFormDataContent
            {
                { new StringContent("update_profile"), "command" },
                { new StringContent(uid), "uid" },
                { new StringContent(secret), "secret" },
                { new ByteArrayContent([.. "RIFF\0\0\0\0WEBP"u8, content]), "file2", "myImage.webp" },
            });
            return answer.IsSuccessStatusCode;
        }
    }

    /// <summary>A new line from that address, which opens a room and takes a seat.</summary>
    (string Room, ManualPeer Line) Host(string address, string uid, bool stays = false)
    {
        var peer = new ManualPeer(table.Rooms, address);
        var room = peer.Enter("host", uid);
        table.Rooms.Receive(peer, Packet.Event("upload_player", [room, uid, new WireMap()]));
        if (!stays)
            table.Rooms.Leave(peer, goodbye: false);
        return (room, peer);
    }

    string Ask(string address, string name, params object?[] arguments) =>
        new ManualPeer(table.Rooms, address).Enter(name, arguments);

    public void Dispose() => table.Dispose();
}
