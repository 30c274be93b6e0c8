using Frolix.Games.Werewolf;
using Frolix.Server;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public class WolfDealTests
{
    [Fact]
    public void A_player_gets_the_role_of_the_chosen_card()
    {
        using var table = new Table();
        var seats = Start(table, GameID.wolf, 9);
        var room = seats[0].Room;

        Do(seats[3], PlayerActionID.choose_seat, 5);
        Do(seats[4], PlayerActionID.choose_seat, 5);
        Do(seats[4], PlayerActionID.choose_seat, 10);
        Do(seats[5], PlayerActionID.choose_seat, 0);
        Do(seats[3], PlayerActionID.choose_seat, 7);
        table.Run();
        Assert.Equal([-1, -1, -1, 7, -1, -1, -1, -1, -1], room.d_playerInfos.Values.Select(info => info.pid));

        Do(seats[0], PlayerActionID.assign_seat_done);
        table.Run();
        Assert.Equal(StateID.choose_seat, room.roomStatus.state);

        for (var i = 0; i < 9; i++)
            Do(seats[i], PlayerActionID.choose_seat, i + 1);
        table.Run();
        Do(seats[8], PlayerActionID.choose_seat, -1);
        Do(seats[3], PlayerActionID.choose_seat, 4);
        Do(seats[6], PlayerActionID.choose_seat, 7);
        Do(seats[7], PlayerActionID.choose_seat, 8);
        Do(seats[8], PlayerActionID.choose_seat, 9);
        table.Run();
        Do(seats[2], PlayerActionID.assign_seat_done);
        table.Run();

        var jobs = room.roomStatus.jobs!;
        Assert.Equal(Roles(9).Order(), jobs.Order());
        foreach (var (player, card) in new[] { (0, 4), (1, 4), (0, 5), (2, 9), (2, -1), (3, 0) })
            Do(seats[player], PlayerActionID.choose_card, card);
        table.Run();
        Assert.Equal(
            [(seats[0].UID, 4), (seats[3].UID, 0)],
            room.roomEvents.Where(e => e.id == EventID.assign_card).Select(e => (e.target!, e.param_int)));
        Assert.Equal(
            (jobs[4], jobs[0]),
            (seats[8].Room.PlayerInfo(seats[0].UID).job, seats[8].Room.PlayerInfo(seats[3].UID).job));

        // The other players get the remaining cards.
        Do(seats[0], PlayerActionID.assign_card_done);
        table.Run();
        Assert.Equal(StateID.night_start, room.roomStatus.state);
        Assert.All(seats, seat =>
            Assert.Equal(Roles(9).Order(), seat.Room.d_playerInfos.Values.Select(info => info.job).Order()));
    }

    /// <summary>
    /// Roles, seats and cards are only for players who are connected when the game begins.
    /// Players who return later can only watch.
    /// </summary>
    [Theory]
    [InlineData(GameID.wolf)]
    [InlineData(GameID.wolf_simple)]
    public void A_player_who_left_during_the_settings_gets_no_role(GameID game)
    {
        using var table = new Table();
        var seats = table.OpenRoom(game, "b", "c", "d", "e");
        var roles = Roles(game == GameID.wolf ? 4 : 3);
        seats[4].Do(room => room.Leave());
        table.Run();

        seats[0].Do(room =>
        {
            WolfTable.ChooseRoles(room.settings, [.. roles, JobID.peasant]);
            room.StartGame();
            Assert.False(new WolfRules(room).CanStart() || room.roomStatus.status == StatusID.playing);
            WolfTable.ChooseRoles(room.settings, roles);
            room.StartGame();
            Assert.Equal(StatusID.playing, room.roomStatus.status);
        });
        table.Run();

        Assert.Equal(roles.Order(), seats[1].Room.d_playerInfos.Values.Select(info => info.job).Order());
        Assert.DoesNotContain("e", seats[1].Room.d_playerInfos.Keys);
        if (game == GameID.wolf_simple)
            return;

        // A player who stands up just as the host continues keeps the seat.
        for (var i = 0; i < 4; i++)
            Do(seats[i], PlayerActionID.choose_seat, i + 1);
        table.Run();
        Do(seats[0], PlayerActionID.assign_seat_done);
        Do(seats[1], PlayerActionID.choose_seat, -1);
        table.Run();
        Assert.Equal([1, 2, 3, 4], seats[1].Room.d_playerInfos.Values.Select(info => info.pid).Order());
    }

    [Fact]
    public void A_player_without_a_role_can_be_the_host()
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.wolf, "b", "c", "d", "e");
        seats[0].Do(room => room.ToSettings());
        table.Run();
        MemoryNetwork.Break(seats[4].Connection!);
        table.Run();

        seats[0].Do(room =>
        {
            WolfTable.ChooseRoles(room.settings, Roles(4));
            room.StartGame();
        });
        table.Run();

        Assert.False(table.Wait(seats[4].Do(room => room.JoinGame(GameID.wolf, seats[0].Room.ID))).failed);
        seats[0].Do(room => room.TransferHost("e"));
        for (var i = 0; i < 4; i++)
            Do(seats[i], PlayerActionID.choose_seat, i + 1);
        table.Run(1);
        foreach (var done in (PlayerActionID[])[PlayerActionID.assign_seat_done, PlayerActionID.assign_card_done])
        {
            Do(seats[4], done);
            table.Run();
        }

        Assert.Equal((StateID.night_start, false), (seats[0].Room.roomStatus.state, seats[4].Room.IsInGame));
    }

    [Fact]
    public void In_the_moderated_game_the_host_deals_and_has_no_role()
    {
        using var table = new Table();
        var seats = Start(table, GameID.wolf_simple, 5);
        var room = seats[0].Room;
        Assert.Equal([1, 2, 3, 4], room.d_playerInfos.Values.Select(info => info.pid));
        Assert.False(room.d_playerInfos.ContainsKey(seats[0].UID));

        Do(seats[0], PlayerActionID.choose_card, 0);
        for (var i = 1; i < 4; i++)
            Do(seats[i], PlayerActionID.choose_card, i);
        table.Run();
        Assert.Equal(StateID.choose_card, room.roomStatus.state);

        // An absent player can't stop the others.
        seats[4].Do(r => r.Leave());
        table.Run(29);
        Assert.Equal(StateID.choose_card, room.roomStatus.state);
        table.Run(2);
        Assert.Equal(StateID.simple, room.roomStatus.state);
        Assert.Equal(Roles(4).Order(), room.d_playerInfos.Values.Select(info => info.job).Order());

        seats[0].Do(room => new WolfRules(room).SimpleEnd());
        table.Run();
        Assert.Equal(StatusID.simple_end, seats[1].Room.roomStatus.status);
    }

    /// <summary>The others wait for absent players only once, and less if they have left on purpose.</summary>
    [Theory]
    [InlineData(30, false)]
    [InlineData(3, true)]
    public void Absent_players_get_a_seat_and_a_role(int wait, bool onPurpose)
    {
        using var table = new Table();
        var seats = Start(table, GameID.wolf, 5);
        var room = seats[0].Room;
        seats[4].Do(r => r.SetTakesPart(!onPurpose));
        seats[4].Do(r => r.Leave());

        for (var i = 0; i < 4; i++)
            Do(seats[i], PlayerActionID.choose_seat, i + 2);
        table.Run(wait - 1);
        Assert.Equal(-1, room.PID(seats[4].UID));
        table.Run(2);
        Assert.Equal(1, room.PID(seats[4].UID));

        Do(seats[0], PlayerActionID.assign_seat_done);
        table.Run();
        for (var i = 0; i < 4; i++)
            Do(seats[i], PlayerActionID.choose_card, i);
        table.Run(4);
        Assert.Equal(4, room.roomEvents.Count(e => e.id == EventID.assign_card));

        for (var i = 0; i < 4; i++)
            Do(seats[i], PlayerActionID.choose_card_confirm);
        table.Run(4);
        Assert.All(room.d_playerInfos.Keys, uid => Assert.Equal(PlayerActionID.choose_card_confirm, room.PlayerAction(uid)!.id));
        Assert.Equal(Roles(5).Order(), room.d_playerInfos.Values.Select(info => info.job).Order());
    }

    [Theory]
    [InlineData("a3 b1 c2", 3, 1, 2)]
    [InlineData("d1 a5 e3 b2 c4", 3, 1, 2)]
    [InlineData("a1 b2 d3", -1, -1, -1)]
    public void Players_keep_their_seats_even_if_others_have_left(string last, params int[] expected)
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.wolf, "b", "c");
        seats[0].Do(room =>
        {
            WolfTable.ChooseRoles(room.settings, Roles(3));
            room.StartGame(last.Split(' ').ToDictionary(seat => seat[..1], seat => int.Parse(seat[1..])));
            Assert.Equal(expected, room.d_playerInfos.Values.Select(info => info.pid));
        });
    }

    [Theory]
    [InlineData(1, 1, "")]
    [InlineData(1, 3, "")]
    [InlineData(1, 1, "wolf_king gargoyle")]
    public void A_game_does_not_start_with_unsuitable_roles(int wolves, int peasants, string special)
    {
        using var table = new Table();
        table.OpenRoom(GameID.wolf, "b", "c")[0].Do(room =>
        {
            room.settings.wolves = wolves;
            room.settings.peasants = peasants;
            room.settings.selected_wolfs = [.. special.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(Enum.Parse<JobID>)];
            room.StartGame();
            Assert.Equal((StatusID.waiting, 0), (room.roomStatus.status, room.d_playerInfos.Count));
        });
    }

    static JobID[] Roles(int count)
    {
        JobID[] roles =
        [
            JobID.wolf, JobID.witch, JobID.peasant, JobID.oracle, JobID.wolf_king,
            JobID.peasant, JobID.hunter, JobID.peasant, JobID.wolf,
        ];
        return roles[..count];
    }

    static Seat[] Start(Table table, GameID game, int count)
    {
        var seats = table.OpenRoom(game, WolfTable.PlayerNames(count)[1..]);
        seats[0].Do(room =>
        {
            WolfTable.ChooseRoles(room.settings, Roles(game == GameID.wolf ? count : count - 1));
            room.UploadSettings(room.settings);
            room.StartGame();
        });
        table.Run();
        return seats;
    }

    static void Do(Seat seat, PlayerActionID id, int number = 0) =>
        seat.Do(room => room.SetSelfPlayerAction(new PlayerAction { id = id, param_int = number }));
}
