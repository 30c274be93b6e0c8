using Frolix.Games.Werewolf;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public class WolfNightTests
{
    const string Village = "wolf wolf wolf witch guardian hunter peasant peasant peasant";

    /// <summary>The vote of each wolf, and the result.</summary>
    [Theory]
    [InlineData("d d e", "d")]
    [InlineData("d empty empty", "empty")]
    [InlineData("d e empty", """{"d":[1],"e":[2],"empty":[3]}""")]
    [InlineData("d d ?", "d")]
    [InlineData("d e ?", "")]
    public void The_wolves_agree_on_a_victim_or_vote_again(string votes, string result)
    {
        using var game = new WolfTable(Village);
        game.RunUntil(StateID.night_wolf);
        game.Do("d", PlayerActionID.wolf_vote, "a");
        game.Do("e", PlayerActionID.wolf_confirm, "a");
        foreach (var (wolf, vote) in "abc".Zip(votes.Split(' ')))
            if (vote != "?")
                game.Do($"{wolf}", PlayerActionID.wolf_vote, vote);
        game.Run(0.3);

        if (result.StartsWith('{'))
        {
            Assert.Equal(result, game.Room.RoomEventTarget(EventID.wolf_resolve, -1));
            Assert.Equal((StateID.night_wolf, false), (game.State, game.Room.roomStatus.state_ended));
            game.DoAll("abc", PlayerActionID.wolf_vote, "f");
            result = "f";
        }

        Assert.Equal(!votes.Contains('?'), game.Room.roomStatus.state_ended);
        game.RunToStateEnd();
        Assert.Equal(result, game.Room.RoomEventTarget(EventID.wolf_kill, -1));
    }

    /// <summary>
    /// The wolves' victim, the witch's potion and the guardian's choice.
    /// The expected values are the dead players, and whether the hunter can shoot.
    /// </summary>
    [Theory]
    [InlineData("g", "", "", false, "g", false)]
    [InlineData("g", "heal g", "", false, "", false)]
    [InlineData("g", "", "g", false, "", false)]
    [InlineData("g", "heal g", "g", false, "g", false)]
    [InlineData("g", "heal g", "g", true, "", false)]
    [InlineData("i", "kill g", "", false, "gi", false)]
    [InlineData("f", "", "", false, "f", true)]
    [InlineData("f", "kill f", "", false, "f", false)]
    [InlineData("f", "kill f", "f", false, "f", false)]
    public void The_wolves_the_witch_and_the_guardian_decide_who_dies_at_night(
        string victim, string potion, string ward, bool survivesBoth, string dead, bool shoots)
    {
        using var game = new WolfTable(Village, settings => settings.b_preventSameGuardSamePotionKill = survivesBoth);
        game.RunUntil(StateID.night_wolf);
        game.DoAll("abc", PlayerActionID.wolf_vote, victim);
        game.RunUntil(StateID.night_witch);
        if (potion.Split(' ') is [var use, var patient])
            game.Do("d", Enum.Parse<PlayerActionID>($"witch_{use}"), patient);
        else
            game.Do("d", PlayerActionID.witch_skip, "");
        game.RunUntil(StateID.night_guardian);
        game.Do("e", ward.Length == 0 ? PlayerActionID.guardian_skip : PlayerActionID.guardian_guard, ward);

        game.RunUntil(StateID.day_start);
        Assert.Equal(dead, game.Dead);
        var outcome = dead.Length > 0 ? EventID.night_end : EventID.night_end_safe;
        Assert.Equal(string.Join(',', dead.ToCharArray()), game.Room.RoomEventTarget(outcome, 1));
        // Players who die in the first night have last words.
        foreach (var name in dead)
            game.RunUntil(StateID.last_word, game.Room.PID($"{name}"));
        game.RunUntil(StateID.day);
        Assert.Equal(shoots ? 1 : 0, game.TargetsOf(EventID.hunter_start).Length);
    }

    /// <summary>The role, its state, the player's action and the expected event.</summary>
    [Theory]
    [InlineData("witch", StateID.night_witch, PlayerActionID.witch_kill, EventID.witch_kill)]
    [InlineData("oracle", StateID.night_oracle, PlayerActionID.oracle_reveal, EventID.oracle_reveal)]
    [InlineData("guardian", StateID.night_guardian, PlayerActionID.guardian_guard, EventID.guardian_guard)]
    [InlineData("elder", StateID.night_elder, PlayerActionID.elder_mute, EventID.elder_mute)]
    public void Only_the_role_itself_acts_and_its_last_choice_counts(string role, StateID state, PlayerActionID action, EventID result)
    {
        using var game = new WolfTable($"wolf {role} peasant peasant");
        game.RunUntil(state);
        game.Do("a", action, "b");
        game.Do("c", action, "b");
        game.Do("b", action, "d", confirmed: false);
        game.Run(1);
        Assert.False(game.Room.roomStatus.state_ended);
        game.RunToStateEnd();
        Assert.Equal("d", game.Room.RoomEventTarget(result, -1));

        // A dead player's turn also takes some time, but has no effect.
        game.Info("b").is_dead = true;
        game.RunUntil(StateID.day_end);
        game.RunUntil(state);
        game.Do("b", action, "d");
        game.Run(4);
        Assert.False(game.Room.roomStatus.state_ended);
        game.Run(12);
        Assert.True(game.Room.roomStatus.state_ended);
        Assert.Equal("", game.Room.RoomEventTarget(result, -1));
    }

    [Fact]
    public void Each_potion_works_once_and_only_on_the_living()
    {
        using var game = new WolfTable("wolf witch peasant peasant peasant peasant hunter");
        (PlayerActionID, string, EventID)[] nights =
        [
            (PlayerActionID.witch_kill, "c", EventID.witch_kill),
            (PlayerActionID.witch_kill, "d", EventID.none),
            (PlayerActionID.witch_heal, "c", EventID.none),
            (PlayerActionID.witch_heal, "d", EventID.witch_heal),
            (PlayerActionID.witch_heal, "d", EventID.none),
        ];
        foreach (var (action, target, used) in nights)
        {
            game.RunUntil(StateID.night_witch);
            game.Do("b", action, target);
            game.RunToStateEnd();
            foreach (var id in new[] { EventID.witch_kill, EventID.witch_heal })
                Assert.Equal(id == used ? target : "", game.Room.RoomEventTarget(id, -1));
            game.RunUntil(StateID.day_end);
        }
        Assert.Equal("c", game.Dead);
    }

    [Fact]
    public void The_guardian_and_the_elder_remember_only_the_last_night()
    {
        using var game = new WolfTable("wolf guardian elder peasant peasant");
        foreach (var (ward, muted, isMuted) in new[] { ("d", "d", true), (null, "d", false), ("e", "d", true), ("e", "", false) })
        {
            game.RunUntil(StateID.night_guardian);
            if (ward != null)
                game.Do("b", PlayerActionID.guardian_guard, ward);
            game.RunUntil(StateID.night_elder);
            game.Do("c", PlayerActionID.elder_mute, muted);

            game.RunUntil(StateID.day);
            Assert.Equal((ward ?? "", isMuted), (game.Info("b").other, new WolfRules(game.Room).IsMuted("d")));
            game.RunUntil(StateID.day_end);
            Assert.False(new WolfRules(game.Room).IsMuted("d"));
        }
    }

    [Fact]
    public void The_gargoyle_kills_alone_once_it_is_the_last_wolf()
    {
        using var game = new WolfTable("wolf gargoyle peasant peasant peasant witch");
        Look("d", "c");
        Assert.Equal(
            ("", "c"),
            (game.Room.RoomEventTarget(EventID.gargoyle_kill, -1), game.Room.RoomEventTarget(EventID.gargoyle_reveal, -1)));

        game.RunUntil(StateID.day, -1);
        game.DoAll("bcde", PlayerActionID.day_vote, "a");
        game.RunUntil(StateID.day_end);

        Look("d", "c");
        Assert.Equal(
            ("d", "c"),
            (game.Room.RoomEventTarget(EventID.gargoyle_kill, -1), game.Room.RoomEventTarget(EventID.gargoyle_reveal, -1)));
        game.RunUntil(StateID.day);
        Assert.Equal("ad", game.Dead);

        void Look(string victim, string revealed)
        {
            game.RunUntil(StateID.night_gargoyle);
            game.Seat("b").Do(room => room.SetSelfPlayerAction(new PlayerAction
            {
                id = PlayerActionID.gargoyle,
                confirmed = true,
                next =
                [
                    new() { id = PlayerActionID.gargoyle_kill, target = victim },
                    new() { id = PlayerActionID.gargoyle_reveal, target = revealed },
                ],
            }));
            game.Run(0.3);
            Assert.True(game.Room.roomStatus.state_ended);
        }
    }

    [Fact]
    public void Lovers_die_together_as_long_as_the_day_lasts()
    {
        using var game = new WolfTable("wolf wolf cupid peasant peasant peasant peasant");
        foreach (var link in new[] { "d,e", "f" })
        {
            game.RunUntil(StateID.night_cupid);
            game.Do("c", PlayerActionID.cupid_link, link);

            game.RunUntil(StateID.night_cupid_confirm);
            var alive = string.Concat(game.Room.Alive().Select(info => info.uid));
            game.DoAll(alive[1..], PlayerActionID.cupid_confirm);
            Assert.False(game.Room.roomStatus.state_ended);
            game.DoAll("a", PlayerActionID.cupid_confirm);
            Assert.True(game.Room.roomStatus.state_ended);

            game.RunUntil(StateID.night_wolf);
            game.DoAll("ab", PlayerActionID.wolf_vote, link == "f" ? "f" : "e");
            game.RunUntil(StateID.day_start);
            Assert.Equal(link == "f" ? "def" : "de", game.Dead);
            Assert.Equal(EventID.cupid_kill, game.Info("d").trigger!.id);
            game.RunUntil(StateID.day_end);
        }
    }

    /// <summary>
    /// The others wait a limited time for absent wolves. The wolves who are present can change their votes until then.
    /// </summary>
    [Theory]
    [InlineData(-1)]
    [InlineData(300_000)]
    public void The_others_do_not_wait_forever_for_absent_wolves(int time)
    {
        using var game = new WolfTable("peasant wolf wolf wolf peasant witch peasant", settings =>
        {
            settings.action_time = time;
            settings.speak_time = -1;
        });
        game.RunUntil(StateID.night_wolf);
        game.Seat("d").Do(room => room.Leave());
        game.DoAll("b", PlayerActionID.wolf_vote, "a");
        game.Run(60);
        Assert.False(game.Room.roomStatus.state_ended);

        game.DoAll("c", PlayerActionID.wolf_vote, "e");
        game.Run(31);
        Assert.Equal("""{"a":[2],"e":[3]}""", game.Room.RoomEventTarget(EventID.wolf_resolve, -1));

        game.DoAll("bc", PlayerActionID.wolf_vote, "g");
        game.Run(29);
        Assert.False(game.Room.roomStatus.state_ended);
        game.Run(2);
        Assert.Equal("g", game.Room.RoomEventTarget(EventID.wolf_kill, -1));
    }

    [Fact]
    public void The_lover_of_a_dead_candidate_has_last_words_in_the_first_night()
    {
        using var game = new WolfTable(
            "wolf wolf cupid peasant peasant peasant",
            settings => settings.b_sheriff = settings.b_wolfSuicide = true);
        game.RunUntil(StateID.night_cupid);
        game.Do("c", PlayerActionID.cupid_link, "a,d");

        game.RunUntil(StateID.sheriff_enter);
        foreach (var name in "abcdef")
            game.Do($"{name}", PlayerActionID.sheriff_enter, number: name == 'a' ? 1 : 0);
        game.RunUntil(StateID.sheriff_speak, 1);
        game.DoAll("a", PlayerActionID.wolf_suicide);
        game.RunUntil(StateID.last_word, 4);
        Assert.Equal("ad", game.Dead);
    }

    /// <summary>
    /// The candidates, the candidates who remain after the speeches, and the votes of the others in both rounds.
    /// </summary>
    [Theory]
    [InlineData("", "", "", "", "")]
    [InlineData("abcde", "", "", "", "")]
    [InlineData("ab", "", "", "", "")]
    [InlineData("ab", "b", "", "", "b")]
    [InlineData("ab", "ab", "aab", "", "a")]
    [InlineData("ab", "ab", "ab", "bbb", "b")]
    [InlineData("ab", "ab", "ab", "ab", "")]
    public void The_candidates_and_the_votes_decide_who_becomes_sheriff(
        string standing, string staying, string votes, string runOff, string sheriff)
    {
        using var game = new WolfTable("wolf peasant peasant peasant witch", settings => settings.b_sheriff = true);
        game.RunUntil(StateID.sheriff_enter);
        foreach (var name in "abcde")
            game.Do($"{name}", PlayerActionID.sheriff_enter, number: standing.Contains(name) ? 1 : 0);
        game.Run();

        Round(
            StateID.sheriff_speak, PlayerActionID.sheriff_next,
            StateID.sheriff_vote, PlayerActionID.sheriff_vote, votes);
        Round(
            StateID.sheriff_resolve_speak, PlayerActionID.sheriff_resolve_next,
            StateID.sheriff_resolve_vote, PlayerActionID.sheriff_resolve_vote, runOff);
        game.RunUntil(StateID.day_start);
        Assert.Equal(sheriff, game.Room.roomStatus.sheriff);

        void Round(StateID speak, PlayerActionID stay, StateID vote, PlayerActionID ballot, string choices)
        {
            if (game.State != speak)
                return;
            // Each candidate decides at the end of the speech whether to remain.
            while (game.State == speak)
            {
                if (game.Room.UID(game.Room.roomStatus.pid) is var speaker && staying.Contains(speaker))
                    game.Do(speaker, stay);
                game.RunToStateEnd();
                game.Run(3);
            }

            if (choices.Length == 0)
                return;
            game.RunUntil(vote);
            foreach (var (voter, choice) in "cde".Zip(choices))
                game.Do($"{voter}", ballot, $"{choice}");
            game.RunToStateEnd();
            game.Run(9);
        }
    }
}
