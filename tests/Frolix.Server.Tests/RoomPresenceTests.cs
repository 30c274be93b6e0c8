/*
 * Tests who has a place in a room, who is its host and what the others are told when connections
 * end, return or stop answering. CreateRoom gives a list of players whose first is "a", the host,
 * followed by the names in the call. Most tests act through these players on an in-memory network,
 * move the clock with Advance and compare the events taken from each player. Tests that need exact
 * control over answers, connection checks or sending use ManualPeer and call the rooms directly.
 * TakeEvents also empties a player's list, so some calls only discard what came before.
 */
using Frolix.Wire;

namespace Frolix.Server.Tests;

public sealed class RoomPresenceTests : IDisposable
{
    /// <summary>
    /// Real time, unlike the server's clock. It limits how long a test waits for another thread.
    /// </summary>
    static readonly TimeSpan TestTimeout = TimeSpan.FromMinutes(2);

    readonly ServerStage server = new();

    [Fact]
    public void The_next_player_becomes_host_when_the_host_loses_the_connection()
    {
        var players = server.CreateRoom("playing", "b", "c");
        // Break loses the connection without a goodbye, while Close says goodbye. Several tests
        // depend on the difference.
        MemoryNetwork.Break(players[0].Connection);
        server.Network.DeliverAll();
        // The lost player is reported before the new host, and all who remain get the same events
        // in the same order.
        string[] events =
        [
            """changed_player ["a",{"name":"A","disconnected":true}]""",
            """changed_status [{"host":"b","status":"playing"}]""",
        ];
        Assert.Equal(events, players[1].TakeEvents());
        Assert.Equal(events, players[2].TakeEvents());

        // Coming back removes the mark, but doesn't give the role of host back.
        var returned = server.Join(players[0].Room, "a");
        Assert.Equal("""{"host":"b","status":"playing"}""", server.RequestJson(returned, "download_status"));
        Assert.Equal(["""changed_player ["a",{"name":"A"}]"""], players[2].TakeEvents());

        // The status of a player who is no longer host is refused. The sender gets the valid one,
        // so that its app can correct itself, and the others hear nothing.
        server.Emit(returned, "upload_status", """{"host":"a","status":"waiting"}""");
        Assert.Equal(
            ["""changed_player ["a",{"name":"A"}]""", """changed_status [{"host":"b","status":"playing"}]"""],
            returned.TakeEvents());
        Assert.Empty(players[1].TakeEvents()[1..]);
    }

    [Fact]
    public void A_game_is_suspended_while_all_players_are_away()
    {
        var players = server.CreateRoom("playing", "b");
        var startedAt = server.GetUtcNow().ToUnixTimeMilliseconds();
        // The game goes on with one player left, so the suspension starts 10 seconds later, when
        // the last one leaves. The 60 seconds after that don't change its start.
        players[1].Connection.Close();
        server.Advance(10);
        players[0].Connection.Close();
        server.Advance(60);

        // The first to return becomes host, even though "a" was host at the end.
        var returned = server.Join(players[0].Room, "b");
        Assert.Equal(
            $$"""{"host":"b","status":"playing","suspended":true,"suspend_start":{{startedAt + 10_000}}}""",
            server.RequestJson(returned, "download_status"));
        Assert.Equal(
            """{"a":{"name":"A","disconnected":true},"b":{"name":"B"}}""",
            server.RequestJson(returned, "download_players"));
    }

    /// <summary>The app on the same computer wakes up too, and reconnects even before the server checks its rooms.</summary>
    [Fact]
    public void The_clock_of_a_game_stops_while_the_servers_computer_sleeps()
    {
        var players = server.CreateRoom("playing", "b");
        server.Advance(0);
        var fellAsleepAt = server.GetUtcNow().ToUnixTimeMilliseconds();
        server.Sleep(120);
        // The clock isn't advanced between waking up and joining, so the join itself has to notice
        // the sleep. The suspension starts when the computer fell asleep, and "a" is still host.
        MemoryNetwork.Break(players[0].Connection);
        var host = server.Join(players[0].Room, "a");
        Assert.Equal(
            $$"""{"host":"a","status":"playing","suspended":true,"suspend_start":{{fellAsleepAt}}}""",
            server.RequestJson(host, "download_status"));

        // The host ends the suspension with a status that no longer contains it. 120000 is the
        // sleep of 120 seconds in milliseconds.
        server.Emit(host, "upload_status", """{"host":"a","status":"playing","suspend_time":120000}""");
        server.Advance(1);
        Assert.DoesNotContain("suspended", server.RequestJson(host, "download_status"));
    }

