using Frolix.Games.Werewolf;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public class WolfDayTests
{
    /// <summary>All vote at once, "-" for nobody; then what the run-off does, and who is dead in the evening.</summary>
    [Theory]
    [InlineData("b b b b - -", "", """{"b":[1,2,3,4],"":[5,6]}""", EventID.day_kill, "b")]
    [InlineData("- - - - - -", "", """{"":[1,2,3,4,5,6]}""", EventID.day_skip, "")]
    [InlineData("b c d e f a", "", """{"b":[1],"c":[2],"d":[3],"e":[4],"f":[5],"a":[6]}""", EventID.day_draw_all, "")]
    [InlineData("f f f b b b", "b ? - b b ?", """{"f":[1,2,3],"b":[4,5,6]}""", EventID.day_draw, "b")]
    [InlineData("f f f b b b", "b f - - - f", """{"f":[1,2,3],"b":[4,5,6]}""", EventID.day_draw, "b")]
    [InlineData("f f f b b b", "b ? f - - ?", """{"f":[1,2,3],"b":[4,5,6]}""", EventID.day_draw, "")]
    [InlineData("f f f b b b", "a ? a a a ?", """{"f":[1,2,3],"b":[4,5,6]}""", EventID.day_draw, "")]
    [InlineData("f f x b - ?", "", """{"f":[1,2],"b":[4],"":[5,6]}""", EventID.day_kill, "f")]
    public void A_vote_executes_the_one_most_are_for(string votes, string runOff, string graph, EventID outcome, string dead)
    {
        using var game = new WolfTable("wolf peasant peasant peasant witch wolf");
        game.Until(StateID.day, -1);
        game.All("a", PlayerActionID.day_vote, "c");
        Vote(game, PlayerActionID.day_vote, votes);
        Assert.Equal(!votes.Contains('?'), game.Room.roomStatus.state_ended);
        game.End();
        var result = game.Room.RoomEvent(EventID.day_result, -1)!;
        Assert.Equal((graph, outcome), (result.target, result.next!.id));

        if (runOff.Length > 0)
        {
            foreach (var speaker in new[] { 2, 6 })
            {
                game.Until(StateID.day_resolve, speaker);
                game.Do("a", PlayerActionID.resolve_speak_confirm);
                game.Run(5);
                Assert.Equal(speaker, game.Room.roomStatus.pid);
                game.Do(game.Room.UID(speaker), PlayerActionID.resolve_speak_confirm);
            }
            game.Until(StateID.day_resolve, -1);
            Vote(game, PlayerActionID.resolve_vote, runOff);
            Assert.True(game.Room.roomStatus.state_ended);
        }

        game.Until(StateID.day_end);
        Assert.Equal(dead, game.Dead);
        Assert.Equal(dead.Select(name => $"{name}"), game.Told(EventID.last_word_start));
        game.Until(StateID.night_wolf);
        Assert.Equal(dead, new WolfRules(game.Room).GetTarget_NightGravekeeper());
    }

    [Fact]
    public void Everybody_living_speaks_once_and_the_first_a_little_longer()
    {
        using var game = new WolfTable("wolf elder peasant peasant peasant");
        game.Until(StateID.night_elder);
        game.Do("b", PlayerActionID.elder_mute, "c");

        game.Until(StateID.day);
        var order = new WolfRules(game.Room).RoomTargetsInOrder();
        Assert.Equal([1, 2, 3, 4, 5], order.Order());
        foreach (var seat in order)
        {
            game.Until(StateID.day, seat);
            Assert.Equal(seat == order[0], game.Room.roomStatus.extra_round_time > 0);
            game.Do(seat == 1 ? "b" : "a", PlayerActionID.day_speak_confirm);
            game.Run();
            Assert.False(game.Room.roomStatus.state_ended);

            if (seat != 3)
                game.Do(game.Room.UID(seat), PlayerActionID.day_speak_confirm);
            game.Run();
            Assert.Equal(seat != 3, game.Room.roomStatus.state_ended);
            game.End();
        }
        Assert.Single(game.Told(EventID.day_vote));
    }

    /// <summary>Whom the knight fights, and who is dead at once.</summary>
    [Theory]
    [InlineData("a", "a", "bad")]
    [InlineData("c", "b", "good")]
    [InlineData("c", "b", "good", true)]
    public void A_knight_who_has_revealed_fights_once(string target, string dead, string shown, bool isLast = false)
    {
        using var game = new WolfTable($"wolf knight peasant peasant wolf {(isLast ? "peasant" : "witch")}");
        game.Until(StateID.day, 2);
        game.All("b", PlayerActionID.knight_spot, target);
        Assert.Equal("", game.Dead);

        game.All("b", PlayerActionID.knight_reveal);
        // Time does not press a fight.
        game.Run(60);
        Assert.Equal((2, JobID.knight), (game.Room.roomStatus.pid, game.Info("b").reveal));

        game.All("b", PlayerActionID.knight_spot, target);
        Assert.Equal((dead, shown), (game.Dead, $"{game.Info(target).reveal}"));
        game.All("b", PlayerActionID.knight_spot, "d");
        Assert.Equal(dead, game.Dead);

        if (isLast)
        {
            // Nobody is left of the gifted.
            game.Until(StateID.wolf_win);
            return;
        }
        game.Until(StateID.day_end);
        // Only a lost fight leaves the day to the others.
        Assert.Equal(dead == "b" ? 1 : 0, game.Told(EventID.day_result).Length);
    }

    [Theory]
    [InlineData(10_000, 11)]
    [InlineData(-1, 31)]
    public void A_knight_who_reveals_and_goes_does_not_hold_the_day(int time, double wait)
    {
        using var game = new WolfTable(
            "wolf knight peasant peasant",
            settings => settings.speak_time = settings.action_time = time);
        for (var i = 0; i < 4000 && game.Room.roomStatus is not { state: StateID.day, pid: 2, state_ended: false }; i++)
        {
            // Without a time limit somebody has to do something.
            game.Do("a", game.State == StateID.night_wolf ? PlayerActionID.wolf_vote : PlayerActionID.day_speak_confirm, "empty");
            game.Do("c", PlayerActionID.day_speak_confirm);
            game.Do("d", PlayerActionID.day_speak_confirm);
            game.Run();
        }

        game.Run();
        game.All("b", PlayerActionID.knight_reveal);
        game.Run(15);
        game.Seat("b").Do(room => room.Leave());
        game.Run(wait);
        Assert.NotEqual((2, false), (game.Room.roomStatus.pid, game.Room.roomStatus.state_ended));
    }

    [Fact]
    public void An_empty_chair_costs_half_a_minute_of_a_long_turn_and_a_moment_from_then_on()
    {
        using var game = new WolfTable(
            "wolf peasant peasant peasant witch",
            settings => settings.speak_time = settings.action_time = 90_000);
        var id = game.Room.ID;
        game.Until(StateID.day, 2);
        game.Seat("b").Do(room => room.Leave());
        game.Run(15);

        // Who is back has the own time again, and everybody sees so.
        game.Seat("b").Do(room => room.JoinGame(GameID.wolf, id));
        game.Run(20);
        Assert.InRange(ClockOf("c"), 54_000, 70_000);

        game.Seat("b").Do(room => room.Leave());
        game.Run(20);
        Assert.InRange(ClockOf("c"), 9_000, 10_500);
        Assert.False(game.Room.roomStatus.state_ended);
        game.Run(11);
        Assert.True(game.Room.roomStatus.state_ended);

        game.Until(StateID.day, -1);
        game.All("acde", PlayerActionID.day_vote, "");
        game.Run(2);
        Assert.False(game.Room.roomStatus.state_ended);
        game.Run(1);
        Assert.True(game.Room.roomStatus.state_ended);

        long ClockOf(string name) => game.Seat(name).Do(room => room.TimeLeftFor(room.settings.speak_time));
    }

    [Theory]
    [InlineData(true, "a")]
    [InlineData(false, "")]
    public void A_wolf_may_end_the_day_with_itself(bool allowed, string dead)
    {
        using var game = new WolfTable("wolf wolf peasant peasant witch", settings => settings.b_wolfSuicide = allowed);
        game.Until(StateID.day, 1);
        game.All("b", PlayerActionID.wolf_suicide);
        game.All("a", PlayerActionID.wolf_suicide);
        game.All("a", PlayerActionID.wolf_suicide);
        Assert.Equal(dead, game.Dead);
        game.Until(StateID.day_end);
        Assert.Equal(allowed ? 0 : 1, game.Told(EventID.day_result).Length);
    }

    /// <summary>The hunter is executed and shoots the wolf lady, who takes her charmed one along, who was in love.</summary>
    [Fact]
    public void Deaths_follow_from_deaths()
    {
        using var game = new WolfTable("hunter wolf_lady peasant cupid peasant peasant wolf wolf");
        game.Until(StateID.night_cupid);
        game.Do("d", PlayerActionID.cupid_link, "c,e");
        game.Until(StateID.night_wolf_lady);
        game.Do("b", PlayerActionID.wolf_lady_charm, "c");

        game.Until(StateID.day, -1);
        game.All("bcdefgh", PlayerActionID.day_vote, "a");
        game.Until(StateID.last_word, 1);
        game.Do("a", PlayerActionID.last_word_confirm);
        game.Until(StateID.hunter, 1);
        game.Do("g", PlayerActionID.hunter_kill, "d");
        game.Do("a", PlayerActionID.hunter_kill, "b");

        game.Until(StateID.day_end);
        Assert.Equal("abce", game.Dead);
        Assert.Equal(["c"], game.Told(EventID.wolf_lady_kill));
        Assert.Equal(["e"], game.Told(EventID.cupid_kill));
        Assert.Equal(["a"], game.Told(EventID.last_word_start));
    }

    [Fact]
    public void Who_is_bound_to_the_executed_dies_with_them()
    {
        using var game = new WolfTable("peasant wolf_lady hunter cupid peasant peasant wolf wolf");
        game.Until(StateID.night_cupid);
        game.Do("d", PlayerActionID.cupid_link, "c,e");
        game.Until(StateID.night_wolf_lady);
        game.Do("b", PlayerActionID.wolf_lady_charm, "c");

        game.Until(StateID.day, -1);
        game.All("acdefgh", PlayerActionID.day_vote, "b");
        game.End();
        Assert.Equal(("bce", "b,c,e"), (game.Dead, game.Room.roomStatus.trigger!.next!.target));

        game.Until(StateID.day_end);
        Assert.Equal(("bce", 0), (game.Dead, game.Told(EventID.hunter_start).Length));
        // Everybody's log knows all of them, not only the host's.
        Assert.Equal("b,c,e", game.Seat("h").Room.roomEvents.Single(e => e.id == EventID.day_result).next!.target);
    }

    /// <summary>Who dies, in this order, and who has won then.</summary>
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
    public void The_first_death_that_decides_it_counts(string roles, bool killAll, string dead, StateID winner)
    {
        using var game = new WolfTable(roles, settings => settings.b_killAll = killAll);
        game.Until(StateID.night_wolf);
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
        foreach (var (voter, vote) in WolfTable.Names(6).Zip(votes.Split(' ')))
            if (vote != "?")
                game.Do(voter, id, vote == "-" ? "" : vote);
        game.Run();
    }
}
