using Frolix.Devtools;
using Frolix.Room;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public class RulesFrameTests
{
    /// <summary>Each story names the dead players by their seats: 1 hunter, 2 wolf king, 3 wolf lady, 4 and 5 lovers.</summary>
    [Theory]
    [InlineData("", StateID.day, StateID.day_end, -1)]
    [InlineData("1", StateID.day, StateID.hunter, 1)]
    [InlineData("1 poisoned", StateID.day, StateID.day_end, -1)]
    [InlineData("1 2 last words", StateID.day, StateID.last_word, 2)]
    [InlineData("2 3", StateID.day, StateID.wolf_king, 2)]
    [InlineData("3", StateID.day, StateID.wolf_lady_kill, 3)]
    [InlineData("5", StateID.day, StateID.cupid_kill, 4)]
    [InlineData("1", StateID.night_end, StateID.day_end, -1)]
    public void The_consequences_of_deaths_come_before_the_next_state(string story, StateID from, StateID next, int seat)
    {
        using var table = new Table();
        var a = table.OpenRoom(GameID.wolf)[0];
        a.Do(room =>
        {
            JobID[] jobs = [JobID.hunter, JobID.wolf_king, JobID.wolf_lady, JobID.peasant, JobID.oracle];
            for (var pid = 1; pid <= jobs.Length; pid++)
            {
                room.UploadPlayerInfo(new()
                {
                    uid = $"p{pid}",
                    pid = pid,
                    job = jobs[pid - 1],
                    is_dead = story.Contains($"{pid}"),
                    trigger = story.Contains("poisoned") ? new() { id = EventID.witch_kill } : null,
                    last_word = pid == 2 && story.Contains("last words"),
                    other = "p4",
                });
            }

            var status = room.roomStatus;
            status.cupid_link_1 = "p4";
            status.cupid_link_2 = "p5";
            status.gameLoop = [StateID.choose_card, StateID.day_end];
            status.state = from;
            status.i_gameLoop = -1;
            status.day = 2;
            new GameDirector(room).Next();
            Assert.Equal((next, seat), (room.roomStatus.state, room.roomStatus.pid));
        });
    }

    [Fact]
    public void A_scheduled_state_begins_on_time_even_with_a_new_host()
    {
        using var table = new Table();
        var (a, b) = table.OpenRoom(GameID.mastermind, "b") is [var one, var two] ? (one, two) : default;
        a.Do(room => room.StartGame());
        table.Run();
        b.Do(room => room.SetSelfPlayerAction(PlayerActionID.day_vote, "x"));
        table.Run();
        a.Do(room => new GameDirector(room).EnterIn(
            2.5f, StateID.mastermind_end, new() { id = EventID.mastermind_end }, 3, "target", delay: 1.5f));
        table.Run(1);
        Assert.Equal((true, 3000), (b.Room.roomStatus.state_ended, b.Do(room => room.TimeLeft)), TimeIsNear);

        a.Do(room => room.Leave());
        table.Run(2.7);
        Assert.Equal(StateID.mastermind_playing, b.Room.roomStatus.state);
        table.Run(0.5);
        var status = b.Room.roomStatus;
        Assert.Equal(
            (StateID.mastermind_end, StatusID.mastermind_end, 3, "target", EventID.mastermind_end),
            (status.state, status.status, status.pid, status.target, status.trigger!.id));
        Assert.Equal(PlayerActionID.none, b.Room.selfPlayerAction.id);
    }

    /// <summary>
    /// The host receives a vote only after it has begun the next vote, or has repeated the same one after a tie.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_action_sent_before_the_host_requested_new_actions_is_ignored_everywhere(bool tie)
    {
        using var table = new Table();
        var (a, b) = table.OpenRoom(GameID.mastermind, "b") is [var one, var two] ? (one, two) : default;
        a.Do(room => room.StartGame());
        table.Run();

        a.IsSlow = true;
        Vote("old");
        a.Do(room =>
        {
            if (tie)
                new GameDirector(room).ClearActions();
            else
                new GameDirector(room).Enter(room.roomStatus.state);
        });
        a.IsSlow = false;
        a.Receive();
        table.Run();
        Assert.All([a, b], seat => Assert.Equal(PlayerActionID.none, seat.Room.PlayerAction("b")!.id));

        Vote("new");
        Assert.All([a, b], seat => Assert.Equal("new", seat.Room.PlayerAction("b")!.target));

        void Vote(string target)
        {
            b.Do(room => room.SetSelfPlayerAction(PlayerActionID.day_vote, target));
            table.Run();
        }
    }

    /// <summary>The status may come from another device, so its loop may contain anything.</summary>
    [Theory]
    [InlineData(GameID.mastermind, StateID.mastermind_end)]
    [InlineData(GameID.wolf, StateID.early_end, StateID.choose_seat, StateID.choose_card)]
    [InlineData(GameID.wolf, StateID.day, StateID.choose_seat, StateID.day)]
    public void A_loop_without_a_possible_state_ends_the_game(GameID game, StateID next, params StateID[] loop)
    {
        using var table = new Table();
        table.OpenRoom(game)[0].Do(room =>
        {
            room.roomStatus.gameLoop = [.. loop];
            room.roomStatus.i_gameLoop = int.MinValue;
            room.roomStatus.day = 2;
            new GameDirector(room).Next();
            Assert.Equal(next, room.roomStatus.state);
        });
    }

    [Fact]
    public void Clients_receive_only_the_first_event_of_a_chain()
    {
        using var table = new Table();
        var (a, b) = table.OpenRoom(GameID.wolf, "b") is [var one, var two] ? (one, two) : default;
        a.Do(room =>
        {
            room.roomStatus.day = 3;
            room.UploadRoomStatus(room.roomStatus);
            room.UploadRoomEvent(EventID.day_result, "votes", room.CreateRoomEvent(EventID.day_kill, "b", null));
        });
        table.Run();
        Assert.Equal("b", a.Room.RoomEventTarget(EventID.day_kill, -1));
        Assert.Equal("", b.Room.RoomEventTarget(EventID.day_kill, -1));
        Assert.Equal("b", b.Room.RoomEvent(EventID.day_result, 3)?.next?.target);
    }

    [Fact]
    public void Every_timing_of_the_rules_has_a_value()
    {
        using var table = new Table();
        using var app = table.AddSeat("a").Platform.Enter();
        WolfRoom.InitConstants("../hk");
        string[] timings =
        [
            "night_1_ready", "witch_min_time_elapse", "day_vote_end_skip",
            "sheriff_speak_end", "draw_phone_draw_extra", "rummi_extra_time",
        ];
        Assert.All(timings, key => Assert.True(WolfRoom.k(key) > 0));
        Assert.Equal(0, WolfRoom.k("no such key"));
    }

    static bool TimeIsNear((bool Ended, long Time) a, (bool Ended, long Time) b) =>
        a.Ended == b.Ended && Math.Abs(a.Time - b.Time) < 50;
}
