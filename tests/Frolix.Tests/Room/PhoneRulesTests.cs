using Frolix.Devtools;
using Frolix.Games.Drawing.Telephone;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public class PhoneRulesTests
{
    /// <summary>Each player works on one chain in each turn, and never on the same chain twice.</summary>
    [Theory]
    [InlineData(2, 2)]
    [InlineData(4, 4)]
    [InlineData(9, 7)]
    public void Each_player_works_on_another_chain_in_every_turn(int players, int turns)
    {
        using var table = new Table();
        var room = Start(table, [.. Enumerable.Range(1, players - 1).Select(i => $"b{i}")])[0].Room;
        var rules = new PhoneRules(room);
        Assert.Equal((turns, players), (room.roomStatus.totalTurns, room.roomStatus.totalPlayers));

        for (var seat = 1; seat <= players; seat++)
            Assert.Equal(turns, Enumerable.Range(1, turns).Select(turn => rules.DrawPhoneGroup(seat, turn)).Distinct().Count());

        for (var turn = 1; turn <= turns; turn++)
        {
            var chains = Enumerable.Range(1, players).Select(seat => rules.DrawPhoneGroup(seat, turn)).ToArray();
            Assert.Equal(Enumerable.Range(1, players), chains.Order());
            Assert.All(chains, chain => Assert.Equal(chain, rules.DrawPhoneGroup(rules.DrawPhonePID(chain, turn), turn)));
        }
        if (players == 4)
            Assert.Equal([1, 2, 4, 3], Enumerable.Range(1, turns).Select(turn => rules.DrawPhonePID(1, turn)));
    }

    [Fact]
    public void A_turn_ends_when_all_are_done_or_the_time_is_up()
    {
        using var table = new Table();
        var seats = Start(table, "b", "c", "d");
        var room = seats[0].Room;
        foreach (var seat in seats)
            Write(seat, seat.UID);
        Write(seats[1], "b", confirmed: false);
        table.Run(100);
        // The first turn has no time limit, and "b" is changing the text.
        Assert.Equal(1, room.roomStatus.turn);

        Write(seats[1], "better");
        table.Run();
        Assert.Equal((2, StateID.draw_phone_draw), (room.roomStatus.turn, room.roomStatus.state));
        Assert.Equal(["a", "better", "c", "d"], room.roomStatus.draw_phone_topics.Values.Select(texts => Assert.Single(texts)).Order());

        table.Run(64);
        Assert.Equal(2, room.roomStatus.turn);
        table.Run(2);
        Assert.Equal((3, StateID.draw_phone_topic), (room.roomStatus.turn, room.roomStatus.state));

        // "b" writes nothing, and "c" doesn't confirm the text.
        Write(seats[0], "x");
        Write(seats[2], "typed", confirmed: false);
        Write(seats[3], "y");
        table.Run(36);
        Assert.Equal(4, room.roomStatus.turn);
        Assert.Equal(
            ["", "typed", "x", "y"],
            room.roomStatus.draw_phone_topics.Values.Select(texts => texts[1]).Order(StringComparer.Ordinal));

        var rules = new PhoneRules(room);
        var reader = rules.DrawPhonePID(rules.DrawPhoneGroup(room.PID("b"), 3), 4);
        Assert.Equal("", rules.DrawPhoneTopic(reader, 4, false));
        Assert.NotEqual("", rules.DrawPhoneTopic(reader, 4, true));
        Assert.Equal("1_2_2_board", rules.DrawPhoneBoardID(2, 3, ["1_2_2_board", "1_1_3_board", "1_2_4_board"]));
        Assert.Equal("", rules.DrawPhoneBoardID(1, 3, ["1_2_2_board"]));
    }

    [Fact]
    public void The_others_wait_briefly_for_an_absent_player_who_may_still_finish()
    {
        using var table = new Table();
        var seats = Start(table, "b", "c");
        var room = seats[0].Room;
        var id = room.ID;

        Write(seats[0], "a");
        Write(seats[1], "b");
        seats[2].Do(r => r.Leave());
        table.Run(3);
        Assert.Equal(1, room.roomStatus.turn);

        Assert.False(table.Wait(seats[2].Do(r => r.JoinGame(GameID.draw_phone, id))).failed);
        seats[2].Do(r =>
        {
            var me = r.selfPlayer;
            me.disconnected = false;
            r.UploadPlayer(me);
        });
        table.Run(30);
        Assert.Equal(1, room.roomStatus.turn);

        seats[2].Do(r => r.Leave());
        table.Run(6);
        Assert.Equal(2, room.roomStatus.turn);
    }

    [Fact]
    public void A_player_who_left_before_the_start_can_only_watch_and_host()
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.draw_phone, "b", "c", "d");
        var host = seats[0];
        var late = seats[1];
        var id = host.Room.ID;

        host.Do(room => room.ToSettings());
        table.Run();
        late.Do(room =>
        {
            room.SetTakesPart(false);
            room.Leave();
        });
        table.Run();

        host.Do(room => room.StartGame());
        table.Run();
        Assert.Equal((3, 3, 0), (host.Room.roomStatus.totalPlayers, host.Room.roomStatus.totalTurns, host.Room.PID("b")));
        Assert.Equal([1, 2, 3], new[] { "a", "c", "d" }.Select(host.Room.PID).Order());

        // The others don't wait for the returned player.
        Assert.False(table.Wait(late.Do(room => room.JoinGame(GameID.draw_phone, id))).failed);
        late.Do(room => room.ClaimSeat());
        foreach (var seat in (Seat[])[host, .. seats[2..]])
            Write(seat, seat.UID);
        table.Run();
        Assert.Equal(2, late.Room.roomStatus.turn);
        Assert.Equal(["a", "c", "d"], late.Room.roomStatus.draw_phone_topics.Values.Select(texts => Assert.Single(texts)).Order());

        host.Do(room => room.Leave());
        table.Run(130, frame: .1);
        Assert.Equal((true, StateID.draw_phone_result), (late.Room.isHost, late.Room.roomStatus.state));
        late.Do(room => room.SetSelfPlayerAction(PlayerActionID.draw_phone_result_start));
        table.Run();
        Assert.Equal(StateID.draw_phone_result_ready, seats[2].Room.roomStatus.state);
    }

    [Fact]
    public void Only_the_host_turns_the_pages_and_a_double_press_turns_one()
    {
        using var table = new Table();
        var seats = Start(table, "b", "c");
        var status = () => (seats[1].Room.roomStatus.state, seats[1].Room.roomStatus.turn, seats[1].Room.roomStatus.watching);

        seats[0].Do(room => new GameDirector(room).Enter(StateID.draw_phone_result));
        table.Run();
        Assert.Equal((StateID.draw_phone_result, -1, false), status());

        seats[1].Do(room => room.SetSelfPlayerAction(PlayerActionID.draw_phone_result_start));
        table.Run();
        Assert.Equal(-1, status().turn);
        seats[0].Do(room => room.SetSelfPlayerAction(PlayerActionID.draw_phone_result_start));
        table.Run();
        Assert.Equal((StateID.draw_phone_result_ready, 1, false), status());

        foreach (var seat in seats)
        {
            seat.Do(room => room.SetSelfPlayerAction(new PlayerAction
            {
                id = PlayerActionID.draw_phone_result_ready_downloaded,
                param_int = 1,
            }));
        }
        table.Run();
        Assert.Equal((StateID.draw_phone_result_watch, 1, true), status());

        seats[0].Do(room =>
        {
            room.SetSelfPlayerAction(PlayerActionID.draw_phone_result_next);
            room.SetSelfPlayerAction(PlayerActionID.draw_phone_result_next);
        });
        table.Run();
        Assert.Equal((StateID.draw_phone_result_ready, 2, false), status());
        table.Run(11); // a device never finishes downloading the pictures
        Assert.Equal((StateID.draw_phone_result_watch, 2, true), status());
    }

    static Seat[] Start(Table table, params string[] others)
    {
        var seats = table.OpenRoom(GameID.draw_phone, others);
        seats[0].Do(room =>
        {
            room.roomStatus.status = StatusID.setting;
            room.StartGame();
        });
        table.Run();
        return seats;
    }

    static void Write(Seat seat, string text, bool confirmed = true) =>
        seat.Do(room => room.SetSelfPlayerAction(PlayerActionID.draw_phone_topic_assign, text, confirmed));
}
