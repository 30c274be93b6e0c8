using static Frolix.Play.Tests.Friends;

namespace Frolix.Play.Tests;

/// <summary>
/// The time between two games: some players are ready, some still look at the result,
/// and some have lost the connection.
/// </summary>
public sealed class ResultPlayTests
{
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    [InlineData(Drawing)]
    [InlineData(Telephone)]
    public void Results_stay_open_until_their_players_leave_them(string game)
    {
        using var friends = new Friends(game, 4);
        friends.PlayToResult();
        var textsBefore = Enumerable.Range(0, 4).Select(friends.Texts).ToArray();
        // The host returns to the lobby after two guests, and the last player stays.
        foreach (var player in (int[])[1, 2, 0])
        {
            Assert.Equal(textsBefore[player], friends.Texts(player));
            friends.PlayAgain(player);
            friends.Run(60);
        }
        Assert.Equal(textsBefore[3], friends.Texts(3));
        friends.PlayAgain(3);
        friends.Begin();
    }

    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    [InlineData(Mastermind)]
    public void The_question_whether_to_leave_a_game_does_not_cover_its_result(string game)
    {
        using var friends = new Friends(game, 4);
        if (game == Undercover)
            friends.PlayToLastPage();
        else
            friends.GatherAndBegin();
        // In Undercover, one of them may be out.
        friends.AskToLeave(2);
        friends.AskToLeave(3);
        friends.End();
    }

    /// <summary>The guests want to close a page or the result, and not to leave the room.</summary>
    [Fact]
    public void Guests_stay_in_the_room_if_they_go_back_just_when_the_host_takes_everybody_to_the_lobby()
    {
        using var friends = new Friends(Mastermind, 4);
        friends.PlayToResult();
        friends.PlayAgain(0);
        for (var guest = 1; guest < 4; guest++)
        {
            friends.GoBack(guest);
            friends.Run(.25);
        }
        friends.Run(3);
        friends.Begin();
    }

    [Fact]
    public void The_result_of_a_vote_keeps_the_names_of_friends_who_leave()
    {
        using var friends = new Friends(Undercover, 4);
        friends.PlayToLastPage();
        friends.Run(12);
        // A guest who was voted out is already at the final result.
        var reader = Enumerable.Range(1, 3).First(guest => friends.Texts(guest).Contains("Continue"));
        var texts = friends.Texts(reader);
        friends.Leave(reader == 3 ? 2 : 3, "What shall we play?");
        friends.WaitForResult(0);
        friends.PlayAgain(0);
        friends.Run(3);
        Assert.Equal(texts, friends.Texts(reader));
    }

    [Fact]
    public void Friends_in_the_lobby_see_who_has_left_while_the_host_looks_at_the_result()
    {
        using var friends = new Friends(Tiles, 4);
        friends.PlayToResult();
        friends.PlayAgain(1);
        friends.PlayAgain(2);
        friends.Run(2);
        friends.Leave(2, "What shall we play?");
        friends.Run(1);
        Assert.Contains("Away", friends.Texts(1));
        Assert.DoesNotContain("Offline", friends.Texts(1));
    }

    /// <summary>One player has no network for a minute. Meanwhile, the others may even start the next game.</summary>
    [Theory]
    [InlineData(Undercover, true)]
    [InlineData(Tiles, true)]
    [InlineData(Drawing, false)]
    [InlineData(Telephone, false)]
    [InlineData(Mastermind, true)]
    public void Players_who_lose_the_connection_at_a_result_can_keep_reading_it_and_join_the_next_game(string game, bool othersPlayOn)
    {
        using var friends = new Friends(game, 4);
        friends.PlayToResult();
        var textsBefore = friends.Texts(3);

        friends.TakeOffline(3);
        friends.Run(35);
        if (othersPlayOn)
        {
            for (var player = 0; player < 3; player++)
                friends.PlayAgain(player);
            friends.Begin(0, 1, 2);
        }
        friends.Run(25);
        Assert.Equal(textsBefore, friends.Texts(3));

        friends.Reconnect(3);
        friends.Run(20);
        if (othersPlayOn)
        {
            Assert.Equal(textsBefore, friends.Texts(3));
            // The player tries to join too early and is refused, but still gets into the game after this one.
            friends.Leave(3, LostConnection);
            friends.Tap(3, "Wolf_Join_Dlink_btn_yes", "OK");
            friends.Tap(3, "ok", "Play again");
            friends.End();
        }

        for (var player = 0; player < 4; player++)
            friends.PlayAgain(player);
        friends.Begin();
    }

