using System.Text;
using Frolix.Server.Rooms;

namespace Frolix.Server.Tests;

/// <summary>Rooms continue after their server has crashed.</summary>
public sealed class JournalTests : IDisposable
{
    static readonly string[] DownloadRequests =
    [
        "download_settings", "download_players", "download_player_infos",
        "download_player_actions", "download_events", "shared_binaries_list",
    ];

    readonly ServerStage server = new();

    public JournalTests() => server.Rooms.OpenJournals(JournalFolder);

    string JournalFolder => Path.Combine(server.DataFolder, "rooms");

    [Fact]
    public void A_game_continues_with_the_same_host_after_the_server_crashes()
    {
        var players = server.CreateRoom("playing", "b", "c");
        server.Emit(players[0], "upload_event", """{"id":"start_game"}""");
        server.Emit(players[0], "upload_event", """{"id":"clear"}""");
        for (var i = 0; i < 20; i++)
            server.Emit(players[0], "upload_event", $$"""{"id":"day_{{i}}"}""");

        server.Emit(players[0], "upload_player_info", "a", """{"pid":1,"deck":["x",1.5,null]}""");
        server.Emit(players[1], "upload_player_action", "b", """{"id":"day_vote"}""");
        server.Emit(players[1], "upload_player_bucket", "1_1_1_board", CreateBucket(1));
        server.Advance(1);
        server.Emit(players[1], "upload_player_bucket", "1_1_1_board", CreateBucket(2));
        server.Emit(players[1], "upload_player_action", "b", """{"id":"night"}""");
        server.Emit(players[0], "remove_disconnected");

        server.Advance(.5);
        var records = DownloadRequests.Select(download => server.RequestJson(players[0], download)).ToArray();
        var crashedAt = server.GetUtcNow().ToUnixTimeMilliseconds();
        var drawing = server.Rooms.ReadBoard(players[0].Room, "1_1_1_board")!.Single().ToArray();

        for (var crash = 0; crash < 2; crash++)
        {
            Restart(4);
            // The host returns last, and is still the host. Until then the game is suspended.
            var guest = server.Join(players[0].Room, "c");
            server.Join(players[0].Room, "b");
            server.Advance(3);
            Assert.Equal(
                $$"""{"host":"a","status":"playing","suspended":true,"suspend_start":{{crashedAt}}}""",
                server.RequestJson(guest, "download_status"));
            var host = server.Join(players[0].Room, "a");
            Assert.Equal(records, DownloadRequests.Select(download => server.RequestJson(host, download)));
            Assert.Equal(drawing, server.Rooms.ReadBoard(host.Room, "1_1_1_board")!.Single().ToArray());
        }

        // If the host doesn't return, another player soon becomes host.
        Restart(4);
        var newHost = server.Join(players[0].Room, "b");
        server.Advance(11);
        Assert.Contains("\"host\":\"b\"", server.RequestJson(newHost, "download_status"));
    }

    [Theory]
    [InlineData(-3600)]
    [InlineData(40 * 24 * 3600)]
    public void The_clock_of_a_game_continues_where_it_stopped_if_the_system_clock_was_changed_in_between(double seconds)
    {
        var room = server.CreateRoom("playing", "b")[0].Room;
        server.Advance(1);
        var endedAt = server.GetUtcNow().ToUnixTimeMilliseconds();
        Restart(seconds);
        var host = server.Join(room, "a");
        Assert.Contains($"\"suspend_start\":{endedAt}", server.RequestJson(host, "download_status"));
        Assert.Equal($"{endedAt}", server.RequestJson(host, "time"));
    }

    /// <summary>
    /// All players may close the app for a break.
    /// If they had left the game, the first player who returns would be alone, and the game would end.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Players_who_closed_the_app_have_left_the_game_only_if_another_player_continued(bool hasContinued)
    {
        var players = server.CreateRoom("playing", "b", "c");
        foreach (var player in players[..2])
        {
            server.Emit(player, "upload_player", player.Uid, """{"left":true}""");
            player.Connection.Close();
        }
        if (!hasContinued)
            MemoryNetwork.Break(players[2].Connection);

        server.Advance(1);
        Restart(4);
        var returned = server.Join(players[0].Room, "c");
        Assert.Equal(hasContinued, server.RequestJson(returned, "download_players").Contains("left"));
    }

