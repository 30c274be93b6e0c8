using Frolix.Wire;

namespace Frolix.Server.Tests;

public sealed class RoomPresenceTests : IDisposable
{
    static readonly TimeSpan Limit = TimeSpan.FromMinutes(2);

    readonly Table table = new();

    [Fact]
    public void The_game_passes_to_the_next_player_when_the_host_drops_out()
    {
        var players = table.Seat("playing", "b", "c");
        MemoryNetwork.Break(players[0].Connection);
        table.Network.DeliverAll();
        string[] news =
        [
            """changed_player ["a",{"name":"A","disconnected":true}]""",
            """changed_status [{"host":"b","status":"playing"}]""",
        ];
        Assert.Equal(news, players[1].Heard());
        Assert.Equal(news, players[2].Heard());

        var returned = table.Join(players[0].Room, "a");
        Assert.Equal("""{"host":"b","status":"playing"}""", table.Query(returned, "download_status"));
        Assert.Equal(["""changed_player ["a",{"name":"A"}]"""], players[2].Heard());

        table.Say(returned, "upload_status", """{"host":"a","status":"waiting"}""");
        Assert.Equal(["""changed_player ["a",{"name":"A"}]""", """changed_status [{"host":"b","status":"playing"}]"""], returned.Heard());
        Assert.Empty(players[1].Heard()[1..]);
    }

    [Fact]
    public void A_deserted_game_stands_still_until_somebody_is_back()
    {
        var players = table.Seat("playing", "b");
        var started = table.GetUtcNow().ToUnixTimeMilliseconds();
        players[1].Connection.Close();
        table.Pass(10);
        players[0].Connection.Close();
        table.Pass(60);

        var returned = table.Join(players[0].Room, "b");
        Assert.Equal(
            $$"""{"host":"b","status":"playing","suspended":true,"suspend_start":{{started + 10_000}}}""",
            table.Query(returned, "download_status"));
        Assert.Equal("""{"a":{"name":"A","disconnected":true},"b":{"name":"B"}}""", table.Query(returned, "download_players"));
    }

    [Fact]
    public void A_host_hands_over_together_with_the_status_that_goes_with_it()
    {
        var players = table.Seat("waiting", "b", "c");
        Assert.Equal("\"success\"", table.Query(players[0], "transfer_host", "b"));
        table.Say(players[0], "upload_status", """{"host":"b","status":"waiting","selectedMC":true}""");
        Assert.Empty(players[0].Heard());
        Assert.Equal(
            [
                """changed_status [{"host":"b","status":"waiting"}]""",
                """changed_status [{"host":"b","status":"waiting","selectedMC":true}]""",
            ],
            players[1].Heard());

        table.Say(players[1], "upload_status", """{"host":"b","status":"setting"}""");
        players[0].Heard();
        table.Say(players[0], "upload_status", """{"host":"a","status":"waiting"}""");
        Assert.Equal(["""changed_status [{"host":"b","status":"setting"}]"""], players[0].Heard());

        MemoryNetwork.Break(players[2].Connection);
        Assert.Equal("\"failed\"", table.Query(players[1], "transfer_host", "c"));
        Assert.Equal("\"failed\"", table.Query(players[0], "transfer_host", "a"));
    }

    [Fact]
    public void A_full_room_takes_back_only_its_own()
    {
        var players = table.Seat("playing", "b");
        table.Say(players[0], "upload_settings", """{"limit":2}""");
        MemoryNetwork.Break(players[1].Connection);
        Assert.Equal("full", table.TryJoin(table.Connect("c"), players[0].Room));
        table.Join(players[0].Room, "b");
    }

    [Fact]
    public void Who_joins_holds_a_place_before_sending_a_record()
    {
        var host = table.Seat("waiting")[0];
        table.Say(host, "upload_settings", """{"limit":2}""");
        table.Join(host.Room, "b");
        Assert.Equal("full", table.TryJoin(table.Connect("c"), host.Room));
    }

    [Fact]
    public void A_lobby_forgets_who_leaves_and_soon_who_stays_away()
    {
        var players = table.Seat("waiting", "b", "c");
        players[1].Connection.Close();
        table.Network.DeliverAll();
        Assert.Equal(["""removed_player ["b"]"""], players[0].Heard());

        MemoryNetwork.Break(players[2].Connection);
        table.Pass(29);
        Assert.Equal(["""changed_player ["c",{"name":"C","disconnected":true}]"""], players[0].Heard());
        table.Pass(2);
        Assert.Equal(["""removed_player ["c"]"""], players[0].Heard());
    }

    [Fact]
    public void The_host_clears_out_who_dropped_out_of_a_game_but_nobody_whose_line_has_blinked()
    {
        var players = table.Seat("draw_end", "b", "c", "d", "e");
        table.Say(players[0], "upload_player_info", "b", """{"pid":2}""");
        MemoryNetwork.Break(players[1].Connection);
        table.Pass(100);
        MemoryNetwork.Break(players[3].Connection);
        players[4].Connection.Close();
        table.Pass(5);

        players[2].Heard();
        table.Say(players[0], "remove_disconnected");
        Assert.Equal(["""removed_player ["b"]""", """removed_player_info ["b"]""", """removed_player ["e"]"""], players[2].Heard());
    }

    [Fact]
    public void The_host_cannot_mark_who_is_here_or_unmark_who_is_not()
    {
        var players = table.Seat("playing", "b", "c");
        MemoryNetwork.Break(players[1].Connection);
        table.Network.DeliverAll();
        players[0].Heard();

        table.Say(players[0], "upload_player", "b", """{"left":true}""");
        table.Say(players[0], "upload_player", "c", """{"disconnected":true}""");
        Assert.Equal(["""changed_player ["b",{"left":true,"disconnected":true}]""", """changed_player ["c",{}]"""], players[0].Heard());
    }

