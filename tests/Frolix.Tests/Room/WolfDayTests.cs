using Frolix.Games.Werewolf;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public class WolfDayTests
{
    /// <summary>
    /// All players vote at the same time, and "-" is an abstention.
    /// The expected values are the graph of the votes, the outcome, and the dead player after a run-off.
    /// </summary>
    [Theory]
    [InlineData("b b b b - -", "", """{"b":[1,2,3,4],"":[5,6]}""", EventID.day_kill, "b")]
    [InlineData("- - - - - -", "", """{"":[1,2,3,4,5,6]}""", EventID.day_skip, "")]
    [InlineData("b c d e f a", "", """{"b":[1],"c":[2],"d":[3],"e":[4],"f":[5],"a":[6]}""", EventID.day_draw_all, "")]
    [InlineData("f f f b b b", "b ? - b b ?", """{"f":[1,2,3],"b":[4,5,6]}""", EventID.day_draw, "b")]
    [InlineData("f f f b b b", "b f - - - f", """{"f":[1,2,3],"b":[4,5,6]}""", EventID.day_draw, "b")]
    [InlineData("f f f b b b", "b ? f - - ?", """{"f":[1,2,3],"b":[4,5,6]}""", EventID.day_draw, "")]
    [InlineData("f f f b b b", "a ? a a a ?", """{"f":[1,2,3],"b":[4,5,6]}""", EventID.day_draw, "")]
    [InlineData("f f x b - ?", "", """{"f":[1,2],"b":[4],"":[5,6]}""", EventID.day_kill, "f")]
    public void The_player_with_the_most_votes_is_executed(
        string votes, string runOff, string graph, EventID outcome, string dead)
    {
        using var game = new WolfTable("wolf peasant peasant peasant witch wolf");
        game.RunUntil(StateID.day, -1);
        game.DoAll("a", PlayerActionID.day_vote, "c");
        Vote(game, PlayerActionID.day_vote, votes);
        Assert.Equal(!votes.Contains('?'), game.Room.roomStatus.state_ended);
        game.RunToStateEnd();
        var result = game.Room.RoomEvent(EventID.day_result, -1)!;
        Assert.Equal((graph, outcome), (result.target, result.next!.id));

        if (runOff.Length > 0)
        {
            foreach (var speaker in new[] { 2, 6 })
            {
                game.RunUntil(StateID.day_resolve, speaker);
                game.Do("a", PlayerActionID.resolve_speak_confirm);
                game.Run(5);
                Assert.Equal(speaker, game.Room.roomStatus.pid);
                game.Do(game.Room.UID(speaker), PlayerActionID.resolve_speak_confirm);
            }
            game.RunUntil(StateID.day_resolve, -1);
            Vote(game, PlayerActionID.resolve_vote, runOff);
            Assert.True(game.Room.roomStatus.state_ended);
        }

        game.RunUntil(StateID.day_end);
        Assert.Equal(dead, game.Dead);
        Assert.Equal(dead.Select(name => $"{name}"), game.TargetsOf(EventID.last_word_start));
        game.RunUntil(StateID.night_wolf);
        Assert.Equal(dead, new WolfRules(game.Room).GetTarget_NightGravekeeper());
    }

    [Fact]
    public void Everybody_living_speaks_once_and_the_first_a_little_longer()
    {
        using var game = new WolfTable("wolf elder peasant peasant peasant");
        game.RunUntil(StateID.night_elder);
        game.Do("b", PlayerActionID.elder_mute, "c");

        game.RunUntil(StateID.day);
        var order = new WolfRules(game.Room).RoomTargetsInOrder();
        Assert.Equal([1, 2, 3, 4, 5], order.Order());
        foreach (var seat in order)
        {
            game.RunUntil(StateID.day, seat);
            Assert.Equal(seat == order[0], game.Room.roomStatus.extra_round_time > 0);
            game.Do(seat == 1 ? "b" : "a", PlayerActionID.day_speak_confirm);
            game.Run();
            Assert.False(game.Room.roomStatus.state_ended);

            if (seat != 3)
                game.Do(game.Room.UID(seat), PlayerActionID.day_speak_confirm);
            game.Run();
            Assert.Equal(seat != 3, game.Room.roomStatus.state_ended);
            game.RunToStateEnd();
        }
        Assert.Single(game.TargetsOf(EventID.day_vote));
    }

    /// <summary>The knight's target, and the player who dies immediately.</summary>
    [Theory]
    [InlineData("a", "a", "bad")]
    [InlineData("c", "b", "good")]
    [InlineData("c", "b", "good", true)]
    public void A_knight_who_has_revealed_fights_once(string target, string dead, string shownRole, bool isLast = false)
    {
        using var game = new WolfTable($"wolf knight peasant peasant wolf {(isLast ? "peasant" : "witch")}");
        game.RunUntil(StateID.day, 2);
        game.DoAll("b", PlayerActionID.knight_spot, target);
        Assert.Equal("", game.Dead);

        game.DoAll("b", PlayerActionID.knight_reveal);
        // The fight has no time limit.
        game.Run(60);
        Assert.Equal((2, JobID.knight), (game.Room.roomStatus.pid, game.Info("b").reveal));

        game.DoAll("b", PlayerActionID.knight_spot, target);
        Assert.Equal((dead, shownRole), (game.Dead, $"{game.Info(target).reveal}"));
        game.DoAll("b", PlayerActionID.knight_spot, "d");
        Assert.Equal(dead, game.Dead);

        if (isLast)
        {
            // All special roles are dead.
            game.RunUntil(StateID.wolf_win);
            return;
        }
        game.RunUntil(StateID.day_end);
        // The day continues only if the knight has lost the fight.
        Assert.Equal(dead == "b" ? 1 : 0, game.TargetsOf(EventID.day_result).Length);
    }

    [Theory]
    [InlineData(10_000, 11)]
    [InlineData(-1, 31)]
    public void A_knight_who_reveals_and_disconnects_does_not_stop_the_day(int time, double wait)
    {
        using var game = new WolfTable(
            "wolf knight peasant peasant",
            settings => settings.speak_time = settings.action_time = time);
        for (var i = 0; i < 4000 && game.Room.roomStatus is not { state: StateID.day, pid: 2, state_ended: false }; i++)
        {
            // Without a time limit, the players have to act, or the state would never end.
            game.Do("a", game.State == StateID.night_wolf ? PlayerActionID.wolf_vote : PlayerActionID.day_speak_confirm, "empty");
            game.Do("c", PlayerActionID.day_speak_confirm);
            game.Do("d", PlayerActionID.day_speak_confirm);
            game.Run();
        }

        game.Run();
        game.DoAll("b", PlayerActionID.knight_reveal);
        game.Run(15);
        game.Seat("b").Do(room => room.Leave());
        game.Run(wait);
        Assert.NotEqual((2, false), (game.Room.roomStatus.pid, game.Room.roomStatus.state_ended));
    }

    [Fact]
    public void The_others_wait_half_a_minute_for_an_absent_speaker_and_then_only_a_moment()
    {
        using var game = new WolfTable(
            "wolf peasant peasant peasant witch",
            settings => settings.speak_time = settings.action_time = 90_000);
        var id = game.Room.ID;
        game.RunUntil(StateID.day, 2);
        game.Seat("b").Do(room => room.Leave());
        game.Run(15);

        // A player who has returned gets the whole time again, and all players see this time.
        game.Seat("b").Do(room => room.JoinGame(GameID.wolf, id));
        game.Run(20);
        Assert.InRange(ClockOf("c"), 54_000, 70_000);

        game.Seat("b").Do(room => room.Leave());
        game.Run(20);
        Assert.InRange(ClockOf("c"), 9_000, 10_500);
        Assert.False(game.Room.roomStatus.state_ended);
        game.Run(11);
        Assert.True(game.Room.roomStatus.state_ended);

        game.RunUntil(StateID.day, -1);
        game.DoAll("acde", PlayerActionID.day_vote, "");
        game.Run(2);
        Assert.False(game.Room.roomStatus.state_ended);
        game.Run(1);
        Assert.True(game.Room.roomStatus.state_ended);

        long ClockOf(string name) => game.Seat(name).Do(room => room.TimeLeftFor(room.settings.speak_time));
    }

    [Theory]
    [InlineData(true, "a")]
    [InlineData(false, "")]
    public void A_wolf_can_end_the_day_by_suicide(bool allowed, string dead)
    {
        using var game = new WolfTable("wolf wolf peasant peasant witch", settings => settings.b_wolfSuicide = allowed);
        game.RunUntil(StateID.day, 1);
        game.DoAll("b", PlayerActionID.wolf_suicide);
        game.DoAll("a", PlayerActionID.wolf_suicide);
        game.DoAll("a", PlayerActionID.wolf_suicide);
        Assert.Equal(dead, game.Dead);
        game.RunUntil(StateID.day_end);
        Assert.Equal(allowed ? 0 : 1, game.TargetsOf(EventID.day_result).Length);
    }

    /// <summary>
    /// The hunter is executed and shoots the wolf lady.
    /// The player whom she has charmed dies with her, and so does that player's lover.
    /// </summary>
    [Fact]
    public void A_death_can_cause_others()
    {
        using var game = new WolfTable("hunter wolf_lady peasant cupid peasant peasant wolf wolf");
        game.RunUntil(StateID.night_cupid);
        game.Do("d", PlayerActionID.cupid_link, "c,e");
        game.RunUntil(StateID.night_wolf_lady);
        game.Do("b", PlayerActionID.wolf_lady_charm, "c");

        game.RunUntil(StateID.day, -1);
        game.DoAll("bcdefgh", PlayerActionID.day_vote, "a");
        game.RunUntil(StateID.last_word, 1);
        game.Do("a", PlayerActionID.last_word_confirm);
        game.RunUntil(StateID.hunter, 1);
        game.Do("g", PlayerActionID.hunter_kill, "d");
        game.Do("a", PlayerActionID.hunter_kill, "b");

        game.RunUntil(StateID.day_end);
        Assert.Equal("abce", game.Dead);
        Assert.Equal(["c"], game.TargetsOf(EventID.wolf_lady_kill));
        Assert.Equal(["e"], game.TargetsOf(EventID.cupid_kill));
        Assert.Equal(["a"], game.TargetsOf(EventID.last_word_start));
    }

    [Fact]
    public void Players_linked_to_an_executed_player_die_too()
    {
        using var game = new WolfTable("peasant wolf_lady hunter cupid peasant peasant wolf wolf");
        game.RunUntil(StateID.night_cupid);
        game.Do("d", PlayerActionID.cupid_link, "c,e");
        game.RunUntil(StateID.night_wolf_lady);
        game.Do("b", PlayerActionID.wolf_lady_charm, "c");

        game.RunUntil(StateID.day, -1);
        game.DoAll("acdefgh", PlayerActionID.day_vote, "b");
        game.RunToStateEnd();
        Assert.Equal(("bce", "b,c,e"), (game.Dead, game.Room.roomStatus.trigger!.next!.target));

        game.RunUntil(StateID.day_end);
        Assert.Equal(("bce", 0), (game.Dead, game.TargetsOf(EventID.hunter_start).Length));
        // The logs of all players contain all of the dead, not only the host's log.
        Assert.Equal("b,c,e", game.Seat("h").Room.roomEvents.Single(e => e.id == EventID.day_result).next!.target);
    }

    /// <summary>The players who die, in this order, and the winners.</summary>
    [Theory]
    [InlineData("wolf peasant peasant witch", false, "a", StateID.peasant_win)]
    [InlineData("wolf peasant peasant witch", false, "bc", StateID.wolf_win)]
    [InlineData("wolf peasant peasant witch", false, "d", StateID.wolf_win)]
    [InlineData("wolf peasant peasant witch", true, "d", StateID.none)]
    [InlineData("wolf peasant peasant witch", true, "dbc", StateID.wolf_win)]
    [InlineData("wolf peasant peasant witch", false, "bca", StateID.wolf_win)]
    [InlineData("wolf peasant peasant witch", false, "bac", StateID.peasant_win)]
    [InlineData("wolf peasant peasant peasant", false, "bc", StateID.none)]
    [InlineData("wolf peasant peasant peasant", false, "bcd", StateID.wolf_win)]
    [InlineData("white_wolf gargoyle witch oracle", false, "a", StateID.none)]
    [InlineData("white_wolf gargoyle witch oracle", false, "acb", StateID.peasant_win)]
    public void The_first_decisive_death_determines_the_winner(string roles, bool killAll, string dead, StateID winner)
    {
        using var game = new WolfTable(roles, settings => settings.b_killAll = killAll);
        game.RunUntil(StateID.night_wolf);
        game.Seat("a").Do(room =>
        {
            foreach (var name in dead)
                new WolfRules(room).SetIsDead(room.PlayerInfo($"{name}"));
            Assert.Equal(winner != StateID.none, new WolfRules(room).CheckWinCondition());
            Assert.Equal(winner == StateID.none ? StateID.night_wolf : winner, room.roomStatus.state);
        });
    }

    static void Vote(WolfTable game, PlayerActionID id, string votes)
    {
        foreach (var (voter, vote) in WolfTable.PlayerNames(6).Zip(votes.Split(' ')))
            if (vote != "?")
                game.Do(voter, id, vote == "-" ? "" : vote);
        game.Run();
    }
}
