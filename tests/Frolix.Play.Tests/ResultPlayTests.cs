using static Frolix.Play.Tests.Friends;

namespace Frolix.Play.Tests;

/// <summary>From one game to the next: some are impatient, some still look at the result, and some have lost their line.</summary>
public sealed class ResultPlayTests
{
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    [InlineData(Drawing)]
    [InlineData(Telephone)]
    public void A_result_stays_until_half_of_the_room_is_ready(string game)
    {
        using var friends = new Friends(game, 5);
        friends.PlayToResult();
        friends.GoHome(0);
        friends.PlayAgain(1);
        friends.PlayAgain(2);
        friends.Run(40);

        // Without one of them the two who are ready would be half of the room.
        friends.Blink(0);
        friends.Run(5);
        Assert.All((int[])[3, 4], player => Assert.True(friends.IsAtResult(player) && !friends.WasCalled(player)));

        friends.BeReady(0);
        friends.Run(4);
        Assert.All((int[])[3, 4], player => Assert.True(friends.IsAtResult(player) && friends.WasCalled(player)));
        friends.Run(24);
        Assert.All((int[])[3, 4], player => Assert.True(friends.IsAtResult(player)));
        friends.Run(5);
        Assert.All((int[])[3, 4], player => Assert.False(friends.IsAtResult(player)));
        friends.Begin();
    }

    /// <summary>One of them has no network for a minute, in which the others may even begin the next game.</summary>
    [Theory]
    [InlineData(Undercover, true)]
    [InlineData(Tiles, true)]
    [InlineData(Drawing, false)]
    [InlineData(Telephone, false)]
    [InlineData(Mastermind, true)]
    public void Who_loses_the_line_at_a_result_looks_on_and_is_back_for_the_next_game(string game, bool othersPlayOn)
    {
        using var friends = new Friends(game, 4);
        friends.PlayToResult();
        var before = friends.Texts(3);

        friends.CutOff(3);
        friends.Run(35);
        if (othersPlayOn)
        {
            for (var player = 0; player < 3; player++)
                friends.PlayAgain(player);
            friends.Begin(0, 1, 2);
        }
        friends.Run(25);
        Assert.Equal(before, friends.Texts(3));

        friends.Reconnect(3);
        friends.Run(20);
        if (othersPlayOn)
        {
            Assert.Equal(before, friends.Texts(3));
            Assert.Equal(1, friends.Knocks);
            // Who asks for the next game before its time is still looked for.
            friends.Leave(3, LostLine);
            friends.Tap(3, "Join", "OK");
            friends.Tap(3, "OK", "Play again");
            friends.End();
        }

        for (var player = 0; player < 3; player++)
            friends.PlayAgain(player);
        friends.Run(40);
        friends.Begin();
    }

    [Fact]
    public void Who_wants_to_play_again_just_while_the_lost_room_is_looked_for_gets_no_place_in_the_others_game()
    {
        using var friends = new Friends(Mastermind, 4);
        friends.PlayToResult();
        friends.CutOff(3);
        friends.Run(35);
        for (var player = 0; player < 3; player++)
            friends.PlayAgain(player);
        friends.Begin(0, 1, 2);

        friends.Reconnect(3);
        friends.PlayAgainAtTheDoor(3);
        friends.Run(10);
        Assert.False(friends.IsThere(3));
    }

    /// <summary>
    /// The line of one of them is gone while an album is told or the last votes are counted,
    /// and they would rather see the end than wait.
    /// </summary>
    [Theory]
    [InlineData(Undercover, 3, false)]
    [InlineData(Undercover, 3, true)]
    [InlineData(Telephone, 0, false)]
    [InlineData(Telephone, 3, false)]
    [InlineData(Telephone, 3, true)]
    public void Who_sees_the_end_alone_is_back_for_the_next_game(string game, int alone, bool isRefused)
    {
        int[] others = [.. Enumerable.Range(0, 4).Except([alone])];
        using var friends = new Friends(game, 4);
        friends.PlayToLastPage();
        friends.CutOff(alone);
        friends.Run(8);
        friends.Tap(alone, "Not now", LostLine);

        if (isRefused)
        {
            friends.SeeEnd(others);
            PlayAgain();
            friends.Begin(others);
            friends.Reconnect(alone);
            friends.Tap(alone, "Join", "OK");
            friends.Tap(alone, "OK", "Play again");
            Assert.Equal(1, friends.Knocks);
            friends.End();
        }
        else
        {
            friends.Tap(alone, "Not now", "Play again");
            friends.Run(3);
            var before = friends.Texts(alone);
            friends.Reconnect(alone);
            friends.Run(5);
            friends.SeeEnd(others);
            Assert.Equal(before, friends.Texts(alone));
        }

        Assert.False(friends.WasCalled(alone));
        PlayAgain();
        friends.Run(5);
        Assert.True(friends.IsAtResult(alone) && friends.WasCalled(alone));
        friends.Run(35);
        friends.Begin();

        void PlayAgain()
        {
            foreach (var player in others)
                friends.PlayAgain(player);
        }
    }