    [Fact]
    public void The_former_host_can_change_the_status_until_the_new_host_does()
    {
        var players = server.CreateRoom("waiting", "b", "c");
        Assert.Equal("\"success\"", server.RequestJson(players[0], "transfer_host", "b"));
        // The former host may still have a change on its way, so this is accepted as long as it
        // names the new host and "b" hasn't sent a status. The sender gets no event for it.
        server.Emit(players[0], "upload_status", """{"host":"b","status":"waiting","selectedMC":true}""");
        Assert.Empty(players[0].TakeEvents());
        Assert.Equal(
            [
                """changed_status [{"host":"b","status":"waiting"}]""",
                """changed_status [{"host":"b","status":"waiting","selectedMC":true}]""",
            ],
            players[1].TakeEvents());

        // From here on only "b" decides. The late status of "a" is answered with the valid one.
        server.Emit(players[1], "upload_status", """{"host":"b","status":"setting"}""");
        players[0].TakeEvents();
        server.Emit(players[0], "upload_status", """{"host":"a","status":"waiting"}""");
        Assert.Equal(["""changed_status [{"host":"b","status":"setting"}]"""], players[0].TakeEvents());

        MemoryNetwork.Break(players[2].Connection);
        // The role can't go to an absent player, and "a" can't take it back after giving it away.
        Assert.Equal("\"failed\"", server.RequestJson(players[1], "transfer_host", "c"));
        Assert.Equal("\"failed\"", server.RequestJson(players[0], "transfer_host", "a"));
    }

    [Fact]
    public void Only_players_of_a_full_room_can_return_to_it()
    {
        var players = server.CreateRoom("playing", "b");
        server.Emit(players[0], "upload_settings", """{"limit":2}""");
        // An absent player still takes up a place. With a limit of 2, "c" finds the room full, but
        // "b" can return.
        MemoryNetwork.Break(players[1].Connection);
        Assert.Equal("full", server.TryJoin(server.Connect("c"), players[0].Room));
        server.Join(players[0].Room, "b");
    }

    [Fact]
    public void A_player_who_joins_has_a_place_before_sending_a_record()
    {
        var host = server.CreateRoom("waiting")[0];
        server.Emit(host, "upload_settings", """{"limit":2}""");
        // "b" has only joined. If places were counted by uploaded records, "c" would get in.
        server.Join(host.Room, "b");
        Assert.Equal("full", server.TryJoin(server.Connect("c"), host.Room));
    }

    [Fact]
    public void A_lobby_removes_players_who_leave_and_after_half_a_minute_absent_players()
    {
        var players = server.CreateRoom("waiting", "b", "c");
        // In a lobby, a goodbye removes the player at once. During a game, the player would only
        // be marked as disconnected.
        players[1].Connection.Close();
        server.Network.DeliverAll();
        Assert.Equal(["""removed_player ["b"]"""], players[0].TakeEvents());

        MemoryNetwork.Break(players[2].Connection);
        // After 29 seconds the player is only marked, and after 31 removed.
        server.Advance(29);
        Assert.Equal(["""changed_player ["c",{"name":"C","disconnected":true}]"""], players[0].TakeEvents());
        server.Advance(2);
        Assert.Equal(["""removed_player ["c"]"""], players[0].TakeEvents());
    }

    [Fact]
    public void The_host_can_remove_absent_players_unless_they_have_just_lost_the_connection()
    {
        // Players 0 to 4 are "a" to "e". When the host asks, "b" has been away for 105 seconds,
        // "d" for 5, and "e" has said goodbye. So "b" and "e" are removed and "d" may still
        // return.
        var players = server.CreateRoom("draw_end", "b", "c", "d", "e");
        server.Emit(players[0], "upload_player_info", "b", """{"pid":2}""");
        MemoryNetwork.Break(players[1].Connection);
        server.Advance(100);
        MemoryNetwork.Break(players[3].Connection);
        players[4].Connection.Close();
        server.Advance(5);

        players[2].TakeEvents();
        server.Emit(players[0], "remove_disconnected");
        Assert.Equal(
            ["""removed_player ["b"]""", """removed_player_info ["b"]""", """removed_player ["e"]"""],
            players[2].TakeEvents());
    }

