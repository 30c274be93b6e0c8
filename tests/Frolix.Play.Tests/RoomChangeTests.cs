using Frolix.Engine;
using Frolix.Games.Charades;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>Friends in two rooms, and how invitations lead from one room to the other.</summary>
public sealed class RoomChangeTests : OnlinePlay
{
    const string InvitationQuestion = "P2 has invited you to play Mastermind. Join the room?";
    const string ReconnectMessage = "Taking you back to your room";
    const string HostChooses = "P0 is choosing the settings";
    const string ReturnQuestion = "You've lost the connection. Join your room again?";
    const string NotNow = "Not now", Yes = "Join";

    readonly string firstCode, secondCode;

    public RoomChangeTests()
    {
        firstCode = HostRoom(0);
        Join(1, firstCode);
        secondCode = HostRoom(2);
    }

    void Invite() => Invite(1, secondCode);

    void Invite(int player, string code, string friend = "P2", string server = "") =>
        players.Do(player, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, friend, server).ToLink("")));

    /// <summary>Works like the button next to a friend in the voice room.</summary>
    void Follow(int player, string code) => players.Do(player, () =>
    {
        user.remote_menu.Open();
        user.remote_menu.Follow(Wolf.GameID.mastermind, code);
    });

    void GoToSettings()
    {
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        players.WaitUntil(() => Sees(1, HostChooses));
    }

    /// <summary>Disconnects the player until the app asks whether to return.</summary>
    void DisconnectForLong()
    {
        Disconnect(1, firstCode);
        players.WaitUntil(() => Sees(1, ReconnectMessage));
        // From here on, no messages are delivered.
        players[1].Run(6);
        players[1].Tap(NotNow);
        players[1].Run(1);
    }

    void RestartApp()
    {
        players.Run(1);
        players.Stop(1);
        players.Start(1);
        players.Run(.1);
    }

    bool HasLeft() => Ask(0, room => room.Player(Uid(1)).left);

    [Theory]
    [InlineData("on the way back", false)]
    [InlineData("on the way back", true)]
    [InlineData("the line blinks", false)]
    [InlineData("the host goes on", true)]
    public void An_invitation_waits_for_its_answer_and_leaves_the_player_in_the_room(string moment, bool accepts)
    {
        switch (moment)
        {
            case "on the way back":
                GoToSettings();
                Disconnect(1, firstCode);
                players.WaitUntil(() => Sees(1, ReconnectMessage));
                Invite();
                break;
            case "the line blinks":
                GoToSettings();
                Invite();
                players.WaitUntil(() => Sees(1, InvitationQuestion));
                Disconnect(1, firstCode);
                players.WaitUntil(() => Sees(1, ReconnectMessage));
                break;
            default:
                Tap(1, Ready);
                players.Do(1, () => user.remote_menu.Open());
                Invite();
                players.WaitUntil(() => Sees(1, InvitationQuestion));
                Tap(0, Ready);
                Tap(0, Next);
                break;
        }
        players.WaitUntil(() => Sees(1, InvitationQuestion));
        players.Run(2);
        Assert.Equal((firstCode, true, Wolf.StatusID.setting), Ask(1, room => (room.ID, room.connected, room.roomStatus.status)));

        Tap(1, accepts ? Yes : NotNow);
        if (accepts)
        {
            players.WaitUntil(HasLeft, 1);
            Tap(1, Yes);
            players.WaitUntil(() => Sees(2, "Players: 2"));
            return;
        }
        players.WaitUntil(() => Sees(1, HostChooses));
        players.Run(2);
        Assert.False(Sees(1, NotNow) || HasLeft());
        players[0].Press(Key.Escape);
        Tap(0, "RoomSetting_btn_lobby");
        Tap(1, "wolf_setting_unready");
    }

    /// <summary>The player's own room may never return. "Join" must answer the invitation, not the question below it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_invitation_replaces_the_question_about_a_lost_room(bool accepts)
    {
        GoToSettings();
        DisconnectForLong();
        Invite(1, "50000");
        Tap(1, "common_btn_close");
        players.WaitUntil(() => Sees(1, ReturnQuestion));

        Invite();
        players.WaitUntil(() => Sees(1, InvitationQuestion));
        Tap(1, accepts ? Yes : NotNow);
        if (accepts)
        {
            Tap(1, Yes);
            players.WaitUntil(() => Sees(2, "Players: 2"));
            return;
        }

        players.WaitUntil(() => Sees(1, ReturnQuestion));
        // This invitation leads to the same room as the question.
        Invite(1, firstCode, "P0");
        Tap(1, Yes);
        players.WaitUntil(() => Sees(1, HostChooses));
        players.Run(2);
        Assert.False(Sees(1, NotNow));
    }

    [Fact]
    public void An_invitation_only_warns_about_leaving_a_game_until_the_game_ends()
    {
        GoToSettings();
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(1, "Guess 1 of 10"));
        Invite();
        players.WaitUntil(() => Sees(1, $"{InvitationQuestion}\nYou'll leave the game you're in."));
        players.Do(0, () => user.room.EarlyEndGame());
        players.WaitUntil(() => Sees(1, InvitationQuestion));
    }

    [Fact]
    public void Players_who_declined_to_return_to_a_lobby_can_join_it_again()
    {
        Tap(1, Ready);
        DisconnectForLong();
        Tap(1, NotNow);
        players.Run(40, frameTime: .05);
        Tap(1, "ChooseGame_mm");
        Join(1, firstCode);
    }

    /// <summary>The host of a lobby is invited to a game that has already started, or starts before the answer.</summary>
    [Theory]
    [InlineData(true, "")]
    [InlineData(false, "")]
    [InlineData(false, "192.168.1.20:5005")]
    public void Players_keep_their_own_room_if_they_are_invited_to_a_running_game(bool hasBegun, string server)
    {
        Tap(2, Ready);
        if (hasBegun)
            GoToSettings();
        Invite(2, firstCode, "P0", server);
        if (!hasBegun)
        {
            players.WaitUntil(() => players[2].Texts().Any(text => text.StartsWith("P0 has invited you")));
            players.Run(2);
            GoToSettings();
            Tap(2, Yes);
        }

        players.WaitUntil(() => Sees(2, "They're in the middle of a game. You can join when they're back in the lobby."));
        Tap(2, "common_btn_close");
        players.Run(1);
        Assert.True(Sees(2, "Not yet") && !Sees(2, NotNow));
        Assert.Equal(
            (secondCode, true, true, 1),
            Ask(2, room => (room.ID, room.isHost, room.selfPlayer.ready, room.playerCount)));
        Assert.Equal((secondCode, false), players.Ask(2, () => (user.data.lastJoinedRoom, ServerFinder.FriendsServer != null)));
    }

    [Theory]
    [InlineData("by following a friend")]
    [InlineData("for another region")]
    [InlineData("home while the line breaks")]
    public void The_others_do_not_wait_for_players_who_go_elsewhere(string exit)
    {
        GoToSettings();
        if (exit == "by following a friend")
        {
            Follow(1, secondCode);
            players.WaitUntil(HasLeft, 1);
            players.WaitUntil(() => Sees(2, "Players: 2"));
            return;
        }

        if (exit == "home while the line breaks")
        {
            players.Run(1);
            players[1].Press(Key.Escape);
            players.Run(1);
            players[1].Tap("common_btn_leave");
            Disconnect(1, firstCode);
            players.WaitUntil(HasLeft, 3);
            players.Run(1);
            Assert.True(Ask(1, room => room.HasLeft()));
            return;
        }

        // The first region is the default one, so choosing it doesn't leave the room.
        foreach (var region in (string[])["intl", "hk"])
        {
            Assert.False(HasLeft());
            players.Do(1, () => user.menu.Settings_SetLocale());
            Tap(1, region);
            Tap(1, "Locale_btn_confirm");
        }
        players.WaitUntil(HasLeft, 1);
    }

    [Fact]
    public void A_host_who_cannot_follow_a_friend_stays_the_host_and_players_with_a_seat_can_return()
    {
        GoToSettings();
        players.Run(1);
        players[1].Press(Key.Escape);
        Tap(1, "common_btn_leave");
        players.WaitUntil(HasLeft, 1);
        Tap(1, "ChooseGame_mm");
        Join(1, secondCode);
        Tap(2, Ready);

        Follow(2, firstCode);
        players.WaitUntil(() => Sees(2, "They're in the middle of a game. You can join when they're back in the lobby."));
        Tap(2, "ok");
        players.Run(1);
        Assert.Equal(
            (secondCode, true, true, 2),
            Ask(2, room => (room.ID, room.isHost, room.selfPlayer.ready, room.playerCount)));

        Follow(1, firstCode);
        players.WaitUntil(() => Sees(1, HostChooses) && !HasLeft());
        Assert.Equal(1, Ask(2, room => room.playerCount));
    }

    [Fact]
    public void An_invitation_at_the_start_is_shown_before_the_question_about_the_last_room()
    {
        RestartApp();
        Invite();
        players.Run(5);
        Assert.True(Sees(1, InvitationQuestion));
        Tap(1, NotNow);
        players.WaitUntil(() => Sees(1, "Your Mastermind room is still open. Join it again?"));
        Tap(1, Yes);
        players.WaitUntil(() => Sees(1, Ready) && Ask(1, room => room.ID) == firstCode);
    }

    [Fact]
    public void Several_invitations_to_one_room_need_only_one_answer()
    {
        RestartApp();
        Invite(1, firstCode, "P0");
        Invite(1, firstCode, "P2");
        Tap(1, NotNow);
        players.Run(5);
        Assert.False(Sees(1, NotNow));

        Invite(1, secondCode, "P2");
        Invite(1, secondCode, "P0");
        Tap(1, Yes);
        players.Run(2);
        Assert.False(Sees(1, NotNow));
        Tap(1, Yes);
        players.WaitUntil(() => Sees(2, "Players: 2"));
    }

    /// <summary>
    /// One invitation leads to a new game and one to its voice room.
    /// A third one leads back to the room that the player is leaving.
    /// </summary>
    [Fact]
    public void Players_who_accept_an_invitation_are_still_invited_to_talk_but_not_back_to_the_old_room()
    {
        Tap(2, "Lobby_voice_open");
        players.WaitUntil(() => Sees(2, "Voice room"));
        Invite();
        Invite(1, firstCode, "P0");
        var voice = players.Ask(2, () => user.remote.ID);
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.remote, voice, "P2").ToLink("")));

        Tap(1, Yes);
        players.WaitUntil(() => Sees(1, "P2 has invited you to a voice room. Join it?"));
        Tap(1, Yes);
        Tap(1, "Main_btn_dialog_join");
        players.WaitUntil(() => players.Ask(2, () => user.remote.d_players.Count) == 2);
        players[1].Press(Key.Escape);
        Tap(1, Yes);
        players.WaitUntil(() => Ask(2, room => room.playerCount) == 2);
    }

    [Fact]
    public void Players_who_are_invited_back_are_still_ready()
    {
        Tap(1, Ready);
        DisconnectForLong();
        Tap(1, NotNow);
        Invite(1, firstCode, "P0");
        Tap(1, Yes);
        Tap(1, Yes);
        players.WaitUntil(() => Sees(1, "Not yet"));
    }

    [Fact]
    public void Typing_continues_after_a_declined_invitation_and_an_accepted_one_closes_the_avatar_page()
    {
        ReturnToEntry();
        Tap(1, "Main_btn_join");
        players[1].Type(secondCode[..2]);

        Invite();
        players.WaitUntil(() => Sees(1, InvitationQuestion));
        players.Run(1);
        players[1].Type("0");
        players[1].Press(Key.Escape);
        players.Run(1);
        players[1].Type(secondCode[2..]);
        players[1].Press(Key.Enter);
        players.WaitUntil(() => Sees(2, "Players: 2"));

        players.Run(1);
        ReturnToEntry();
        Tap(1, "Profile_btn_icon");
        players.WaitUntil(() => Sees(1, "Dress up"));
        Invite();
        Tap(1, Yes);
        players.Run(1);
        Assert.False(Sees(1, "Dress up"));

        void ReturnToEntry()
        {
            LeaveLobby(1);
            Tap(1, "Mastermind");
            players.Run(1);
            if (Sees(1, "OK"))
                Tap(1, "OK"); // closes a greeting, which appears only after its texts were downloaded
        }
    }

    [Theory]
    [InlineData("Guess_Playing/countdown", 0)]
    [InlineData("Guess_Playing/word", 3)]
    [InlineData("GuessSong_Playing/whose-point", 5)]
    public void A_game_pauses_below_an_invitation(string sample, double seconds)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        using var app = stage.Platform.Enter();
        Assert.True(stage.RunUntil(() => $"{user.menu.currentViewEnum}".EndsWith("_Playing")));
        stage.Run(seconds);
        var timeLeft = GuessGame.Instance.f_timeLeft;

        user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, secondCode, "P2").ToLink(""));
        stage.Run(9);
        Assert.Equal((UIView.Wolf_Join_Dlink, true), (user.menu.currentViewEnum, $"{user.menu.lastViewEnum}".EndsWith("_Pause")));
        Assert.InRange(GuessGame.Instance.f_timeLeft, timeLeft - .1f, timeLeft);
    }
}
