using System.Text;
using Frolix.Server.Rooms;

namespace Frolix.Server.Tests;

/// <summary>Rooms go on after their server was killed.</summary>
public sealed class JournalTests : IDisposable
{
    static readonly string[] Downloads =
    [
        "download_settings", "download_players", "download_player_infos",
        "download_player_actions", "download_events", "shared_binaries_list",
    ];

    readonly Table table = new();

    public JournalTests() => table.Rooms.Keep(Journals);

    string Journals => Path.Combine(table.Data, "rooms");

    [Fact]
    public void A_game_goes_on_where_it_was_with_the_same_host()
    {
        var players = table.Seat("playing", "b", "c");
        table.Say(players[0], "upload_event", """{"id":"start_game"}""");
        table.Say(players[0], "upload_event", """{"id":"clear"}""");
        for (var i = 0; i < 20; i++)
            table.Say(players[0], "upload_event", $$"""{"id":"day_{{i}}"}""");

        table.Say(players[0], "upload_player_info", "a", """{"pid":1,"deck":["x",1.5,null]}""");
        table.Say(players[1], "upload_player_action", "b", """{"id":"day_vote"}""");
        table.Say(players[1], "upload_player_bucket", "1_1_1_board", Bucket(1));
        table.Pass(1);
        table.Say(players[1], "upload_player_bucket", "1_1_1_board", Bucket(2));
        table.Say(players[1], "upload_player_action", "b", """{"id":"night"}""");
        table.Say(players[0], "remove_disconnected");

        table.Pass(.5);
        var before = Downloads.Select(download => table.Query(players[0], download)).ToArray();
        var left = table.GetUtcNow().ToUnixTimeMilliseconds();
        var drawing = table.Rooms.Board(players[0].Room, "1_1_1_board")!.Single().ToArray();

        for (var kill = 0; kill < 2; kill++)
        {
            Kill(4);
            // The host comes last, and still is the host. Till then the room's clock stands still.
            var c = table.Join(players[0].Room, "c");
            table.Join(players[0].Room, "b");
            table.Pass(3);
            Assert.Equal(
                $$"""{"host":"a","status":"playing","suspended":true,"suspend_start":{{left}}}""",
                table.Query(c, "download_status"));
            var host = table.Join(players[0].Room, "a");
            Assert.Equal(before, Downloads.Select(download => table.Query(host, download)));
            Assert.Equal(drawing, table.Rooms.Board(host.Room, "1_1_1_board")!.Single().ToArray());
        }

        // Without the host, somebody else takes over soon.
        Kill(4);
        var other = table.Join(players[0].Room, "b");
        table.Pass(11);
        Assert.Contains("\"host\":\"b\"", table.Query(other, "download_status"));
    }

    [Theory]
    [InlineData(-3600)]
    [InlineData(40 * 24 * 3600)]
    public void Games_bear_a_clock_that_was_set_while_there_was_no_server(double seconds)
    {
        var room = table.Seat("playing", "b")[0].Room;
        table.Pass(1);
        var left = table.GetUtcNow().ToUnixTimeMilliseconds();
        Kill(seconds);
        var host = table.Join(room, "a");
        Assert.Contains($"\"suspend_start\":{left}", table.Query(host, "download_status"));
        Assert.Equal($"{left}", table.Query(host, "time"));
    }

    /// <summary>Else whoever is back first after dinner waits for nobody, and the game ends.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_has_closed_the_app_has_gone_home_only_if_somebody_played_on(bool playedOn)
    {
        var players = table.Seat("playing", "b", "c");
        foreach (var player in players[..2])
        {
            table.Say(player, "upload_player", player.Uid, """{"left":true}""");
            player.Connection.Close();
        }
        if (!playedOn)
            MemoryNetwork.Break(players[2].Connection);

        table.Pass(1);
        Kill(4);
        var back = table.Join(players[0].Room, "c");
        Assert.Equal(playedOn, table.Query(back, "download_players").Contains("left"));
    }

    [Fact]
    public void A_damaged_journal_costs_no_other_room()
    {
        var rooms = Enumerable.Range(0, 6).Select(i => table.Seat("playing", "b")[0].Room).ToArray();
        table.Pass(1);
        table.Say(table.Join(rooms[0], "c"), "upload_player_event", """{"msg":"hi"}""");

        Action<string>[] damages =
        [
            path => File.WriteAllText(path, ""),
            path => File.WriteAllBytes(path, new byte[100_000]),
            path => File.WriteAllBytes(path, [255, 255, 255, 127, .. new byte[100]]),
            path => File.WriteAllBytes(path, File.ReadAllBytes(path)[..25]),
            path => File.AppendAllText(path, "the beginning of the next part"),
        ];

        Kill(0);
        for (var i = 0; i < damages.Length; i++)
            damages[i](Path.Combine(Journals, $"r{rooms[i]}.room"));
        File.WriteAllText(Path.Combine(Journals, "r..room"), "x");
        Kill(0);
        Assert.Equal([false, false, false, false, true, true], rooms.Select(table.Rooms.Exists));

        // What follows a damaged end is found the next time.
        var host = table.Join(rooms[4], "a");
        table.Say(host, "upload_event", """{"id":"later"}""");
        table.Pass(1);
        Kill(0);
        Assert.Contains("later", table.Query(table.Join(rooms[4], "a"), "download_events"));
    }

    [Fact]
    public void A_journal_is_cut_when_it_grows_and_goes_with_its_room()
    {
        var host = table.Seat("playing")[0];
        var path = Path.Combine(Journals, $"r{host.Room}.room");
        for (var i = 0; i < 50; i++)
        {
            table.Say(host, "upload_player_info", "a", $$"""{"x":"{{new string('x', 200_000)}}"}""");
            table.Pass(.5);
        }
        Assert.InRange(new FileInfo(path).Length, 200_000, 2_000_000);

        host.Connection.Close();
        table.Pass(31 * 60);
        table.Pass(1);
        Assert.Empty(Directory.GetFiles(Journals, "*.room"));
    }

    /// <summary>Somebody has run it by hand on the host's computer, and closed its terminal.</summary>
    [Fact]
    public void A_game_goes_on_with_the_apps_own_server_after_one_that_was_run_by_hand()
    {
        var room = table.Seat("playing", "b")[0].Room;
        table.Pass(1);
        var own = new RoomStore(table, isPlayers: true);
        own.Keep(Journals);
        Assert.True(own.Exists(room));
    }

    /// <summary>The server's process ends, and another one begins so many seconds later.</summary>
    void Kill(double seconds)
    {
        table.Network.Kill();
        table.Pass(seconds);
        table.Begin();
        table.Rooms.Keep(Journals);
    }

    static byte[] Bucket(byte steps) => [steps, 0, 0, 0, .. new byte[8], .. Encoding.ASCII.GetBytes(new string('s', steps * 18))];

    public void Dispose() => table.Dispose();
}