    [Fact]
    public void The_host_cannot_change_whether_a_player_is_disconnected()
    {
        var players = server.CreateRoom("playing", "b", "c");
        MemoryNetwork.Break(players[1].Connection);
        server.Network.DeliverAll();
        players[0].TakeEvents();

        // The server sets this mark itself: it adds the mark for "b", who is away, and drops it
        // for "c", who is connected. The rest of the record is replaced, so the names disappear.
        server.Emit(players[0], "upload_player", "b", """{"left":true}""");
        server.Emit(players[0], "upload_player", "c", """{"disconnected":true}""");
        Assert.Equal(
            ["""changed_player ["b",{"left":true,"disconnected":true}]""", """changed_player ["c",{}]"""],
            players[0].TakeEvents());
    }

    [Fact]
    public void A_working_connection_keeps_its_player()
    {
        var players = server.CreateRoom("playing", "b");
        // Another connection can't push out a player whose own connection works. The event for "b"
        // shows that "a" can still act in the room.
        Assert.Equal("full", server.TryJoin(server.Connect("a"), players[0].Room));
        server.Emit(players[0], "upload_settings", """{"x":1}""");
        Assert.Equal(["""changed_settings [{"x":1}]"""], players[1].TakeEvents());
        // The connection of "a" asks for the place of "b", who is connected, and is refused.
        Assert.Equal("failed", server.TryJoin(new("b", players[0].Connection), players[0].Room));
    }

    [Fact]
    public void A_silent_connection_is_replaced_by_the_first_connection_that_waits()
    {
        var players = server.CreateRoom("playing", "b");
        var silent = new ManualPeer(server.Rooms);
        server.Rooms.Receive(silent, Packet.Event("join", [players[0].Room, "c"]));
        ManualPeer first = new(server.Rooms), second = new(server.Rooms), closed = new(server.Rooms);
        // The number 1 asks for a response. All three want the place of "c", in this order.
        foreach (var peer in (ManualPeer[])[closed, first, second])
            server.Rooms.Receive(peer, Packet.Event("join", [players[0].Room, "c"], 1));

        // Leaves the queue before the check has ended, so it must not be given the place.
        server.Rooms.Leave(closed, goodbye: false);
        Assert.Empty(first.Sent);
        // The server has asked whether the old connection still answers. False means that it
        // doesn't, and only now is the place free for the next in the queue.
        foreach (var answered in silent.ConnectionChecks)
            answered(false);
        Assert.True(silent.IsClosed);
        Assert.Equal(["", "joined", "full"], ((ManualPeer[])[closed, first, second]).Select(Outcome));

        // Gives an empty text unless the peer was sent exactly one packet with a single map as its
        // data.
        static string Outcome(ManualPeer peer) =>
            peer.Sent is [{ Data: object?[] and [WireMap response] }] ? (string)response["msg"]! : "";
    }

    [Fact]
    public void A_connection_that_has_joined_as_one_player_no_longer_waits_for_another()
    {
        var players = server.CreateRoom("playing", "b");
        ManualPeer silent = new(server.Rooms), other = new(server.Rooms);
        server.Rooms.Receive(silent, Packet.Event("join", [players[0].Room, "c"]));
        server.Rooms.Receive(other, Packet.Event("join", [players[0].Room, "c"]));
        // Joining as "d" gives up the wait for "c". When the check then fails, nobody wants the
        // place any more, so the silent connection keeps it.
        server.Rooms.Receive(other, Packet.Event("join", [players[0].Room, "d"]));
        silent.ConnectionChecks[0](false);
        Assert.Equal((silent, other), (server.Rooms.Find(players[0].Room, "c"), server.Rooms.Find(players[0].Room, "d")));
    }

