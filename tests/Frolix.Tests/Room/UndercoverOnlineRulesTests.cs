using Frolix.Games.Undercover;
using Frolix.Server;
using Frolix.Shell;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

/// <summary>
/// The host's rules of undercover.
/// The players a, b, c and so on have the seats 0, 1, 2 and so on. Player a is the host.
/// </summary>
public sealed class UndercoverOnlineRulesTests
{
    /// <param name="jobs">The players' roles: C is a civilian, S undercover, W blank.</param>
    static Seat[] Play(Table table, string jobs)
    {
        var seats = table.OpenRoom(GameID.spy, WolfTable.PlayerNames(jobs.Length)[1..]);
        seats[0].Do(room =>
        {
            room.settings.spies = jobs.Count(job => job == 'S');
            room.settings.whites = jobs.Count(job => job == 'W');
            room.StartGame();
            room.roomStatus.jobs = [.. jobs.Select(JobOf)];
        });
        table.Run();

        for (var card = 0; card < seats.Length; card++)
            Take(seats[card], card);
        table.Run();
        Assert.Equal(StateID.spy_vote, seats[0].Room.roomStatus.state);
        return seats;

        static JobID JobOf(char job) => job switch
        {
            'S' => JobID.spy_spy,
            'W' => JobID.spy_white,
            _ => JobID.spy_civ,
        };
    }

    static void Take(Seat seat, int card) =>
        seat.Do(room => room.SetSelfPlayerAction(new PlayerAction { id = PlayerActionID.spy_choose_card, param_int = card }));

    /// <param name="votes">The choice of each player; "-" for no vote.</param>
    static void Vote(Table table, Seat[] seats, string votes)
    {
        for (var i = 0; i < votes.Length; i++)
            if (votes[i] != '-')
            {
                seats[i].Do(room => room.SetSelfPlayerAction(new PlayerAction
                {
                    id = room.roomStatus.state == StateID.spy_resolve ? PlayerActionID.spy_resolve_vote : PlayerActionID.spy_vote,
                    target = $"{votes[i]}", param_int = room.roomStatus.day,
                }));
            }
        table.Run();
    }

    /// <summary>After each round of votes: the next state, its day and its target.</summary>
    [Theory]
    [InlineData("CCCS", "dddc", "spy_end 1 Normal")]
    [InlineData("CCCS", "bcdb", "spy_vote 2")]
    [InlineData("CCCS", "bbcc", "spy_resolve 1 1,2", "bbcc", "spy_vote 2", "bbcc", "spy_resolve 2 1,2", "bbbc", "spy_vote 3")]
    [InlineData("CCCS", "cabd", "spy_resolve 1 2,0,1,3")]
    [InlineData("CCCCSW", "eeeeef", "spy_vote 2", "ffff-a", "spy_end 2 Normal")]
    [InlineData("CCCCSW", "eeeeef", "spy_vote 2", "aaaa-b", "spy_vote 3", "-bbb-b", "spy_end 3 Cover")]
    public void Votes_decide_the_next_state(string jobs, params string[] story)
    {
        using var table = new Table();
        var seats = Play(table, jobs);
        for (var i = 0; i < story.Length; i += 2)
        {
            Vote(table, seats, story[i]);
            var status = seats[^1].Room.roomStatus;
            var about = status.state == StateID.spy_vote ? "" : $" {status.target}";
            Assert.Equal(story[i + 1], $"{status.state} {status.day}{about}");
        }
    }

