using Frolix.Room;
using Frolix.Server;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

/// <summary>Whole werewolf games in which the players act at random, leave and sometimes return.</summary>
public class RandomWerewolfGameTests
{
    const int GamesPerRoles = 3;

    [Theory]
    [InlineData("wolf peasant witch hunter")]
    [InlineData("wolf gargoyle peasant peasant oracle knight cupid")]
    [InlineData("wolf_king wolf_lady peasant peasant peasant cupid hunter guardian elder")]
    [InlineData("wolf white_wolf wolf_lady gargoyle peasant peasant peasant peasant witch hunter guardian cupid")]
    [InlineData("wolf wolf wolf_king white_wolf wolf_lady gargoyle peasant peasant peasant peasant oracle witch hunter guardian knight gravekeeper elder cupid")]
    public void Every_game_ends_and_everybody_sees_the_same_winner(string roles)
    {
        for (var seed = 0; seed < GamesPerRoles; seed++)
            Play(roles, seed);
    }

    static void Play(string roles, int seed)
    {
        var random = new Random(seed);
        using var game = new WolfTable(roles, settings =>
        {
            (settings.action_time, settings.speak_time) = seed % 2 == 0 ? (20_000, 10_000) : (-1, -1);
            settings.b_killAll = seed % 3 == 0;
            settings.b_wolfSuicide = true;
        });

        var names = WolfTable.PlayerNames(roles.Split(' ').Length);
        var id = game.Room.ID;
        for (var minutes = 0; minutes < 60 * 24 && !names.All(name => HasEnded(game.Seat(name).Room)); minutes++)
            for (var i = 0; i < 30; i++)
            {
                foreach (var name in names)
                    Act(game.Seat(name), name);
                game.Run(2);
            }

        Assert.Empty(names.SelectMany(name => game.Seat(name).Errors));
        var rooms = names.Select(name => game.Seat(name).Room).Where(room => !room.HasLeft()).ToArray();
        Assert.True(rooms.Length > 0);
        Assert.All(rooms, room =>
            Assert.True(room.roomStatus.state is StateID.wolf_win or StateID.peasant_win, $"seed {seed}: {room.roomStatus.state}"));
        Assert.Single(rooms.Select(room => $"{room.roomStatus.state} {string.Join(',', room.roomStatus.dead_sequence)}").Distinct());
        Assert.Equal(roles.Split(' ').Order(), rooms[0].d_playerInfos.Values.Select(info => $"{info.job}").Order());
        Assert.All(rooms, room =>
        {
            var dead = room.d_playerInfos.Values.Where(info => info.is_dead).Select(info => info.uid);
            Assert.Equal(room.roomStatus.dead_sequence.Order(), dead.Order());
        });

        void Act(Seat seat, string name)
        {
            var others = names.Count(other => !game.Seat(other).Room.HasLeft());
            if (seat.Room.HasLeft())
            {
                if (random.Next(40) == 0)
                    seat.Do(room => _ = room.JoinGame(GameID.wolf, id));
            }
            else if (random.Next(300) == 0 && others > 1)
            {
                // Some players lose the connection first. For the others, that looks different from leaving.
                if (random.Next(2) == 0)
                    MemoryNetwork.Break(seat.Connection!);
                seat.Do(room => room.Leave());
            }
            else if (random.Next(3) == 0)
            {
                var target = names[random.Next(names.Length)];
                var action = random.Next(4) > 0 ? Choice(seat.Room) : (PlayerActionID)random.Next((int)PlayerActionID.choose_card);
                if (action == PlayerActionID.cupid_link)
                    target += $",{names[random.Next(names.Length)]}";
                if (action == PlayerActionID.gargoyle)
                {
                    seat.Do(room => room.SetSelfPlayerAction(new PlayerAction
                    {
                        id = action, confirmed = true,
                        next = [new() { id = PlayerActionID.gargoyle_kill, target = target }],
                    }));
                }
                else if (action != PlayerActionID.none)
                {
                    game.Do(name, action, random.Next(8) == 0 ? "" : target, confirmed: random.Next(4) > 0);
                }
            }
        }
    }

    static bool HasEnded(WolfRoom room) => room.HasLeft() || room.roomStatus.status == StatusID.wolf_end;

    /// <summary>The action that a screen would offer to the player.</summary>
    static PlayerActionID Choice(WolfRoom room) => room.roomStatus.state switch
    {
        StateID.night_wolf => PlayerActionID.wolf_vote,
        StateID.night_witch => PlayerActionID.witch_kill,
        StateID.night_oracle => PlayerActionID.oracle_reveal,
        StateID.night_guardian => PlayerActionID.guardian_guard,
        StateID.night_gravekeeper => PlayerActionID.gravekeeper_confirm,
        StateID.night_elder => PlayerActionID.elder_mute,
        StateID.night_gargoyle => PlayerActionID.gargoyle,
        StateID.night_cupid => PlayerActionID.cupid_link,
        StateID.night_cupid_confirm => PlayerActionID.cupid_confirm,
        StateID.night_wolf_lady => PlayerActionID.wolf_lady_charm,
        StateID.hunter => PlayerActionID.hunter_kill,
        StateID.wolf_king => PlayerActionID.wolf_king_kill,
        StateID.last_word => PlayerActionID.last_word_confirm,
        StateID.day when room.roomStatus.pid == -1 => PlayerActionID.day_vote,
        StateID.day when room.PlayerAction(room.self_uid)?.id == PlayerActionID.knight_reveal => PlayerActionID.knight_spot,
        StateID.day => PlayerActionID.day_speak_confirm,
        StateID.day_resolve when room.roomStatus.pid == -1 => PlayerActionID.resolve_vote,
        StateID.day_resolve => PlayerActionID.resolve_speak_confirm,
        StateID.day_end => PlayerActionID.next_night,
        _ => PlayerActionID.none,
    };
}
