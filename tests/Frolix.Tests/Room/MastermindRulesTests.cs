using Frolix.Games.Mastermind;
using Frolix.Room;
using Frolix.Server;

namespace Frolix.Tests.Room;

public class MastermindRulesTests
{
    [Theory]
    [InlineData("1,3,5,2", "1,3,5,2", "1,1,1,1")]
    [InlineData("1,2,3,4", "1,3,5,2", "1,0,0,-1")]
    [InlineData("2,2,1,1", "1,1,2,2", "0,0,0,0")]
    [InlineData("1,1,1,2", "1,3,4,1", "1,0,-1,-1")]
    [InlineData("3,1,1,1", "1,2,2,2", "0,-1,-1,-1")]
    [InlineData("0,0,0,0", "1,2,3,4", "-1,-1,-1,-1")]
    public void Pegs(string guess, string code, string pegs)
    {
        var found = MMRules.Mastermind_GetPegs(MMRules.Mastermind_StrToIntList(guess), MMRules.Mastermind_StrToIntList(code));
        Assert.Equal(pegs, MMRules.Mastermind_IntListToStr(found));
    }

    [Fact]
    public void A_guess_counts_once_and_only_if_it_is_valid()
    {
        using var table = new Table();
        var (a, b) = Start(table, -1);
        var guess = WrongGuess(a);
        (string?, int)[] guesses =
        [
            (guess, 1), ("1,2,3", 0), ("1,2,3,8", 0), ("1,2,3,x", 0), ("01,2,3,4", 0), (null, 0),
            (guess, 0), (guess, 0), (guess, 1),
        ];
        foreach (var (text, number) in guesses)
            b.Guess(text, number);
        table.Run();
        Assert.Equal([guess, guess], a.Room.PlayerInfo("b").deck);

        for (var i = 2; i < 12; i++)
            b.Guess(guess, i);
        table.Run();
        var info = a.Room.PlayerInfo("b");
        Assert.Equal((10, 10, false, true), (info.deck.Count, info.steps, info.won, new MMRules(a.Room).Mastermind_HasLost("b")));
        Assert.Equal(Wolf.StatusID.playing, a.Room.roomStatus.status);
    }

    /// <summary>
    /// With a time limit, the game ends when the time is up.
    /// Without one, or if a player has left on purpose, the others wait only for a short time.
    /// </summary>
    [Theory]
    [InlineData(180_000, 179, 181)]
    [InlineData(-1, 29, 32)]
    [InlineData(180_000, 2, 4, true)]
    [InlineData(-1, 2, 4, true)]
    public void A_game_ends_without_absent_players(int limit, double before, double after, bool onPurpose = false)
    {
        using var table = new Table();
        var (a, b) = Start(table, limit);
        b.Do(room => room.SetTakesPart(!onPurpose));
        b.Do(room => room.Leave());
        a.Guess(Code(a), 0);

        table.Run(before);
        Assert.Equal(Wolf.StatusID.playing, a.Room.roomStatus.status);
        table.Run(after - before);
        Assert.Equal(Wolf.StatusID.mastermind_end, a.Room.roomStatus.status);
        Assert.Equal((0, false), (a.Room.PlayerInfo("b").steps, a.Room.PlayerInfo("b").won));
    }

    [Fact]
    public void A_player_who_is_absent_for_a_moment_plays_on()
    {
        using var table = new Table();
        var (a, b) = Start(table, -1);
        a.Guess(Code(a), 0);
        table.Run(60);

        var id = b.Room.ID;
        b.Do(room => room.Leave());
        table.Run(20);
        Assert.False(table.Wait(b.Do(room => room.JoinGame(Wolf.GameID.mastermind, id))).failed);

        table.Run(60);
        b.Guess(Code(b), 0);
        table.Run();
        Assert.True(a.Room.PlayerInfo("b").won);
    }

