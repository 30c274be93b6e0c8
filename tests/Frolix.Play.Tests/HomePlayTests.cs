using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Play.Tests;

/// <summary>Friends in one living room, each with a laptop.</summary>
public sealed class HomePlayTests() : OnlinePlay(3, apart: true)
{
    [Fact]
    public void A_code_is_enough_whoever_hosts_and_the_next_host_does_so_at_home()
    {
        var code = Host(0);
        Join(1, code);
        Join(2, code);
        players.Until(() => Sees(0, "Players: 3"));

        Tap(0, "Open voice");
        foreach (var guest in (int[])[1, 2])
            Tap(guest, "Join voice");
        players.Until(() => Enumerable.Range(0, 3).All(player => Sees(player, "Speakers, no headphones")));
        for (var player = 0; player < 3; player++)
            players[player].Press(Key.Escape);

        // Whoever stays in the voice room plays where that is.
        Leave(1);
        Assert.True(players.Ask(1, () => Servers.IsVisiting));
        players.Do(1, () => user.remote_menu.Leave());
        Assert.False(players.Ask(1, () => Servers.IsVisiting));

        Tap(1, "Mastermind");
        var next = Host(1);
        Leave(2);
        Tap(2, "Mastermind");
        Tap(2, "Join a room");
        players[2].Type(next);
        players[2].Press(Key.Enter);
        players.Until(() => Sees(2, "The room is on another computer. If you join, you leave your rooms here."));
        Assert.False(players.Ask(2, () => user.remote.HasLeft()));
        Tap(2, "OK");
        players.Until(() => Sees(2, Ready) && Sees(1, "Players: 2"));
        Assert.True(players.Ask(2, () => user.remote.HasLeft()));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_has_lost_the_line_or_starts_anew_finds_the_own_seat_also_when_the_host_has_another_address(bool startsAnew)
    {
        var code = Host(0);
        Join(1, code);
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        Tap(0, "Start");
        players.Until(() => Sees(1, "Guess"));

        // Somebody else has got the old one, and would like to know more.
        var home = players.Network.Home;
        (home["192.168.1.10:5005"], home["192.168.1.30:5005"]) = (players.Computers[2], players.Network);
        Cut(1, code);
        if (startsAnew)
        {
            players.Stop(1);
            players.Start(1);
            players.Until(() => Sees(1, "Join"), 20);
            Tap(1, "Join");
        }
        players.Until(() => Sees(1, "Guess") && Ask(0, room => room.Player(Uid(1)).disconnected == false), 20);
        Assert.Equal("192.168.1.30:5005", Ask(1, room => room.ip));
    }

    [Fact]
    public void An_invitation_leads_there_too_and_costs_nothing_until_its_room_is_found()
    {
        var code = Host(0);
        Tap(0, "QR code");
        Tap(0, "Copy invitation");
        var invitation = players[0].Platform.Clipboard.Text;
        Assert.Contains("http://192.168.1.10:5005/frolix?param=", invitation);

        // Pasted where the code goes, it is as good as that.
        Tap(1, "Join a room");
        players[1].Platform.Clipboard.Text = invitation;
        players[1].Press(Key.V, control: true);
        players[1].Press(Key.Enter);
        players.Until(() => Sees(1, Ready) && Ask(0, room => room.playerCount) == 2);

        // The host's machine has another address by now.
        var home = players.Network.Home;
        home.Remove("192.168.1.10:5005");
        home["192.168.1.30:5005"] = players.Network;
        var own = Host(2);
        players.Do(2, () => user.links.ReceiveLink(invitation[invitation.IndexOf("http")..]));
        players.Until(() => Sees(2, "P0 invites you to Mastermind. Join the room?\nThe room is on another computer. If you join, you leave your rooms here."));
        Assert.Equal(own, Ask(2, room => room.ID));
        Tap(2, "Join");
        players.Until(() => !Sees(2, "Not now"));
        Tap(2, "Join");
        players.Until(() => Ask(2, room => room.ID) == code && Ask(0, room => room.playerCount) == 3);

        // The host's second window is at home.
        players.Do(0, () => Assert.False(new Invitation(Wolf.GameID.mastermind, code, "", "192.168.1.30:5005").IsElsewhere));
    }

    /// <summary>Else each of them talks to nobody, in a room with the same code.</summary>
    [Fact]
    public void Whose_voice_room_is_gone_with_a_friends_computer_and_who_hosts_a_game_does_not_sit_in_it_alone()
    {
        TalkOn();
        Tap(1, "Mastermind");

        players.Stop(0);
        players.Network.Kill();
        players.Run(3);
        Tap(1, "New room");
        players.Until(() => Sees(1, "The line to your voice room is lost. Leave it and open a room here?"));
        Tap(1, "OK");
        players.Until(() => Sees(1, Ready), 40);
        players.Run(10);
        Assert.True(players.Ask(1, () => user.remote.HasLeft()));
    }

    [Fact]
    public void A_code_is_enough_also_when_the_server_of_another_evening_is_silent()
    {
        var code = Host(0);
        players.Do(1, () => Servers.Visit("192.168.1.99:5005"));
        players.Run(1);
        Join(1, code);
    }

    [Fact]
    public void A_visit_ends_also_where_a_server_for_everybody_was_on_another_evening()
    {
        var code = Host(0);
        Join(1, code);
        players.Do(1, () =>
        {
            const string Known = "server_192.168.1.10:5005";
            Preferences.SetString(Known, Preferences.GetString(Known).Split(' ')[0]);
        });
        Leave(1);
        Tap(1, "Mastermind");
        Join(1, code);
        Leave(1);
        Assert.False(players.Ask(1, () => Servers.IsVisiting));
    }

    [Fact]
    public void Who_is_in_a_room_already_stays_there_whichever_address_of_its_computer_an_invitation_names()
    {
        // It has a cable and Wi-Fi, or had another address when the invitation was sent.
        players.Network.Home["192.168.1.30:5005"] = players.Network;
        var code = Host(0);
        Join(1, code);
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.30:5005").ToLink("")));
        players.Run(2);
        if (Sees(1, "Not now"))
            Tap(1, "Join");
        players.Run(2);
        Assert.False(Sees(1, "You are already in this room in another window. Close that one to play on here."));
        Assert.Equal(code, Ask(1, room => room.ID));
    }

    /// <summary>The question must not name a price that nobody pays: friends would rather stay away from the game.</summary>
    [Fact]
    public void Who_talks_with_the_host_reads_of_no_room_to_leave_whichever_address_the_invitation_names()
    {
        players.Network.Home["192.168.1.30:5005"] = players.Network;
        var code = TalkOn();
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.30:5005").ToLink("")));
        players.Until(() => Sees(1, "Not now"));
        Assert.DoesNotContain(players[1].Texts(), text => text.Contains("you leave your rooms"));
    }

    /// <summary>Between two games somebody wants to come in a moment too early. Else the others miss that voice all evening, and nobody is told.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_knocks_while_the_line_blinks_is_back_among_the_friends_in_the_voice_room_afterwards(bool isInvited)
    {
        var code = TalkOn();
        if (isInvited)
        {
            players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", "192.168.1.10:5005").ToLink("")));
            Tap(1, "Join");
            players.Until(() => Sees(1, $"Room {code}"));
        }
        else
        {
            Tap(1, "Mastermind");
            Tap(1, "Join a room");
            players[1].Type(code);
        }
        players.Run(1);

        players.Network.Home.Remove("192.168.1.10:5005");
        players.Network.Break(players.Ask(1, () => user.remote.ID), Uid(1));
        players.Run(2);
        players[1].Tap("Join");
        players.Run(6);
        players.Network.Home["192.168.1.10:5005"] = players.Network;
        players.Run(20);
        Assert.Equal(2, players.Ask(1, () => user.remote.d_players.Count));
    }

    [Fact]
    public void Whoever_goes_home_first_reads_that_friends_play_on_their_computer()
    {
        const string Note = "Friends are in a room on this computer. Leave it on and Frolix open until they are done.";
        var code = Host(0);
        players[0].Press(Key.Escape);
        players.Run(5);
        Assert.False(Sees(0, Note));
        Tap(0, "Stay");
        Join(1, code);
        players.Run(5);
        foreach (var player in (int[])[1, 0])
        {
            players[player].Press(Key.Escape);
            players.Run(1);
            Assert.Equal(player == 0, Sees(player, Note));
            Tap(player, player == 0 ? "Leave" : "Stay");
        }

        // Wherever the host is by now.
        players.Run(1);
        players[0].Press(Key.Escape);
        players.Run(1);
        Assert.True(players[0].Platform.KeepsAwake);
        Assert.False(players.Ask(0, () => user.menu.MayClose(() => { })));
        players.Run(1);
        Assert.True(Sees(0, Note));
        Tap(0, "Stay");
        Leave(1);
        players.Run(5);
        Assert.False(players[0].Platform.KeepsAwake);
        Assert.True(players.Ask(0, () => user.menu.MayClose(() => { })));
    }

    /// <summary>The second player has left the first one's game, and not the voice room beside it. Returns the game's code.</summary>
    string TalkOn()
    {
        var code = Host(0);
        Join(1, code);
        Tap(0, "Open voice");
        Tap(1, "Join voice");
        players.Until(() => Sees(1, "Speakers, no headphones"));
        players[1].Press(Key.Escape);
        Leave(1);
        return code;
    }

    void Leave(int player)
    {
        players.Run(1);
        players[player].Press(Key.Escape);
        Tap(player, "Leave");
        players.Run(1);
    }
}
