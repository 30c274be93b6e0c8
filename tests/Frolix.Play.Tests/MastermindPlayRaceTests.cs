using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Players solve the same code, while hosts leave and computers sleep.</summary>
public sealed class MastermindPlayRaceTests : OnlinePlay
{
    [Fact]
    public void A_game_continues_without_its_host_and_all_screens_stay_up_to_date()
    {
        var roomCode = HostRoom(0);
        Join(1, roomCode);
        Join(2, roomCode);
        Start(0, 1, 2);

        // The other players see how many guesses each player has made.
        Guess(1, WrongCode(1));
        players.WaitUntil(() => Sees(0, "Guesses: 1") && Sees(2, "Guesses: 1") && Sees(1, "Guess 2 of 10"));
        players[2].Platform.ReportSleep(true);
        players.Run(1);
        players[0].Press(Key.Escape);
        Tap(0, "common_btn_leave");
        players.Run(2);

        // The new host checks all guesses, including its own.
        Guess(1, Code(1));
        players.WaitUntil(() => Sees(1, "Cracked it!") && Sees(1, "Code breakers"));
        players[2].Platform.ReportSleep(false);
        players.WaitUntil(() => Sees(2, "Solved: 1") && Sees(2, "Guess 1 of 10"), 20);
        Guess(2, WrongCode(2));
        players.WaitUntil(() => Sees(2, "Guess 2 of 10"));
        Guess(2, Code(2));
        // The game waits for the player who has left.
        players.WaitUntil(() => Sees(2, "P0 dropped out. Let's give them a moment"));
        players.WaitUntil(() => Sees(1, "Play again") && Sees(2, "Play again") && Sees(2, "Code breakers"), 40);

        Tap(1, "common_btn_again");
        players.WaitUntil(() => Sees(2, Ready));
        Start(1, 2);
        Assert.False(Sees(2, "Code breakers"));

        // A player whose computer sleeps through the end still finds the ranking.
        players[2].Platform.ReportSleep(true);
        Guess(1, Code(1));
        players.Run(35);
        Assert.True(Sees(1, "Play again"));
        players[2].Platform.ReportSleep(false);
        players.WaitUntil(() => Sees(2, "Too late") && Sees(2, "Code breakers"), 20);

        // The second player taps "Play again" just after the host. The tap must still count.
        for (var i = 0; i < 20; i++)
        {
            players.Run(.1);
            Assert.False(Cheers(2));
        }
        var buttonPosition = players[2].Find("common_btn_again")!.WorldPosition;
        players[2].Platform.Input.PointerMoved(buttonPosition);
        players.Run();
        players[1].Tap("common_btn_again");
        players.Run();
        // The second tap doesn't take the readiness back.
        for (var i = 0; i < 2; i++)
        {
            players[2].Tap(buttonPosition);
            players.Run(.7);
        }
        players.WaitUntil(() => Sees(1, "Not yet") && Sees(2, "Not yet"));
    }

    /// <summary>The player who finishes last sees the code before the ranking. The others wait for this player.</summary>
    [Fact]
    public void All_players_cheer_together_and_a_closed_ranking_cheers_when_it_opens()
    {
        var roomCode = HostRoom(0);
        Join(1, roomCode);
        Join(2, roomCode);
        Start(0, 1, 2);
        Guess(0, Code(0));
        Guess(1, Code(1));
        players.WaitUntil(() => Sees(0, "Code breakers") && Sees(1, "Code breakers"));
        players[0].Press(Key.Escape);
        players.Run(1);

        foreach (var colour in Code(2).Split(','))
            players[2].Tap($"mm_{colour}");
        players[2].Tap("MM_Playing_btn_submit");
        players.WaitUntil(() =>
        {
            // The host ends the game only after the last guess has arrived.
            Assert.DoesNotContain(Enumerable.Range(0, 3), player =>
                SeesPart(player, "dropped out") || Sees(player, "Not solved"));
            return Cheers(1) || Cheers(2);
        });
        players.Run(.05);
        Assert.True(Cheers(1) && Cheers(2) && Sees(2, "Code breakers"));

        players.Run(3);
        Assert.False(Cheers(0));
        players[0].Tap("MM_Playing_btn_ranking");
        players.WaitUntil(() => Cheers(0), 1);
    }

    /// <summary>When the last player has finished, "Leave room" becomes "Play again", which takes everybody to the lobby.</summary>
    [Fact]
    public void A_host_who_wants_to_leave_just_when_the_game_ends_does_not_close_the_result_of_the_others()
    {
        Join(1, HostRoom(0));
        Start(0, 1);
        Guess(0, Code(0));
        players.WaitUntil(() => Sees(0, "Code breakers"));
        players.Run(1);
        var leaveButton = players[0].Find("MM_Playing_btn_finish")!.WorldPosition;
        Guess(1, Code(1));
        players.WaitUntil(() => Ask(0, room => room.roomStatus.status) == Wolf.StatusID.mastermind_end);
        foreach (var status in (Wolf.StatusID[])[Wolf.StatusID.mastermind_end, Wolf.StatusID.waiting])
        {
            players[0].Tap(leaveButton);
            players.Run(1.1);
            Assert.Equal(status, Ask(1, room => room.roomStatus.status));
        }
    }

    [Fact]
    public void The_ranking_can_be_read_without_the_server()
    {
        players.KeepRooms();
        var roomCode = HostRoom(0);
        Join(1, roomCode);
        Start(0, 1);
        for (var player = 0; player < 2; player++)
            Guess(player, Code(player));
        players.WaitUntil(() => Sees(1, "Code breakers") && Sees(1, "Play again"));

        players.Run(1);
        var ranking = players[1].Texts();
        players.Network.KillServer();
        players.Run(60, frameTime: .05);
        players[1].Press(Key.Escape);
        Tap(1, "MM_Playing_btn_ranking");
        Assert.Equal(ranking, players[1].Texts());

        Tap(1, "common_btn_again");
        players.RestartServer(0);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, Ready));
    }

    [Fact]
    public void The_ranking_is_complete_even_if_the_server_fails_before_it_opens()
    {
        players.KeepRooms();
        Join(1, HostRoom(0));
        Start(0, 1);
        for (var player = 0; player < 2; player++)
            Guess(player, Code(player));
        players.WaitUntil(() => Ask(1, room => room.roomStatus.status) == Wolf.StatusID.mastermind_end);
        Assert.False(Sees(1, "Code breakers"));

        players.Network.KillServer();
        players.Run(60, frameTime: .05);
        Assert.True(Sees(1, "Code breakers") && Sees(1, "P0") && Sees(1, "P1"));
    }

    /// <param name="host">The player who starts the game, with the default settings and without a time limit.</param>
    void Start(int host, params int[] others)
    {
        foreach (var player in ((int[])[host, .. others]).Where(player => Sees(player, Ready)))
            Tap(player, Ready);
        Tap(host, Next);
        Tap(host, "RoomSetting_btn_start");
        players.WaitUntil(() => ((int[])[host, .. others]).All(player => Sees(player, "Guess 1 of 10")));
        players.Run(1);
    }

    void Guess(int player, string colours)
    {
        players.Run(1);
        foreach (var colour in colours.Split(','))
            players[player].Tap($"mm_{colour}");
        Tap(player, "MM_Playing_btn_submit");
    }

    bool Cheers(int player) => players[player].PlayingSounds().Any(sound => sound.Contains("prize", StringComparison.Ordinal));

    string Code(int player) => Ask(player, room => room.roomStatus.topics![0]);

    string WrongCode(int player) => string.Join(',', Code(player).Split(',').Reverse());
}