    /// <summary>The guesses and seconds of each player. "-" means that the player didn't find the code.</summary>
    [Theory]
    [InlineData(true, "4 10, 4 20", "0:1 1:1")]
    [InlineData(true, "4 10, 4 20, 5 5, 10 -", "0:1 1:2 2:3 3:4")]
    [InlineData(false, "4 30, 6 20, 10 -", "1:1 0:2 2:3")]
    [InlineData(false, "4 20, 3 20", "1:1 0:1")]
    public void Players_are_ranked_by_guesses_or_by_time(bool bySteps, string players, string ranking)
    {
        using var table = new Table();
        var a = table.OpenRoom(Wolf.GameID.mastermind)[0];
        a.Do(room =>
        {
            room.settings.mastermind_win_con_steps = bySteps;
            foreach (var (i, player) in players.Split(", ").Index())
            {
                if (player.Split(' ') is not [var steps, var time])
                    throw new FormatException();
                room.d_playerInfos[$"{i}"] = new()
                {
                    uid = $"{i}",
                    steps = int.Parse(steps),
                    won = time != "-",
                    finish_time = time == "-" ? 60 : int.Parse(time),
                };
            }

            new MMRules(room).Mastermind_RankingList(out var uids, out var ranks);
            Assert.Equal(ranking, string.Join(' ', uids.Zip(ranks, (uid, rank) => $"{uid}:{rank}")));
        });
    }

    [Fact]
    public void Eighteen_players_play_to_the_end()
    {
        using var table = new Table();
        var seats = table.OpenRoom(Wolf.GameID.mastermind, [.. Enumerable.Range(1, 17).Select(i => $"p{i}")]);
        seats[0].Do(room => room.StartGame());
        table.Run();

        for (var guess = 0; guess < 10; guess++)
        {
            foreach (var seat in seats)
                seat.Guess(WrongGuess(seat), guess);
            table.Run();
        }

        Assert.All(seats, seat => Assert.Equal(Wolf.StatusID.mastermind_end, seat.Room.roomStatus.status));
        Assert.All(seats, seat =>
            Assert.All(seat.Room.d_playerInfos.Values, info => Assert.Equal((10, 10), (info.deck.Count, info.steps))));
        Assert.Equal(Enumerable.Range(1, 18), seats[17].Room.d_playerInfos.Values.Select(info => info.pid));
    }

    /// <summary>
    /// One player leaves and returns, and the host loses the connection. The game continues until its ranking.
    /// </summary>
    [Fact]
    public void A_game_goes_on_if_its_host_disconnects()
    {
        using var table = new Table();
        var (a, b, c) = table.OpenRoom(Wolf.GameID.mastermind, "b", "c") is [var one, var two, var three]
            ? (one, two, three)
            : default;
        a.Start(settings => settings.action_time = -1);
        table.Run();
        Assert.All([a, b, c], seat => Assert.Equal(Wolf.StateID.mastermind_playing, seat.Room.roomStatus.state));
        var code = Code(a);
        Assert.Equal(code, Code(c));
        var wrong = WrongGuess(a);

        b.Guess(wrong, 0);
        var id = c.Room.ID;
        c.Do(room => room.Leave());
        table.Run(5);
        Assert.True(b.Room.Player("c").disconnected);
        var back = table.Wait(c.Do(room => room.JoinGame(Wolf.GameID.mastermind, id)));
        Assert.False(back.failed);
        Assert.False(b.Room.Player("c").disconnected);
        Assert.Equal([wrong], c.Room.PlayerInfo("b").deck);

        // This guess is made while there is no host. The next host must handle it.
        MemoryNetwork.Break(a.Connection!);
        c.Guess(wrong, 0);
        table.Run(1);
        Assert.True(b.Room.isHost);
        Assert.Equal([wrong], b.Room.PlayerInfo("c").deck);

        c.Guess(code, 1);
        table.Run(2);
        b.Guess(code, 1);
        table.Run(2);
        Assert.Equal(Wolf.StatusID.playing, b.Room.roomStatus.status);
        Assert.False(table.Wait(a.Do(room => room.JoinGame(Wolf.GameID.mastermind, id))).failed);
        Assert.False(a.Room.isHost);
        a.Guess(code, 0);
        table.Run(1);

        Assert.All([a, b, c], seat =>
        {
            Assert.Equal(Wolf.StatusID.mastermind_end, seat.Room.roomStatus.status);
            new MMRules(seat.Room).Mastermind_RankingList(out var uids, out var ranks);
            Assert.Equal(["c", "b", "a"], uids);
            Assert.Equal([1, 2, 3], ranks);
        });
    }

    static (Seat A, Seat B) Start(Table table, int limit)
    {
        var seats = table.OpenRoom(Wolf.GameID.mastermind, "b");
        seats[0].Start(settings => settings.action_time = limit);
        table.Run();
        return (seats[0], seats[1]);
    }

    static string Code(Seat seat) => new MMRules(seat.Room).CurrentTopic();

    static string WrongGuess(Seat seat) => string.Join(',', Code(seat).Split(',').Reverse());
}
