using Frolix.Engine;
using Frolix.Games.Charades;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>Friends at two tables: what leads from the one to the other, and what happens at both.</summary>
public sealed class RoomChangeTests : OnlinePlay
{
    const string Question = "P2 invites you to Mastermind. Join the room?";
    const string Returning = "Taking you back to your room";
    const string HostChooses = "The host is choosing the settings";
    const string Return = "You have lost the connection. Join your room again?";
    const string NotNow = "Not now", Yes = "Join";

    readonly string here, there;

    public RoomChangeTests()
    {
        here = Host(0);
        Join(1, here);
        there = Host(2);
    }

    void Invite() => Invite(1, there);

    void Invite(int player, string code, string friend = "P2", string server = "") =>
        players.Do(player, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, friend, server).ToLink("")));

    /// <summary>As by the button beside a friend in the voice room.</summary>
    void Follow(int player, string code) => players.Do(player, () =>
    {
        user.remote_menu.Open();
        user.remote_menu.Follow(Wolf.GameID.mastermind, code).Forget();
    });

    void ToSettings()
    {
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        players.Until(() => Sees(1, HostChooses));
    }

    /// <summary>Until the player is asked whether to come back.</summary>
    void CutForLong()
    {
        Cut(1, here);
        players.Until(() => Sees(1, Returning));
        // From here on the line is dead: nothing is delivered.
        players[1].Run(6);
        players[1].Tap(NotNow);
        players[1].Run(1);
    }

    void StartAnew()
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
    public void An_invitation_waits_for_its_answer_and_costs_no_room(string moment, bool accepts)
    {
        switch (moment)
        {
            case "on the way back":
                ToSettings();
                Cut(1, here);
                players.Until(() => Sees(1, Returning));
                Invite();
                break;
            case "the line blinks":
                ToSettings();
                Invite();
                players.Until(() => Sees(1, Question));
                Cut(1, here);
                players.Until(() => Sees(1, Returning));
                break;
            default:
                Tap(1, Ready);
                players.Do(1, () => user.remote_menu.Open());
                Invite();
                players.Until(() => Sees(1, Question));
                Tap(0, Ready);
                Tap(0, Next);
                break;
        }
        players.Until(() => Sees(1, Question));
        players.Run(2);
        Assert.Equal((here, true, Wolf.StatusID.setting), Ask(1, room => (room.ID, room.connected, room.roomStatus.status)));

        Tap(1, accepts ? Yes : NotNow);
        if (accepts)
        {
            players.Until(HasLeft, 1);
            Tap(1, Yes);
            players.Until(() => Sees(2, "Players: 2"));
            return;
        }
        players.Until(() => Sees(1, HostChooses));
        players.Run(2);
        Assert.False(Sees(1, NotNow) || HasLeft());
        players[0].Press(Key.Escape);
        Tap(0, "Back to the lobby");
        Tap(1, "Not yet");
    }

    /// <summary>The own room may be gone for good. Else "Join" is taken for the answer to the question that lies above.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_invitation_takes_the_place_of_the_question_about_a_lost_room(bool accepts)
    {
        ToSettings();
        CutForLong();
        Invite(1, "50000");
        Tap(1, "Close");
        players.Until(() => Sees(1, Return));

        Invite();
        players.Until(() => Sees(1, Question));
        Tap(1, accepts ? Yes : NotNow);
        if (accepts)
        {
            Tap(1, Yes);
            players.Until(() => Sees(2, "Players: 2"));
            return;
        }

        players.Until(() => Sees(1, Return));
        // The question is about the same room.
        Invite(1, here, "P0");
        Tap(1, Yes);
        players.Until(() => Sees(1, HostChooses));
        players.Run(2);
        Assert.False(Sees(1, NotNow));
    }

    [Fact]
    public void Who_has_declined_the_way_back_into_a_lobby_comes_in_anew()
    {
        Tap(1, Ready);
        CutForLong();
        Tap(1, NotNow);
        players.Run(40, frame: .05);
        Tap(1, "Mastermind");
        Join(1, here);
    }

    /// <summary>The host of a lobby is invited to a game that has begun, or begins before there is an answer.</summary>
    [Theory]
    [InlineData(true, "")]
    [InlineData(false, "")]
    [InlineData(false, "192.168.1.20:5005")]
    public void An_invitation_to_a_running_game_costs_nobody_the_own_room(bool hasBegun, string server)
    {
        Tap(2, Ready);
        if (hasBegun)
            ToSettings();
        Invite(2, here, "P0", server);
        if (!hasBegun)
        {
            players.Until(() => players[2].Texts().Any(text => text.StartsWith("P0 invites you")));
            players.Run(2);
            ToSettings();
            Tap(2, Yes);
        }

        players.Until(() => Sees(2, "They are at a game. You can come in when they are back in the lobby."));
        players.Until(() => Sees(0, "P2 is at the door and can come in when you're back in the lobby"));
        Tap(2, "Close");
        players.Run(1);
        Assert.True(Sees(2, "Not yet") && !Sees(2, NotNow));
        Assert.Equal((there, true, true, 1), Ask(2, room => (room.ID, room.isHost, room.selfPlayer.ready, room.playerCount)));
        Assert.Equal((there, false), players.Ask(2, () => (user.data.lastJoinedRoom, RoomPlaces.Friends != null)));
    }

    [Theory]
    [InlineData("by following a friend")]
    [InlineData("for another region")]
    [InlineData("home while the line breaks")]
    public void Nobody_waits_for_who_goes_elsewhere(string way)
    {
        ToSettings();
        if (way == "by following a friend")
        {
            Follow(1, there);
            players.Until(HasLeft, 1);
            players.Until(() => Sees(2, "Players: 2"));
            return;
        }

        if (way == "home while the line breaks")
        {
            players.Run(1);
            players[1].Press(Key.Escape);
            players.Run(1);
            players[1].Tap("Leave");
            Cut(1, here);
            players.Until(HasLeft, 3);
            players.Run(1);
            Assert.True(Ask(1, room => room.HasLeft()));
            return;
        }

        // Who never chose one has one all the same, and may say so.
        foreach (var region in (string[])["intl", "hk"])
        {
            Assert.False(HasLeft());
            players.Do(1, () => user.menu.Settings_SetLocale());
            Tap(1, region);
            Tap(1, "That's us");
        }
        players.Until(HasLeft, 1);
    }

    [Fact]
    public void Who_can_t_follow_keeps_the_role_and_who_has_a_seat_in_the_game_may_come_back()
    {
        ToSettings();
        players.Run(1);
        players[1].Press(Key.Escape);
        Tap(1, "Leave");
        players.Until(HasLeft, 1);
        Tap(1, "Mastermind");
        Join(1, there);
        Tap(2, Ready);

        Follow(2, here);
        players.Until(() => Sees(2, "They are at a game. You can come in when they are back in the lobby."));
        players.Until(() => Sees(0, "P2 is at the door and can come in when you're back in the lobby"));
        Tap(2, "OK");
        players.Run(1);
        Assert.Equal((there, true, true, 2), Ask(2, room => (room.ID, room.isHost, room.selfPlayer.ready, room.playerCount)));

        Follow(1, here);
        players.Until(() => Sees(1, HostChooses) && !HasLeft());
        Assert.Equal(1, Ask(2, room => room.playerCount));
    }

    [Fact]
    public void An_invitation_that_is_tapped_at_the_start_comes_before_the_way_back()
    {
        StartAnew();
        Invite();
        players.Run(5);
        Assert.True(Sees(1, Question));
        Tap(1, NotNow);
        players.Until(() => Sees(1, "Your Mastermind room is still open. Go back in?"));
        Tap(1, Yes);
        players.Until(() => Sees(1, Ready) && Ask(1, room => room.ID) == here);
    }

    [Fact]
    public void One_answer_is_enough_for_a_room_whoever_invites_there()
    {
        StartAnew();
        Invite(1, here, "P0");
        Invite(1, here, "P2");
        Tap(1, NotNow);
        players.Run(5);
        Assert.False(Sees(1, NotNow));

        Invite(1, there, "P2");
        Invite(1, there, "P0");
        Tap(1, Yes);
        players.Run(2);
        Assert.False(Sees(1, NotNow));
        Tap(1, Yes);
        players.Until(() => Sees(2, "Players: 2"));
    }

    /// <summary>A friend sends two links, and somebody calls back into the room that one is about to leave.</summary>
    [Fact]
    public void Who_follows_an_invitation_is_still_asked_to_talk_and_no_longer_to_stay()
    {
        Tap(2, "Open voice");
        players.Until(() => Sees(2, "Voice room"));
        Invite();
        Invite(1, here, "P0");
        var voice = players.Ask(2, () => user.remote.ID);
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.remote, voice, "P2").ToLink("")));

        Tap(1, Yes);
        players.Until(() => Sees(1, "P2 invites you to a voice room. Join it?"));
        Tap(1, Yes);
        Tap(1, "Join a room");
        players.Until(() => players.Ask(2, () => user.remote.d_players.Count) == 2);
        players[1].Press(Key.Escape);
        Tap(1, Yes);
        players.Until(() => Ask(2, room => room.playerCount) == 2);
    }

    [Fact]
    public void Who_is_invited_back_finds_the_place_as_it_was()
    {
        Tap(1, Ready);
        CutForLong();
        Tap(1, NotNow);
        Invite(1, here, "P0");
        Tap(1, Yes);
        Tap(1, Yes);
        players.Until(() => Sees(1, "Not yet"));
    }

    [Fact]
    public void Who_was_typing_goes_on_after_an_invitation_and_who_was_dressing_up_sees_where_it_leads()
    {
        ToEntry();
        Tap(1, "Join a room");
        players[1].Type(there[..2]);

        Invite();
        players.Until(() => Sees(1, Question));
        players.Run(1);
        players[1].Type("0");
        players[1].Press(Key.Escape);
        players.Run(1);
        players[1].Type(there[2..]);
        players[1].Press(Key.Enter);
        players.Until(() => Sees(2, "Players: 2"));

        players.Run(1);
        ToEntry();
        Tap(1, "Avatar");
        players.Until(() => Sees(1, "Dress up"));
        Invite();
        Tap(1, Yes);
        players.Run(1);
        Assert.False(Sees(1, "Dress up"));

        void ToEntry()
        {
            players[1].Press(Key.Escape);
            Tap(1, "Leave");
            Tap(1, "Mastermind");
            players.Run(1);
            if (Sees(1, "OK"))
                Tap(1, "OK"); // a greeting, once the server's texts are here
        }
    }

    [Theory]
    [InlineData("Guess_Playing/countdown", 0)]
    [InlineData("Guess_Playing/word", 3)]
    [InlineData("GuessSong_Playing/whose-point", 5)]
    public void What_an_invitation_lies_over_waits_too(string sample, double seconds)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        using var app = stage.Platform.Enter();
        Assert.True(stage.RunUntil(() => $"{user.menu.currentViewEnum}".EndsWith("_Playing")));
        stage.Run(seconds);
        var left = GuessGame.Instance.f_timeLeft;

        user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, there, "P2").ToLink(""));
        stage.Run(9);
        Assert.Equal((UIView.Wolf_Join_Dlink, true), (user.menu.currentViewEnum, $"{user.menu.lastViewEnum}".EndsWith("_Pause")));
        Assert.InRange(GuessGame.Instance.f_timeLeft, left - .1f, left);
    }
}