    [Fact]
    public void A_connection_that_answers_keeps_its_player()
    {
        var players = table.Seat("playing", "b");
        Assert.Equal("full", table.TryJoin(table.Connect("a"), players[0].Room));
        table.Say(players[0], "upload_settings", """{"x":1}""");
        Assert.Equal(["""changed_settings [{"x":1}]"""], players[1].Heard());
        Assert.Equal("failed", table.TryJoin(new("b", players[0].Connection), players[0].Room));
    }

    [Fact]
    public void A_silent_connection_is_replaced_by_the_first_who_waits()
    {
        var players = table.Seat("playing", "b");
        var silent = new ManualPeer(table.Rooms);
        table.Rooms.Receive(silent, Packet.Event("join", [players[0].Room, "c"]));
        ManualPeer first = new(table.Rooms), second = new(table.Rooms), gone = new(table.Rooms);
        foreach (var peer in (ManualPeer[])[gone, first, second])
            table.Rooms.Receive(peer, Packet.Event("join", [players[0].Room, "c"], 1));

        table.Rooms.Leave(gone, goodbye: false);
        Assert.Empty(first.Sent);
        foreach (var answered in silent.Questions)
            answered(false);
        Assert.True(silent.IsClosed);
        Assert.Equal(["", "joined", "full"], ((ManualPeer[])[gone, first, second]).Select(Outcome));

        static string Outcome(ManualPeer peer) =>
            peer.Sent is [{ Data: object?[] and [WireMap answer] }] ? (string)answer["msg"]! : "";
    }

    [Fact]
    public void Who_waits_for_a_player_and_comes_in_as_another_stays_that_one()
    {
        var players = table.Seat("playing", "b");
        ManualPeer silent = new(table.Rooms), other = new(table.Rooms);
        table.Rooms.Receive(silent, Packet.Event("join", [players[0].Room, "c"]));
        table.Rooms.Receive(other, Packet.Event("join", [players[0].Room, "c"]));
        table.Rooms.Receive(other, Packet.Event("join", [players[0].Room, "d"]));
        silent.Questions[0](false);
        Assert.Equal((silent, other), (table.Rooms.Find(players[0].Room, "c"), table.Rooms.Find(players[0].Room, "d")));
    }

    [Fact]
    public void Who_waits_for_a_busy_room_keeps_nobody_from_opening_another()
    {
        var players = table.Seat("playing", "b");
        ManualPeer busy = new(table.Rooms), leaving = new(table.Rooms), friend = new(table.Rooms);
        table.Rooms.Receive(busy, Packet.Event("join", [players[0].Room, "c"]));
        table.Rooms.Receive(leaving, Packet.Event("join", [players[0].Room, "d"]));

        busy.Sending = () =>
        {
            busy.Sending = () => { };
            var leaver = new Thread(() => table.Rooms.Leave(leaving, goodbye: false));
            leaver.Start();
            Assert.True(SpinWait.SpinUntil(() => leaver.ThreadState.HasFlag(ThreadState.WaitSleepJoin), Limit));
            Assert.True(Task.Run(() => table.Rooms.Receive(friend, Packet.Event("host", ["e"], 1))).Wait(Limit));
        };

        table.Say(players[0], "upload_settings", """{"x":1}""");
        Assert.Single(friend.Sent);
    }

    /// <summary>Packets are encoded when a slow connection takes them, long after the room has gone on.</summary>
    [Fact]
    public void A_packet_says_what_was_true_when_it_was_sent()
    {
        var players = table.Seat("playing", "b", "c");
        var slow = new ManualPeer(table.Rooms);
        table.Rooms.Receive(slow, Packet.Event("join", [players[0].Room, "d"]));
        foreach (var kind in (string[])["status", "players"])
            table.Rooms.Receive(slow, Packet.Event($"download_{kind}", [players[0].Room], 1));

        MemoryNetwork.Break(players[1].Connection);
        MemoryNetwork.Break(players[0].Connection);
        Assert.Equal(
            [
                """[{"host":"a","status":"playing"}]""",
                """[{"a":{"name":"A"},"b":{"name":"B"},"c":{"name":"C"}}]""",
                """["changed_player","b",{"name":"B","disconnected":true}]""",
                """["changed_player","a",{"name":"A","disconnected":true}]""",
                """["changed_status",{"host":"c","status":"playing"}]""",
            ],
            slow.Sent.Select(packet => WireJson.Write(Packet.Decode(packet.Frame(4), 4).Data)));
    }

    [Fact]
    public void A_room_outlives_its_players_for_half_an_hour()
    {
        var host = table.Seat("waiting")[0];
        Assert.Matches("^[0-9]{5}$", host.Room);
        host.Connection.Close();
        table.Pass(29 * 60);
        Assert.True(table.Rooms.Exists(host.Room));
        table.Pass(2 * 60);
        Assert.False(table.Rooms.Exists(host.Room));
    }

    [Fact]
    public void One_connection_has_one_room_and_a_room_without_players_ends_with_it()
    {
        var host = table.Seat("playing")[0];
        var first = host.Room;
        host.Connection.Request("host", ["a"], answer => host.Room = (string)((WireMap)answer![0]!)["msg"]!);
        table.Network.DeliverAll();
        Assert.Equal((false, true), (table.Rooms.Exists(first), table.Rooms.Exists(host.Room)));

        table.Say(host, "upload_status", """{"host":"a","status":"playing"}""");
        host.Connection.Close();
        table.Network.DeliverAll();
        Assert.False(table.Rooms.IsInUse || table.Rooms.Exists(host.Room));
    }

    public void Dispose() => table.Dispose();
}