    [Fact]
    public void A_damaged_journal_affects_no_other_room()
    {
        var rooms = Enumerable.Range(0, 6).Select(i => server.CreateRoom("playing", "b")[0].Room).ToArray();
        server.Advance(1);
        server.Emit(server.Join(rooms[0], "c"), "upload_player_event", """{"msg":"hi"}""");

        Action<string>[] damages =
        [
            path => File.WriteAllText(path, ""),
            path => File.WriteAllBytes(path, new byte[100_000]),
            path => File.WriteAllBytes(path, [255, 255, 255, 127, .. new byte[100]]),
            path => File.WriteAllBytes(path, File.ReadAllBytes(path)[..25]),
            path => File.AppendAllText(path, "the beginning of the next part"),
        ];

        Restart(0);
        for (var i = 0; i < damages.Length; i++)
            damages[i](Path.Combine(JournalFolder, $"r{rooms[i]}.room"));
        File.WriteAllText(Path.Combine(JournalFolder, "r..room"), "x");
        Restart(0);
        Assert.Equal([false, false, false, false, true, true], rooms.Select(server.Rooms.Exists));

        // Records that follow a damaged end are restored the next time.
        var host = server.Join(rooms[4], "a");
        server.Emit(host, "upload_event", """{"id":"later"}""");
        server.Advance(1);
        Restart(0);
        Assert.Contains("later", server.RequestJson(server.Join(rooms[4], "a"), "download_events"));
    }

    [Fact]
    public void A_journal_stays_small_and_is_deleted_with_its_room()
    {
        var host = server.CreateRoom("playing")[0];
        var path = Path.Combine(JournalFolder, $"r{host.Room}.room");
        for (var i = 0; i < 50; i++)
        {
            server.Emit(host, "upload_player_info", "a", $$"""{"x":"{{new string('x', 200_000)}}"}""");
            server.Advance(.5);
        }
        Assert.InRange(new FileInfo(path).Length, 200_000, 2_000_000);

        host.Connection.Close();
        server.Advance(31 * 60);
        server.Advance(1);
        Assert.Empty(Directory.GetFiles(JournalFolder, "*.room"));
    }

    [Fact]
    public void A_room_that_cannot_be_saved_is_reported_once_and_saved_as_soon_as_possible()
    {
        var errors = 0;
        server.Rooms.JournalsFailed = _ => errors++;
        Directory.CreateDirectory(server.DataFolder);
        File.WriteAllText(JournalFolder, "This isn't a folder.");
        var room = server.CreateRoom("playing", "b")[0].Room;
        server.Advance(3);
        Assert.Equal(1, errors);

        File.Delete(JournalFolder);
        server.Advance(3);
        Restart(0);
        Assert.True(server.Rooms.Exists(room));
        Assert.Equal(1, errors);
    }

    /// <summary>The user has started this server on the host's computer, and closed its terminal.</summary>
    [Fact]
    public void The_apps_own_server_restores_the_rooms_of_a_server_that_the_user_started()
    {
        var room = server.CreateRoom("playing", "b")[0].Room;
        server.Advance(1);
        var ownRooms = new RoomStore(server, isPlayerOwned: true);
        ownRooms.OpenJournals(JournalFolder);
        Assert.True(ownRooms.Exists(room));
    }

    /// <summary>Ends the server like a crash, and starts another one after this time.</summary>
    void Restart(double seconds)
    {
        server.Network.KillServer();
        server.Advance(seconds);
        server.StartAgain();
        server.Rooms.OpenJournals(JournalFolder);
    }

    static byte[] CreateBucket(byte stepCount) =>
        [stepCount, 0, 0, 0, .. new byte[8], .. Encoding.ASCII.GetBytes(new string('s', stepCount * 18))];

    public void Dispose() => server.Dispose();
}