    [Fact]
    public void Each_player_gets_exactly_one_card()
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.spy, "b", "c");
        seats[0].Do(room => room.StartGame());
        table.Run();
        foreach (var (seat, card) in new[] { (1, 0), (2, 0), (1, 1), (2, 3), (2, -1), (0, 2) })
        {
            Take(seats[seat], card);
            table.Run();
        }

        var room = seats[2].Room;
        Assert.Equal(
            [("b", 0), ("a", 2)],
            room.roomEvents.Where(e => e.id == EventID.spy_assign_card).Select(e => (e.target!, e.param_int)));
        Assert.Equal(StateID.spy_choose_card, room.roomStatus.state);
        Assert.Equal(room.roomStatus.jobs![0], room.PlayerInfo("b").job);
    }

    /// <summary>Starts many games, because the first speaker is random.</summary>
    [Fact]
    public void A_blank_never_speaks_first_if_the_settings_forbid_it()
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.spy, "b", "c", "d");
        seats[0].Do(room =>
        {
            room.settings.spies = 0;
            room.settings.whites = 1;
            room.settings.b_white_no_first = true;
            for (var i = 0; i < 40; i++)
            {
                room.StartGame();
                Assert.NotEqual(JobID.spy_white, room.PlayerInfo(room.roomStatus.target).job);
                Assert.Equal(3, room.d_playerInfos.Values.Count(info => info.job == JobID.spy_civ));
            }
        });
    }

    [Fact]
    public void An_absent_player_does_not_speak_first()
    {
        for (var game = 0; game < 12; game++)
        {
            using var table = new Table();
            var seats = table.OpenRoom(GameID.spy, "b", "c", "d");
            seats[0].Do(room => room.StartGame());
            table.Run();
            Take(seats[1], 1);
            Take(seats[2], 2);
            table.Run();

            MemoryNetwork.Break(seats[1].Connection!);
            MemoryNetwork.Break(seats[2].Connection!);
            table.Run();

            Take(seats[0], 0);
            Take(seats[3], 3);
            table.Run();
            Assert.Equal(StateID.spy_vote, seats[0].Room.roomStatus.state);
            Assert.Contains(seats[0].Room.roomStatus.target, new[] { "a", "d" });
        }
    }

    [Fact]
    public void If_the_first_speaker_leaves_somebody_else_begins()
    {
        using var table = new Table();
        var seats = Play(table, "CCCCCS");
        var status = () => seats[0].Room.roomStatus;
        // The host stays, because it runs the rules.
        for (var remaining = seats.Length; remaining > 3 && status().target != "a"; remaining--)
        {
            var speaker = status().target;
            seats.Single(seat => seat.Room.self_uid == speaker).Do(room =>
            {
                room.SetTakesPart(false);
                room.Leave();
            });
            table.Run();
            Assert.False(seats[0].Room.IsAbsent(status().target!));
        }

        // Later, the players know who has begun.
        var first = status().target;
        Vote(table, seats, "b");
        seats[0].Do(room => room.SetPlayerLeft(first!, true));
        table.Run();
        Assert.Equal(first, status().target);
    }

    /// <summary>The numbers may have been chosen for more players, or on another device.</summary>
    [Theory]
    [InlineData(3, 2, 1, 0, 1)]
    [InlineData(6, 3, 0, 2, 0)]
    [InlineData(6, 2, 1, 1, 1)]
    [InlineData(6, 0, 0, 1, 0)]
    [InlineData(2, 9, 9, 0, 1)]
    public void The_numbers_of_roles_are_adjusted_to_the_players(int players, int spies, int whites, int newSpies, int newWhites)
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.spy, WolfTable.PlayerNames(players)[1..]);
        seats[0].Do(room =>
        {
            room.settings.spies = spies;
            room.settings.whites = whites;
            Assert.True(new CoverOnlineRules(room).FitSettings(players));
            Assert.False(new CoverOnlineRules(room).FitSettings(players));
            Assert.Equal((players, newSpies, newWhites), (room.settings.civs, room.settings.spies, room.settings.whites));
        });
    }

    [Fact]
    public void The_others_wait_for_an_absent_player_once_and_again_after_their_return()
    {
        using var table = new Table();
        var seats = Play(table, "CCCCCS");
        seats[4].Do(room => room.Leave());
        Vote(table, seats, "bbbb-b");
        var status = () => seats[0].Room.roomStatus;
        table.Run(29);
        Assert.Equal(1, status().day);
        table.Run(2);
        Assert.Equal(2, status().day);

        Vote(table, seats, "c-cc-c");
        Assert.Equal(3, status().day);

        Assert.False(table.Wait(seats[4].Do(room => room.JoinGame(GameID.spy, seats[0].Room.ID))).failed);
        seats[4].Do(room =>
        {
            room.selfPlayer.disconnected = false;
            room.UploadPlayer(room.selfPlayer);
        });
        table.Run(1);

        Vote(table, seats, "f--f-a");
        table.Run(10);
        Assert.Equal(StateID.spy_vote, status().state);
        Vote(table, seats, "----f");
        Assert.Equal(StateID.spy_end, status().state);
    }

    [Fact]
    public void Nobody_waits_for_a_player_who_left_on_purpose()
    {
        using var table = new Table();
        var seats = Play(table, "CCCCCS");
        seats[4].Do(room => room.SetTakesPart(false));
        table.Run();
        seats[4].Do(room => room.Leave());
        Vote(table, seats, "bbbb-b");
        Assert.Equal(2, seats[0].Room.roomStatus.day);
    }

    /// <summary>Player d loses the connection when the game starts, and player e has left on purpose.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_player_who_was_absent_at_the_start_can_return_while_others_take_their_cards(bool hostIsLost)
    {
        using var table = new Table();
        var seats = table.OpenRoom(GameID.spy, "b", "c", "d", "e");
        seats[0].Do(room => room.ToSettings());
        table.Run();
        seats[4].Do(room => room.SetTakesPart(false));
        MemoryNetwork.Break(seats[3].Connection!);
        MemoryNetwork.Break(seats[4].Connection!);
        table.Run();

        seats[0].Do(room => room.StartGame());
        table.Run();
        for (var card = 0; card < 2; card++)
            Take(seats[card], card);
        table.Run();
        if (hostIsLost)
            MemoryNetwork.Break(seats[0].Connection!);

        Back(seats[3]);
        var room = seats[2].Room;
        Assert.Equal(JobID.spy_civ, room.PlayerInfo("d").job);
        Assert.Equal(
            [UIView.Cover_Online_ChooseCard, UIView.Cover_Online_Playing],
            seats[2..4].Select(seat => CoverOnline.Online.ViewOf(seat.Room)));

        // No player gets a second word, and players who arrive later can only watch.
        Take(seats[2], 2);
        table.Run();
        Back(seats[3]);
        Back(seats[4]);
        var holders = room.roomEvents.Where(e => e.id == EventID.spy_assign_card).Select(e => e.target).Order();
        Assert.Equal((StateID.spy_vote, "abcd"), (room.roomStatus.state, string.Concat(holders)));
        Assert.Equal(4, room.d_playerInfos.Values.Select(info => info.pid).Distinct().Count());
        Assert.False(seats[4].Room.IsInGame);

        void Back(Seat seat)
        {
            Assert.False(table.Wait(seat.Do(room => room.JoinGame(GameID.spy, seats[2].Room.ID))).failed);
            table.Run(1);
        }
    }

    [Fact]
    public void A_game_needs_three_players_and_ends_if_only_eliminated_players_remain()
    {
        using var table = new Table();
        var two = table.OpenRoom(GameID.spy, "b");
        two[0].Do(room => room.StartGame());
        Assert.Equal(StatusID.waiting, two[0].Room.roomStatus.status);

        using var other = new Table();
        var seats = Play(other, "CCCCS");
        Vote(other, seats, "aaaab");
        foreach (var seat in seats[1..])
            seat.Do(room => room.Leave());
        var status = seats[0].Room.roomStatus;
        other.Run(25);
        Assert.Equal(StateID.spy_vote, status.state);
        other.Run(10);
        Assert.Equal((StateID.spy_end, "Cover"), (status.state, status.target));
    }

    /// <summary>The host has sent the eliminated player, but not the next state.</summary>
    [Fact]
    public void The_next_host_completes_an_interrupted_result()
    {
        using var table = new Table();
        var seats = Play(table, "CCCCS");
        seats[0].Do(room =>
        {
            var info = room.PlayerInfo("b");
            info.trigger = room.UploadRoomEvent(EventID.spy_kill, "[]", null);
            info.is_dead = true;
            room.UploadPlayerInfo(info);
            room.Leave();
        });
        table.Run(2);
        Assert.Equal((2, EventID.spy_kill), (seats[2].Room.roomStatus.day, seats[2].Room.roomStatus.trigger?.id));
        Assert.Equal("b", Assert.Single(seats[2].Room.roomStatus.dead_sequence));
    }
}
