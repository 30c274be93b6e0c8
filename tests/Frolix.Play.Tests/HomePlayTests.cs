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

    void Leave(int player)
    {
        players.Run(1);
        players[player].Press(Key.Escape);
        Tap(player, "Leave");
        players.Run(1);
    }
}