    [Fact]
    public void A_player_who_is_still_reconnecting_is_not_added_to_the_others_game()
    {
        using var friends = new Friends(Mastermind, 4);
        friends.PlayToResult();
        friends.TakeOffline(3);
        friends.Run(35);
        for (var player = 0; player < 3; player++)
            friends.PlayAgain(player);
        friends.Begin(0, 1, 2);

        friends.Reconnect(3);
        friends.PlayAgainWhileRejoining(3);
        friends.Run(10);
        Assert.False(friends.IsInRoom(3));
    }

    /// <summary>One player loses the connection while the album is shown, and chooses to see the end without the others.</summary>
    [Theory]
    [InlineData(0, false)]
    [InlineData(3, false)]
    [InlineData(3, true)]
    public void Players_who_saw_the_end_offline_can_join_the_next_game(int offlinePlayer, bool isRefused)
    {
        int[] others = [.. Enumerable.Range(0, 4).Except([offlinePlayer])];
        using var friends = new Friends(Telephone, 4);
        friends.PlayToLastPage();
        friends.TakeOffline(offlinePlayer);
        friends.Run(8);
        friends.Tap(offlinePlayer, "Wolf_Join_Dlink_btn_no", LostConnection);

        if (isRefused)
        {
            friends.WaitForResult(others);
            PlayAgain();
            friends.Begin(others);
            friends.Reconnect(offlinePlayer);
            friends.Tap(offlinePlayer, "Wolf_Join_Dlink_btn_yes", "OK");
            friends.Tap(offlinePlayer, "ok", "Play again");
            friends.End();
        }
        else
        {
            friends.Tap(offlinePlayer, "Wolf_Join_Dlink_btn_no", "Play again");
            friends.Run(3);
            var textsBefore = friends.Texts(offlinePlayer);
            friends.Reconnect(offlinePlayer);
            friends.Run(5);
            friends.WaitForResult(others);
            Assert.Equal(textsBefore, friends.Texts(offlinePlayer));
        }

        PlayAgain();
        friends.Run(35);
        Assert.True(friends.IsAtResult(offlinePlayer));
        friends.PlayAgain(offlinePlayer);
        friends.Begin();

        void PlayAgain()
        {
            foreach (var player in others)
                friends.PlayAgain(player);
        }
    }

    /// <summary>The player's laptop wakes up after the others have finished a later game.</summary>
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    [InlineData(Drawing)]
    [InlineData(Telephone)]
    [InlineData(Mastermind)]
    public void Players_whose_game_ended_long_ago_return_to_the_choice_of_games(string game)
    {
        using var friends = new Friends(game, 4);
        friends.GatherAndBegin();
        friends.SetAsleep(3, true);
        friends.End();
        for (var player = 0; player < 3; player++)
            friends.PlayAgain(player);
        friends.Run(35);
        friends.Begin(0, 1, 2);
        friends.End();

        friends.SetAsleep(3, false);
        friends.Tap(3, "Wolf_Join_Dlink_btn_yes", "OK");
        friends.Tap(3, "ok", "What shall we play?");
    }

    [Fact]
    public void An_invitation_to_the_players_own_room_closes_when_the_connection_is_back()
    {
        using var friends = new Friends(Tiles, 3);
        friends.PlayToResult();
        friends.TakeOffline(2);
        friends.Run(5);
        friends.Invite(2);
        friends.Run(5);
        Assert.False(friends.IsAtResult(2));

        friends.Reconnect(2);
        friends.Run(5);
        Assert.True(friends.IsAtResult(2));
    }

    /// <summary>The app needs some seconds to notice a lost connection. The tap must still count as "ready".</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Play_again_counts_even_if_the_connection_was_lost_at_that_moment(bool hostIsBack)
    {
        using var friends = new Friends(Tiles, 3);
        friends.PlayToResult();
        if (hostIsBack)
            friends.ReturnToLobby(0);
        friends.PlayAgainAndDisconnect(1);
        friends.Run(8);
        Assert.True(friends.IsReady(1));
    }

