using Frolix.Games.Drawing.Guessing;
using Frolix.Room;
using Frolix.Server;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public sealed class DrawRulesTests : IDisposable
{
    readonly Table table = new();
    Seat[] seats = [];

    public void Dispose() => table.Dispose();

    WolfRoom Host => seats[0].Room;

    DrawRules Rules => new(Host);

    StateID State => Host.roomStatus.state;

    Seat Drawer => seats.First(seat => seat.UID == Host.UID(Host.CurrentPID()));

    Seat[] Guessers => [.. seats.Where(seat => seat != Drawer)];

    [Fact]
    public void Each_ready_player_draws_once_and_decides_how_the_word_ends()
    {
        Start(60_000, ready: 3, players: 4);
        Assert.Equal(["d"], Host.d_players.Values.Where(player => player.left).Select(player => player.uid));

        List<Seat> drawers = [];
        for (var day = 1; day <= 3; day++)
        {
            drawers.Add(Drawer);
            Assert.Equal((StateID.draw_start, day), (State, Host.roomStatus.day));
            Send(Guessers[0], PlayerActionID.draw_ready);
            Assert.Equal(StateID.draw_start, State);
            Send(Drawer, PlayerActionID.draw_ready);
            Assert.Equal((StateID.drawing, $"1_{day}_1_board"), (State, Rules.CurrentBoardID()));
            Assert.Equal(Host.roomStatus.topics![day - 1], new DrawRules(Guessers[0].Room).CurrentTopic());

            // These scores are ignored: drawers can't guess their own words, and unknown players get no points.
            Send(Drawer, PlayerActionID.draw_score, Drawer.UID);
            Send(Drawer, PlayerActionID.draw_score, "nobody");
            Send(Guessers[0], PlayerActionID.draw_score, Guessers[0].UID);
            Assert.Equal(StateID.drawing, State);

            var drawer = Drawer;
            if (day == 1)
                NameTwo(drawer);
            else if (day == 2)
                Send(drawer, PlayerActionID.draw_skip);
            else
                TimeOut(drawer);
        }

        Assert.Equal(3, drawers.Distinct().Count());
        Assert.Equal((StateID.draw_end, StatusID.draw_end), (State, Host.roomStatus.status));
        Assert.Equal(
            [DrawResult_Type.SCORE, DrawResult_Type.SKIP, DrawResult_Type.SCORE],
            Host.roomStatus.answers.Select(answer => answer.type));
        Assert.Equal(
            (2, 2),
            (Host.d_playerInfos.Values.Sum(info => info.score), Host.d_playerInfos.Values.Sum(info => info.score2)));
        Assert.Equal((1, 1), (Host.PlayerInfo(drawers[0].UID).score, Host.PlayerInfo(drawers[2].UID).score));

        // The drawer names two players at the same time. Only the first one gets the point.
        void NameTwo(Seat drawer)
        {
            var first = Guessers[0].UID;
            var other = Guessers[1].UID;
            drawer.Do(room => room.SetSelfPlayerAction(PlayerActionID.draw_score, first));
            Send(drawer, PlayerActionID.draw_score, other);
            Assert.Equal(
                (first, 1, 0),
                (Host.roomStatus.answers[0].target, Host.PlayerInfo(first).score2, Host.PlayerInfo(other).score2));
        }

        void TimeOut(Seat drawer)
        {
            table.Run(59);
            Assert.Equal(StateID.drawing, State);
            table.Run(2);
            Assert.Equal(StateID.drawing_timeout, State);
            table.Run(100);
            Send(drawer, PlayerActionID.draw_score, Guessers[0].UID);
        }
    }

    [Fact]
    public void In_time_attack_a_drawer_goes_from_word_to_word_and_a_double_press_counts_once()
    {
        Start(30_000, settings => settings.b_timeAttack = true);
        var drawer = Drawer;
        Send(drawer, PlayerActionID.draw_ready);
        var first = Rules.CurrentTopic();
        Send(drawer, PlayerActionID.draw_score, Guessers[0].UID, times: 2);
        Assert.Equal((StateID.drawing, "1_1_2_board", 1), (State, Rules.CurrentBoardID(), Host.PlayerInfo(drawer.UID).score));
        Assert.NotEqual(first, Rules.CurrentTopic());

        Send(drawer, PlayerActionID.draw_skip);
        table.Run(31);
        Assert.Equal(StateID.drawing_timeout, State);
        Send(drawer, PlayerActionID.draw_skip);
        Assert.Equal(
            [(1, first), (2, Host.roomStatus.topics![1]), (3, Host.roomStatus.topics[2])],
            Host.roomStatus.answers.Select(answer => (answer.turn, answer.answer!)));

        Assert.Equal((StateID.draw_start, 2), (State, Host.roomStatus.day));
        Send(Drawer, PlayerActionID.draw_ready);
        Assert.Equal(("1_2_1_board", true), (Rules.CurrentBoardID(), Rules.CurrentTopic().StartsWith("topic_1_2_")));
    }

    [Fact]
    public void The_first_player_to_answer_is_judged_by_the_drawer()
    {
        Start(30_000, settings => settings.b_sayAnswer = true);
        Send(Drawer, PlayerActionID.draw_ready);
        var drawer = Drawer;
        var one = Guessers[0];
        var other = Guessers[1];
        Send(one, PlayerActionID.draw_answer);
        Send(other, PlayerActionID.draw_answer);
        Assert.Equal(one.UID, other.Room.roomStatus.answering);

        // While the drawer thinks about the answer, the clock stops for all players.
        drawer.Do(room => room.SetSelfPlayerPause(true));
        table.Run(60);
        Assert.InRange(other.Room.TimeLeftForCurrentPlayer, 28_000, 30_000);

        Send(drawer, PlayerActionID.draw_answer_wrong, one.UID);
        drawer.Do(room => room.SetSelfPlayerPause(false));
        table.Run();
        Assert.Equal(("", one.UID), (Host.roomStatus.answering ?? "", other.Room.RoomEventTarget(EventID.draw_answer_wrong, -1)));

        Send(other, PlayerActionID.draw_answer);
        Assert.Equal(other.UID, one.Room.roomStatus.answering);
        Send(drawer, PlayerActionID.draw_score, other.UID);
        Assert.Equal((StateID.draw_start, 1, 1), (State, Host.PlayerInfo(other.UID).score2, Host.roomStatus.answers.Count));

        // If no player has guessed the word in time, the drawer isn't asked about it.
        Send(Drawer, PlayerActionID.draw_ready);
        table.Run(31);
        Assert.Equal(
            (StateID.draw_start, 3, DrawResult_Type.SKIP),
            (State, Host.roomStatus.day, Host.roomStatus.answers[^1].type));
    }

    [Theory]
    [InlineData(1), InlineData(2), InlineData(3), InlineData(4)]
    public void A_point_counts_once_if_the_host_disconnects_while_sending_it(int deliveredMessages)
    {
        Start(30_000);
        while (Drawer == seats[0])
        {
            Send(Drawer, PlayerActionID.draw_ready);
            Send(Drawer, PlayerActionID.draw_skip);
        }
        Send(Drawer, PlayerActionID.draw_ready);

        var drawer = Drawer;
        var guesser = Guessers[^1];
        drawer.Do(room => room.SetSelfPlayerAction(PlayerActionID.draw_score, guesser.UID));
        table.Network.DeliverAll();
        seats[0].Platform.RunFrame();
        for (var i = 0; i < deliveredMessages; i++)
            table.Network.DeliverNext();
        MemoryNetwork.Break(seats[0].Connection!);
        table.Run(3);

        var rules = new DrawRules(guesser.Room);
        Assert.Equal(
            (StateID.draw_start, 1, 1, 2),
            (drawer.Room.roomStatus.state,
                drawer.Room.PlayerInfo(drawer.UID).score,
                drawer.Room.PlayerInfo(guesser.UID).score2,
                rules.ScoreOf(drawer.UID) + rules.ScoreOf(guesser.UID)));
    }

    [Theory]
    [InlineData(StateID.draw_start, 0)]
    [InlineData(StateID.drawing, 1)]
    [InlineData(StateID.drawing_timeout, 1)]
    public void The_game_skips_only_the_current_turn_of_an_absent_drawer(StateID state, int answers)
    {
        Start(30_000);
        // The host disconnects in another test, so the host's turns are skipped here.
        while (Drawer == seats[0])
        {
            Send(Drawer, PlayerActionID.draw_ready);
            Send(Drawer, PlayerActionID.draw_skip);
            answers++;
        }

        var day = Host.roomStatus.day;
        if (state != StateID.draw_start)
            Send(Drawer, PlayerActionID.draw_ready);
        if (state == StateID.drawing_timeout)
            table.Run(31);
        Assert.Equal(state, State);

        // A drawer who returns in time can continue.
        var drawer = Drawer;
        var id = Host.ID;
        drawer.Do(room => room.Leave());
        table.Run(13);
        Assert.False(table.Wait(drawer.Do(room => room.JoinGame(GameID.draw, id))).failed);
        drawer.Do(room =>
        {
            room.selfPlayer.disconnected = false;
            room.UploadPlayer(room.selfPlayer);
        });
        table.Run(8);
        Assert.Equal((state, day, 0), (State, Host.roomStatus.day, Host.roomStatus.state_end));

        drawer.Do(room => room.Leave());
        table.Run(14);
        Assert.Equal((state, day), (State, Host.roomStatus.day));
        table.Run(2);
        Assert.Equal((StateID.draw_start, day + 1, answers), (State, Host.roomStatus.day, Host.roomStatus.answers.Count));
        Send(Drawer, PlayerActionID.draw_ready);
        Assert.Equal(StateID.drawing, State);

        // The host can also skip the absent drawer without waiting.
        if (Drawer == seats[0])
            return;
        Send(seats[0], PlayerActionID.draw_disconnect);
        Assert.Equal(StateID.drawing, State);
        Drawer.Do(room => room.Leave());
        table.Run();
        Send(seats[0], PlayerActionID.draw_disconnect);
        Assert.NotEqual(StateID.drawing, State);
    }

    /// <summary>The drawer is connected, but has left the table for a moment.</summary>
    [Fact]
    public void The_host_can_skip_an_inactive_drawer()
    {
        Start(-1);
        while (Drawer == seats[0])
            Send(Drawer, Drawer.Room.roomStatus.state == StateID.draw_start ? PlayerActionID.draw_ready : PlayerActionID.draw_skip);
        var day = Host.roomStatus.day;

        Send(seats[0], PlayerActionID.draw_disconnect);
        table.Run(14);
        Assert.Equal((StateID.draw_start, day), (State, Host.roomStatus.day));

        Send(Drawer, PlayerActionID.draw_ready);
        Assert.Equal((StateID.drawing, day), (State, Host.roomStatus.day));
        table.Run(16);
        Send(seats[0], PlayerActionID.draw_disconnect);
        Assert.True(State == StateID.draw_end || Host.roomStatus.day == day + 1);
        Assert.Equal(DrawResult_Type.DISCONNECT, Host.roomStatus.answers[^1].type);
    }

    [Fact]
    public void Another_device_becomes_the_host_if_the_drawing_host_disconnects()
    {
        Start(-1);
        while (Drawer != seats[0])
        {
            Send(Drawer, PlayerActionID.draw_ready);
            Send(Drawer, PlayerActionID.draw_score, Guessers[0].UID);
        }
        var day = Host.roomStatus.day;
        Send(Drawer, PlayerActionID.draw_ready);

        seats[0].Do(room => room.Leave());
        table.Run(20);
        seats = seats[1..];
        if (!Host.isHost)
            Array.Reverse(seats);

        Assert.Equal((true, day - 1), (Host.isHost, Host.d_playerInfos.Values.Sum(info => info.score)));
        Assert.True(State == StateID.draw_end || Host.roomStatus.day == day + 1);
    }

    void Start(int time, Action<Settings>? change = null, int ready = 3, int players = 3)
    {
        seats = table.OpenRoom(GameID.draw, WolfTable.PlayerNames(players)[1..]);
        foreach (var seat in seats[..ready])
        {
            seat.Do(room =>
            {
                room.selfPlayer.ready = true;
                room.UploadPlayer(room.selfPlayer);
            });
        }
        table.Run();

        seats[0].Do(room =>
        {
            room.settings.action_time = time;
            change?.Invoke(room.settings);
            room.UploadSettings(room.settings);
            room.StartGame();
        });
        table.Run();
    }

    void Send(Seat seat, PlayerActionID id, string? target = null, int times = 1)
    {
        for (var i = 0; i < times; i++)
            seat.Do(room => room.SetSelfPlayerAction(id, target));
        table.Run();
    }
}