    /// <summary>Their laptop wakes up while the others look at the result of a later game, of which it knows nothing.</summary>
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    [InlineData(Drawing)]
    [InlineData(Telephone)]
    [InlineData(Mastermind)]
    public void Whose_game_is_long_over_isn_t_left_at_a_dead_table(string game)
    {
        using var friends = new Friends(game, 4);
        friends.Meet();
        friends.Suspend(3, true);
        friends.End();
        for (var player = 0; player < 3; player++)
            friends.PlayAgain(player);
        friends.Run(35);
        friends.Begin(0, 1, 2);
        friends.End();

        friends.Suspend(3, false);
        friends.Tap(3, "Join", "OK");
        friends.Tap(3, "OK", "What shall we play?");
    }

    [Fact]
    public void An_invitation_to_the_room_that_a_result_has_found_again_is_closed()
    {
        using var friends = new Friends(Tiles, 3);
        friends.PlayToResult();
        friends.CutOff(2);
        friends.Run(5);
        friends.Invite(2);
        friends.Run(5);
        Assert.False(friends.IsAtResult(2));

        friends.Reconnect(2);
        friends.Run(5);
        Assert.True(friends.IsAtResult(2));
    }

    /// <summary>
    /// An app takes some seconds to notice that its line is dead.
    /// Else the others are never told that half of the room waits.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Play_again_counts_also_when_the_line_was_dead_in_that_moment(bool hostIsBack)
    {
        using var friends = new Friends(Tiles, 3);
        friends.PlayToResult();
        if (hostIsBack)
            friends.GoHome(0);
        friends.PlayAgainInVain(1);
        friends.Run(8);
        Assert.True(friends.IsReady(1));
    }

    [Fact]
    public void Who_inherits_the_room_at_the_winners_has_nobody_to_go_on_without()
    {
        using var friends = new Friends(Drawing, 2);
        friends.PlayToResult();
        friends.GoHome(0);
        friends.Leave(0, "What shall we play?");
        friends.Run(15);
        Assert.True(friends.IsAtResult(1));
        Assert.DoesNotContain("Continue", friends.Texts(1));
    }

    [Theory]
    [InlineData(Undercover)]
    [InlineData(Telephone)]
    public void The_way_from_a_result_to_the_lobby_outlives_the_server_and_an_invitation(string game)
    {
        using var friends = new Friends(game, 3, keepsRooms: true);
        friends.PlayToResult();
        friends.KillServer();
        friends.Run(30);
        friends.DeclineInvitation(1);
        friends.Leave(1, LostLine);
        friends.StartServer();
        friends.Tap(1, "Join", "I'm ready");
    }

    /// <summary>
    /// The server dies when everything is on every device, but not yet told.
    /// When it is back, it knows nothing of the room.
    /// </summary>
    [Theory]
    [InlineData(Telephone, false)]
    [InlineData(Telephone, true)]
    [InlineData(Undercover, false)]
    [InlineData(Undercover, true)]
    public void What_is_whole_is_still_told_when_the_room_is_gone(string game, bool serverComesBack)
    {
        using var friends = new Friends(game, 3);
        friends.PlayToLastPage();
        friends.KillServer();
        friends.Run(1);
        if (serverComesBack)
            friends.StartServer();
        friends.Run(7);

        for (var player = 0; player < 3; player++)
        {
            if (!serverComesBack)
                friends.StayAway(player);
            friends.Run(3);
            Assert.True(friends.IsAtResult(player));
            Assert.All((string[])["P0", "P1", "P2"], name => Assert.Contains(name, friends.Texts(player)));
        }
    }

    /// <summary>
    /// A window that is being moved, or a lid that was shut for a moment:
    /// the line holds, and everything arrives at once.
    /// </summary>
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    public void Whose_app_stood_still_while_the_others_went_back_to_the_lobby_still_sees_how_the_game_ended(string game)
    {
        using var friends = new Friends(game, 3);
        friends.EndWithout(2);
        friends.Run(40);
        Assert.True(friends.IsAtResult(2), string.Join(" | ", friends.Texts(2)));
        Assert.All((string[])["P0", "P1", "P2"], name => Assert.Contains(name, friends.Texts(2)));
    }

    /// <summary>What the host's device does on a dead line is lost, also the game's end: the others play on.</summary>
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    [InlineData(Drawing)]
    [InlineData(Telephone)]
    [InlineData(Mastermind)]
    public void Whose_line_was_dead_when_the_game_ended_for_them_alone_plays_on_with_the_others(string game)
    {
        using var friends = new Friends(game, 3);
        friends.EndAlone(0);
        friends.Run(30);
        if (friends.IsAtResult(0))
            friends.PlayAgain(0);
        friends.Run(3);
        Assert.False(friends.IsAtResult(0), string.Join(" | ", friends.Texts(0)));
    }

    /// <summary>Their device had ended the game on a dead line. The next host does so as soon as they are back.</summary>
    [Fact]
    public void Who_comes_to_the_album_twice_in_a_moment_sees_its_pages()
    {
        using var friends = new Friends(Telephone, 3);
        friends.EndAlone(0);
        friends.EndAgain(0);
        friends.Run(15);
        Assert.DoesNotContain("Gluing in the pictures", friends.Texts(0));
    }

    /// <summary>The way back has begun before the result was there.</summary>
    [Fact]
    public void A_lid_that_is_shut_again_and_again_leaves_nothing_over_the_result()
    {
        using var friends = new Friends(Undercover, 3);
        friends.PlayToLastPage();
        friends.Sleep(2, 35);
        friends.KillServer();
        friends.Sleep(2, 5);
        friends.Run(30);
        Assert.True(friends.IsAtResult(2));
    }
}