    [Fact]
    public void A_player_who_becomes_the_host_while_the_winners_are_shown_is_not_asked_to_continue_alone()
    {
        using var friends = new Friends(Drawing, 2);
        friends.PlayToResult();
        friends.ReturnToLobby(0);
        friends.Leave(0, "What shall we play?");
        friends.Run(15);
        Assert.True(friends.IsAtResult(1));
        Assert.DoesNotContain("Continue", friends.Texts(1));
    }

    [Theory]
    [InlineData(Undercover)]
    [InlineData(Telephone)]
    public void Players_can_return_from_a_result_to_the_lobby_after_a_server_failure_and_an_invitation(string game)
    {
        using var friends = new Friends(game, 3, keepsRooms: true);
        friends.PlayToResult();
        friends.KillServer();
        friends.Run(30);
        friends.DeclineInvitation(1);
        friends.Leave(1, LostConnection);
        friends.StartServer();
        friends.Tap(1, "Wolf_Join_Dlink_btn_yes", "I'm ready");
    }

    /// <summary>
    /// All devices have the data for the result, but haven't shown it yet.
    /// When the server is back, the room no longer exists.
    /// </summary>
    [Theory]
    [InlineData(Telephone, false)]
    [InlineData(Telephone, true)]
    [InlineData(Undercover, false)]
    [InlineData(Undercover, true)]
    public void Players_still_see_the_result_if_the_room_is_lost(string game, bool serverComesBack)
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
            if (friends.Texts(player).Contains("Continue"))
                friends.Tap(player, "Continue", "Play again");
            else if (game == Telephone && !serverComesBack)
                friends.DeclineReturn(player);
            friends.Run(3);
            Assert.True(friends.IsAtResult(player));
            Assert.All((string[])["P0", "P1", "P2"], name => Assert.Contains(name, friends.Texts(player)));
        }
    }

    /// <summary>
    /// For example, while a window is moved or a laptop is closed for a moment.
    /// The connection stays open, and all messages arrive together.
    /// </summary>
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    public void Players_whose_app_hung_at_the_end_still_see_the_result(string game)
    {
        using var friends = new Friends(game, 3);
        friends.EndWhileHanging(2);
        friends.WaitForResult(2);
        Assert.True(friends.IsAtResult(2), string.Join(" | ", friends.Texts(2)));
        Assert.All((string[])["P0", "P1", "P2"], name => Assert.Contains(name, friends.Texts(2)));
    }

    /// <summary>The host's device has ended the game without a connection, so the other players don't know about it.</summary>
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    [InlineData(Drawing)]
    [InlineData(Telephone)]
    [InlineData(Mastermind)]
    public void A_player_whose_game_ended_offline_continues_with_the_others(string game)
    {
        using var friends = new Friends(game, 3);
        friends.EndOffline(0);
        friends.Run(30);
        if (friends.IsAtResult(0))
            friends.PlayAgain(0);
        friends.Run(3);
        Assert.False(friends.IsAtResult(0), string.Join(" | ", friends.Texts(0)));
    }

    /// <summary>The player's device had ended the game offline. The next host ends it again when the player returns.</summary>
    [Fact]
    public void The_album_finishes_loading_even_if_it_is_opened_twice_in_a_moment()
    {
        using var friends = new Friends(Telephone, 3);
        friends.EndOffline(0);
        friends.EndOnReturn(0);
        friends.Run(15);
        Assert.DoesNotContain("Gluing in the pictures", friends.Texts(0));
    }

    /// <summary>The reconnect has started before the result was shown.</summary>
    [Fact]
    public void Nothing_covers_the_result_after_a_laptop_was_closed_repeatedly()
    {
        using var friends = new Friends(Undercover, 3);
        friends.PlayToLastPage();
        friends.Sleep(2, 35);
        friends.KillServer();
        friends.Sleep(2, 5);
        friends.Run(30);
        Assert.True(friends.IsAtResult(2) || friends.Texts(2).Contains("Continue"));
    }
}