    [Fact]
    public void A_player_who_waits_for_a_busy_room_does_not_keep_others_from_opening_a_room()
    {
        var players = server.CreateRoom("playing", "b");
        ManualPeer busy = new(server.Rooms), leaving = new(server.Rooms), friend = new(server.Rooms);
        server.Rooms.Receive(busy, Packet.Event("join", [players[0].Room, "c"]));
        server.Rooms.Receive(leaving, Packet.Event("join", [players[0].Room, "d"]));

        // Runs in the middle of sending to this player, while the room is busy. Another player
        // tries to leave meanwhile and has to wait, and that wait must not block a third who opens
        // a different room.
        busy.Sending = () =>
        {
            // Later packets to this player would otherwise start the same steps again.
            busy.Sending = () => { };
            var leavingThread = new Thread(() => server.Rooms.Leave(leaving, goodbye: false));
            leavingThread.Start();
            // Continues only when the thread is really blocked, or the test could pass without the
            // situation it is about.
            Assert.True(SpinWait.SpinUntil(() => leavingThread.ThreadState.HasFlag(ThreadState.WaitSleepJoin), TestTimeout));
            // Runs on another thread with a time limit, so that a deadlock fails the test instead
            // of stopping it forever.
            Assert.True(Task.Run(() => server.Rooms.Receive(friend, Packet.Event("host", ["e"], 1))).Wait(TestTimeout));
        };

        // The new settings are sent to all players, which starts the steps above.
        server.Emit(players[0], "upload_settings", """{"x":1}""");
        Assert.Single(friend.Sent);
    }

    /// <summary>A packet is encoded when a slow connection can take it, long after the room has changed.</summary>
    [Fact]
    public void A_packet_contains_the_records_as_they_were_when_it_was_sent()
    {
        var players = server.CreateRoom("playing", "b", "c");
        var slow = new ManualPeer(server.Rooms);
        server.Rooms.Receive(slow, Packet.Event("join", [players[0].Room, "d"]));
        foreach (var kind in (string[])["status", "players"])
            server.Rooms.Receive(slow, Packet.Event($"download_{kind}", [players[0].Room], 1));

        // "b" goes first, so when "a" is lost too, "c" becomes host.
        MemoryNetwork.Break(players[1].Connection);
        MemoryNetwork.Break(players[0].Connection);
        // The packets are encoded only here, after all changes. If they referred to the live
        // records, the first would already name "c" as host and the second would show disconnected
        // players.
        Assert.Equal(
            [
                """[{"host":"a","status":"playing"}]""",
                """[{"a":{"name":"A"},"b":{"name":"B"},"c":{"name":"C"}}]""",
                """["changed_player","b",{"name":"B","disconnected":true}]""",
                """["changed_player","a",{"name":"A","disconnected":true}]""",
                """["changed_status",{"host":"c","status":"playing"}]""",
            ],
            slow.Sent.Select(packet => WireJson.Write(Packet.Decode(packet.ToFrame(4), 4).Data)));
    }

    [Fact]
    public void An_empty_room_exists_for_another_half_hour()
    {
        var host = server.CreateRoom("waiting")[0];
        Assert.Matches("^[0-9]{5}$", host.Room);
        host.Connection.Close();
        // 29 minutes after the last player has left, the room still exists, and after 31 it
        // doesn't.
        server.Advance(29 * 60);
        Assert.True(server.Rooms.Exists(host.Room));
        server.Advance(2 * 60);
        Assert.False(server.Rooms.Exists(host.Room));
    }

    [Fact]
    public void A_connection_has_one_room_and_a_room_without_players_ends_with_its_connection()
    {
        var host = server.CreateRoom("playing")[0];
        var first = host.Room;
        // The code arrives with the answer, so host.Room changes only during DeliverAll. Opening
        // the second room ends the first, which has nobody else in it.
        host.Connection.Request("host", ["a"], answer => host.Room = (string)((WireMap)answer![0]!)["msg"]!);
        server.Network.DeliverAll();
        Assert.Equal((false, true), (server.Rooms.Exists(first), server.Rooms.Exists(host.Room)));

        // No player record was uploaded to the second room. It therefore ends at once with its
        // connection instead of staying for half an hour, even though its status is "playing".
        server.Emit(host, "upload_status", """{"host":"a","status":"playing"}""");
        host.Connection.Close();
        server.Network.DeliverAll();
        Assert.False(server.Rooms.IsInUse || server.Rooms.Exists(host.Room));
    }

    public void Dispose() => server.Dispose();
}
