using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public class WolfAbsenceTests
{
    /// <summary>
    /// A wolf, a witch and an oracle leave in the first night, and the others act as soon as they can, for two days.
    /// At night, the turns of the absent players still take the usual time.
    /// Otherwise all players at the table would know their roles.
    /// This also applies if they have only lost the connection.
    /// </summary>
    [Theory]
    [InlineData(30_000, true)]
    [InlineData(-1, true)]
    [InlineData(-1, false)]
    public void Turns_of_absent_players_take_the_usual_time(int time, bool onPurpose)
    {
        using var game = new WolfTable(
            "wolf wolf witch oracle guardian peasant peasant",
            settings => settings.action_time = settings.speak_time = time);
        game.RunUntil(StateID.night_wolf);
        foreach (var player in "bcd")
        {
            game.Seat($"{player}").Do(room =>
            {
                room.SetTakesPart(!onPurpose);
                room.Leave();
            });
        }

        while (game.Room.roomStatus.day < 3 || game.State != StateID.night_guardian)
        {
            var status = game.Room.roomStatus;
            var from = status.state_start;
            var (minTime, maxTime) = status.state switch
            {
                StateID.night_wolf => (22, 25),
                StateID.night_witch => (17, 20),
                StateID.night_oracle => (15, 18),
                // The first speaker is random.
                StateID.day when status.pid == -1 => (0, 12),
                StateID.day when status.extra_round_time > 0 => (0, 10),
                StateID.day => (0, 5),
                _ => (0, 60),
            };

            while (status.state_start == from)
            {
                foreach (var player in "aefg")
                    game.Do($"{player}", Choice(status), status.state == StateID.night_wolf ? "empty" : "");
                game.Run(.5);
            }
            Assert.InRange((status.state_start - from) / 1000.0, minTime - .3, maxTime + .3);
        }
    }

    /// <param name="absentTime">Seconds of her turn for which the witch is absent. The others wait for 14.</param>
    [Theory]
    [InlineData(10)]
    [InlineData(12.5)]
    public void A_witch_who_reconnects_keeps_her_turn(double absentTime)
    {
        using var game = new WolfTable("wolf witch peasant peasant", settings => settings.action_time = settings.speak_time = -1);
        var id = game.Room.ID;
        game.RunUntil(StateID.night_wolf);
        game.Seat("b").Do(room => room.Leave());
        game.Do("a", PlayerActionID.wolf_vote, "c");

        game.RunUntil(StateID.night_witch);
        game.Run(absentTime - .5);
        game.Seat("b").Do(room => room.JoinGame(GameID.wolf, id));
        game.Run(40);
        Assert.Equal((StateID.night_witch, false), (game.State, game.Room.roomStatus.state_ended));

        game.DoAll("b", PlayerActionID.witch_heal, "c");
        Assert.Equal("c", game.Room.RoomEventTarget(EventID.witch_heal, -1));
    }

    /// <summary>
    /// All players at the table can hear how long the wolves need.
    /// They wait for a disconnected wolf no longer than for one who thinks, but a wolf who reconnects can still vote.
    /// </summary>
    /// <param name="disconnectsAt">The second of the turn in which b disconnects; 0 for before the turn.</param>
    /// <param name="votesAt">The second in which a votes. In some cases a is not a wolf.</param>
    /// <param name="returnsAt">The second in which b returns. Then b votes in second 40.</param>
    [Theory]
    [InlineData("wolf wolf peasant peasant peasant", 0, 2, 99, 14)]
    [InlineData("wolf wolf peasant peasant peasant", 0, 12, 99, 17)]
    [InlineData("wolf wolf peasant peasant peasant", 20, 2, 99, 25)]
    [InlineData("wolf wolf peasant peasant peasant", 1, 2, 12, 40)]
    [InlineData("peasant wolf peasant peasant peasant", 1, 2, 99, 31)]
    [InlineData("peasant wolf peasant peasant peasant", 1, 2, 29, 40)]
    public void A_disconnected_wolf_does_not_make_the_turn_longer(
        string roles, int disconnectsAt, int votesAt, int returnsAt, int decidedAt)
    {
        using var game = new WolfTable(roles, settings => settings.action_time = settings.speak_time = -1);
        var id = game.Room.ID;
        if (disconnectsAt == 0)
            game.Seat("b").Do(room => room.Leave());
        game.RunUntil(StateID.night_wolf);

        var second = 0;
        for (; game.TargetsOf(EventID.wolf_kill).Length == 0; game.Run(1))
        {
            second++;
            if (second == disconnectsAt)
                game.Seat("b").Do(room => room.Leave());
            if (second == returnsAt)
                game.Seat("b").Do(room => room.JoinGame(GameID.wolf, id));
            if (second == votesAt)
                game.Do("a", PlayerActionID.wolf_vote, "c");
            if (second == 40)
                game.Do("b", PlayerActionID.wolf_vote, "c");
        }
        Assert.InRange(second, decidedAt, decidedAt + 1);
    }

    /// <summary>
    /// During the day and during cupid's confirmation, all players can see how long the others wait for a player.
    /// That time must not depend on the player's role.
    /// </summary>
    [Theory]
    [InlineData("wolf witch oracle peasant peasant", "b", StateID.day)]
    [InlineData("wolf witch oracle peasant peasant", "d", StateID.day)]
    [InlineData("wolf witch oracle cupid peasant", "d", StateID.night_cupid_confirm)]
    [InlineData("wolf witch oracle cupid peasant", "e", StateID.night_cupid_confirm)]
    public void Waiting_for_an_absent_player_does_not_reveal_who_was_called(string roles, string absentPlayer, StateID awakeState)
    {
        using var game = new WolfTable(roles, settings => settings.action_time = settings.speak_time = -1);
        game.Seat(absentPlayer).Do(room => room.Leave());
        var status = game.Room.roomStatus;
        while (!IsWaitedFor())
        {
            foreach (var player in WolfTable.PlayerNames(5).Where(player => player != absentPlayer))
                game.Do(player, Choice(status), status.state == StateID.night_wolf ? "empty" : "");
            game.Run(.5);
        }
        Assert.InRange(status.state_end - status.state_start - status.extra_round_time, 2500, 4000);

        bool IsWaitedFor() =>
            status.state == awakeState
            && status.state_ended
            && (awakeState != StateID.day || status.pid == game.Info(absentPlayer).pid);
    }

    static PlayerActionID Choice(RoomStatus status) => status.state switch
    {
        StateID.night_wolf => PlayerActionID.wolf_vote,
        StateID.night_witch => PlayerActionID.witch_skip,
        StateID.night_oracle => PlayerActionID.oracle_skip,
        StateID.night_guardian => PlayerActionID.guardian_skip,
        StateID.night_cupid => PlayerActionID.cupid_link,
        StateID.night_cupid_confirm => PlayerActionID.cupid_confirm,
        StateID.day => status.pid == -1 ? PlayerActionID.day_vote : PlayerActionID.day_speak_confirm,
        StateID.day_end => PlayerActionID.next_night,
        _ => PlayerActionID.none,
    };
}
