using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Whole players race for the code, while hosts leave and machines sleep.</summary>
public sealed class MastermindPlayRaceTests : OnlinePlay
{
    [Fact]
    public void A_game_goes_on_without_its_host_and_nobody_stays_on_a_stale_screen()
    {
        var room = Host(0);
        Join(1, room);
        Join(2, room);
        Start(0, 1, 2);

        // The others see how far somebody is.
        Guess(1, Wrong(1));
        players.Until(() => Sees(0, "Guesses: 1") && Sees(2, "Guesses: 1") && Sees(1, "Guess 2 of 10"));
        players[2].Platform.Suspend(true);
        players.Run(1);
        players[0].Press(Key.Escape);
        Tap(0, "Leave");
        players.Run(2);

        // The next one judges the guesses now, also the own.
        Guess(1, Code(1));
        players.Until(() => Sees(1, "Cracked it!") && Sees(1, "Code breakers"));
        players[2].Platform.Suspend(false);
        players.Until(() => Sees(2, "Solved: 1") && Sees(2, "Guess 1 of 10"), 20);
        Guess(2, Wrong(2));
        players.Until(() => Sees(2, "Guess 2 of 10"));
        Guess(2, Code(2));
        // The one who left is given a moment to come back.
        players.Until(() => Sees(2, "Somebody dropped out. Giving them a moment"));
        players.Until(() => Sees(1, "Play again") && Sees(2, "Play again") && Sees(2, "Code breakers"), 40);

        Tap(1, "Play again");
        players.Until(() => Sees(2, Ready));
        Start(1, 2);
        Assert.False(Sees(2, "Code breakers"));

        // Who sleeps through the end finds the ranking.
        players[2].Platform.Suspend(true);
        Guess(1, Code(1));
        players.Run(35);
        Assert.True(Sees(1, "Play again"));
        players[2].Platform.Suspend(false);
        players.Until(() => Sees(2, "Time is up") && Sees(2, "Code breakers"), 20);

        // The host was a moment quicker, but both want to play again.
        players.Run(2);
        var again = players[2].Find("Play again")!.WorldPosition;
        players[1].Tap("Play again");
        players.Run();
        players[2].Tap(again);
        players.Until(() => Sees(1, "Not yet") && Sees(2, "Not yet"));
    }

    [Fact]
    public void The_ranking_can_be_read_when_the_server_is_gone()
    {
        players.KeepRooms();
        var room = Host(0);
        Join(1, room);
        Start(0, 1);
        for (var player = 0; player < 2; player++)
            Guess(player, Code(player));
        players.Until(() => Sees(1, "Code breakers") && Sees(1, "Play again"));

        players.Run(1);
        var ranking = players[1].Texts();
        players.Network.Kill();
        players.Run(60, frame: .05);
        players[1].Press(Key.Escape);
        Tap(1, "Ranking");
        Assert.Equal(ranking, players[1].Texts());

        Tap(1, "Play again");
        players.KillServer(0);
        Tap(1, "Join");
        players.Until(() => Sees(1, Ready));
    }

    [Fact]
    public void The_ranking_is_right_although_the_server_has_gone_before_it_opens()
    {
        players.KeepRooms();
        Join(1, Host(0));
        Start(0, 1);
        for (var player = 0; player < 2; player++)
            Guess(player, Code(player));
        players.Until(() => Ask(1, room => room.roomStatus.status) == Wolf.StatusID.mastermind_end);
        Assert.False(Sees(1, "Code breakers"));

        players.Network.Kill();
        players.Run(60, frame: .05);
        Assert.True(Sees(1, "Code breakers") && Sees(1, "P0") && Sees(1, "P1"));
    }

    /// <param name="host">Chooses to play without a time limit, as it is at first.</param>
    void Start(int host, params int[] others)
    {
        foreach (var player in ((int[])[host, .. others]).Where(player => Sees(player, Ready)))
            Tap(player, Ready);
        Tap(host, Next);
        Tap(host, "Start");
        players.Until(() => ((int[])[host, .. others]).All(player => Sees(player, "Guess 1 of 10")));
        players.Run(1);
    }

    void Guess(int player, string colours)
    {
        players.Run(1);
        foreach (var colour in colours.Split(','))
            players[player].Tap($"mm_{colour}");
        Tap(player, "Guess");
    }

    string Code(int player) => Ask(player, room => room.roomStatus.topics![0]);

    string Wrong(int player) => string.Join(',', Code(player).Split(',').Reverse());
}
