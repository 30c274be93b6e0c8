using Frolix.Engine;
using Frolix.Games.Charades;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>Friends at two tables: what leads from the one to the other, and what happens at both.</summary>
public sealed class RoomChangeTests : OnlinePlay
{
    const string Question = "P2 invites you to Mastermind. Join the room?", Returning = "Taking you back to your room", HostChooses = "The host is choosing the settings",
        Return = "You have lost the connection. Join your room again?", NotNow = "Not now", Yes = "Join";

    readonly string here, there;

    public RoomChangeTests()
    {
        here = Host(0);
        Join(1, here);
        there = Host(2);
    }

    void Invite() => players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, there, "P2").ToLink("")));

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

    bool HasLeft() => Ask(0, room => room.Player(Uid(1)).left);

    [Theory]
    [InlineData("on the way back", false)]
    [InlineData("on the way back", true)]
    [InlineData("asked to come back", false)]
    [InlineData("asked to come back", true)]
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
            case "asked to come back":
                ToSettings();
                Cut(1, here);
                players.Until(() => Sees(1, Returning));
                // From here on the line is dead: nothing is delivered.
                players[1].Run(6);
                players[1].Tap(NotNow);
                players[1].Run(1);
                Invite();
                players[1].Run(1);
                Assert.True(Sees(1, Return));
                Tap(1, Yes);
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

    [Theory]
    [InlineData("by following a friend")]
    [InlineData("for another region")]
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
        players.Until(() => Sees(2, "They have already started. Join them for the next game."));
        players.Until(() => Sees(0, "P2 is at the door and joins in after this game"));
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
        players.Run(1);
        players.Stop(1);
        players.Start(1);
        players.Run(.1);
        Invite();
        players.Run(5);
        Assert.True(Sees(1, Question));
        Tap(1, NotNow);
        players.Until(() => Sees(1, "Your Mastermind room is still open. Go back in?"));
        Tap(1, Yes);
        players.Until(() => Sees(1, Ready) && Ask(1, room => room.ID) == here);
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
