/*
 * Checks that guests can join a room on a server known from the host's settings, and that they get
 * back to their seats after leaving, a broken connection or an app restart. xUnit runs the
 * constructor before each test case, so a test starts with the first player already hosting there,
 * and the shared code names that room. Tests then drive the simulated apps through JoinFriend and
 * the inherited helpers, and wait for a text on a screen or a state of the room. Two nested HTTP
 * handlers, put in front of a player's own one, imitate a slow server and a script's response.
 */
using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>The first player's settings name a server elsewhere, which the others don't know.</summary>
public sealed class FriendsServerTests : HomePlay
{
    const string Server = "203.0.113.5:5005";

    readonly string code;

    public FriendsServerTests()
    {
        // The order matters: the server is added to the network, then the first player's settings
        // name it, and only then is the room opened, so that it opens there.
        players.AddServer(Server);
        players.Do(0, () => Servers.ReplaceAddresses($"rooms = {Server}"));
        HostRoom(0);
        code = Ask(0, room => room.ID);
    }

    /// <summary>Joins the first player's room by an invitation, or by following that player from the voice room.</summary>
    void JoinFriend(int player, bool isInvited)
    {
        var address = players.Ask(0, () => user.serverFinder.AddressForOthers(user.room.server));
        players.Do(player, () =>
        {
            if (isInvited)
            {
                user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", Server).ToLink(""));
            }
            else
            {
                user.remote_menu.Open();
                user.remote_menu.Follow(Wolf.GameID.mastermind, code, address);
            }
        });

        // Either the app enters the room directly or it asks first, so the wait accepts both.
        // Waiting for the question alone would hang when there is none.
        players.WaitUntil(() => Sees(player, "Not now") || Ask(player, room => room.ID) == code);
        if (Ask(player, room => room.ID) == code)
            return;
        Tap(player, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => !Sees(player, "Not now"));
        Tap(player, "Join");
    }

    /// <summary>The invitation contains only the address of the server, and the voice room also its key.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_player_who_has_left_can_return_to_the_seat_by_an_invitation_or_by_following_a_friend(bool isInvited)
    {
        // The second player enters one way and returns the other way, so the two cases cover both
        // orders. With false, the player follows the friend first and returns by the invitation.
        JoinFriend(1, isInvited);
        BeginGame();
        players.Do(1, () => user.menu.Wolf_Quit(UIView.MM_Playing));
        players.Run(1);
        JoinFriend(1, !isInvited);
        players.WaitUntil(() => Sees(1, "Guess"));
    }

    /// <summary>
    /// A slow server doesn't prove its key in time. Then the player's secret depends on the address of the server.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_who_joined_while_the_server_was_slow_can_return(bool restartsApp)
    {
        var slow = new SlowServer(players.Computers[1].Http);
        players[1].Platform.Web.Handler = slow;
        JoinFriend(1, isInvited: true);
        players.WaitUntil(() => Ask(1, room => room.ID) == code);
        // The server answers again only after the room was entered, so the join happened without
        // the key and the return meets a server that can prove it.
        slow.IsSlow = false;
        BeginGame();

        if (restartsApp)
        {
            players.Stop(1);
            players.Start(1);
            players.WaitUntil(() => Sees(1, "Your Mastermind room is still open. Join it again?"));
            Tap(1, "Wolf_Join_Dlink_btn_yes");
        }
        else
        {
            players.Network.Computers[Server].Break(code, Uid(1));
            players.Run();
        }
        // "Guess" may still be on the screen from before the break, so the connection is checked
        // too.
        players.WaitUntil(() => Sees(1, "Guess") && Ask(1, room => room.connected));
    }

    /// <summary>The player's secret depends on the key of the server, which the script doesn't name.</summary>
    [Fact]
    public void Players_who_joined_before_a_script_named_the_server_can_return()
    {
        JoinFriend(1, isInvited: true);
        BeginGame();
        players[1].Platform.Web.Handler = new ServerScript(players.Computers[1].Http);
        // The check isn't awaited. The following run gives it time to take in the script's answer
        // before the connection breaks.
        players.Do(1, () => user.envars.CheckEnvars().Forget());
        players.Run();
        players.Network.Computers[Server].Break(code, Uid(1));
        players.Run();
        players.WaitUntil(() => Sees(1, "Guess") && Ask(1, room => room.connected));
    }

    sealed class ServerScript(HttpMessageHandler innerHandler) : DelegatingHandler(innerHandler)
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.Method != HttpMethod.Post)
                return base.SendAsync(request, cancel);
            // With two dollar signs, single braces are plain JSON and double braces insert the
            // constant. The answer holds the address without a key.
            var content = new StringContent($$"""{"result":"Success","server_endpoint":"{{Server}}"}""");
            return Task.FromResult(new HttpResponseMessage { Content = content });
        }
    }

    [Fact]
    public void An_invitation_works_if_the_server_has_a_new_key()
    {
        JoinFriend(1, isInvited: true);
        players.WaitUntil(() => Ask(1, room => room.ID) == code);
        LeaveLobby(1);
        LeaveLobby(0);

        // The same address is added again after both players have left and before the next room
        // opens, so the second player meets a known address with another key.
        players.AddServer(Server);
        Tap(0, "ChooseGame_mm");
        HostRoom(0);
        var nextCode = Ask(0, room => room.ID);
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, nextCode, "P0", Server).ToLink("")));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => !Sees(1, "Not now"));
        Tap(1, "Join");
        players.WaitUntil(() => Ask(1, room => room.ID) == nextCode && Sees(1, Ready));
    }

    /// <summary>
    /// Throwing at once spares the test a real timeout. Requests without "challenge" in their query
    /// still get through, so joining works without the proof.
    /// </summary>
    sealed class SlowServer(HttpMessageHandler innerHandler) : DelegatingHandler(innerHandler)
    {
        public bool IsSlow { get; set; } = true;

        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            IsSlow && request.RequestUri!.Query.Contains("challenge")
                ? throw new HttpRequestException("It takes longer than a second.")
                : base.SendAsync(request, cancel);
    }

    [Fact]
    public void Players_who_follow_a_friend_in_another_house_read_that_the_room_is_not_here()
    {
        players.Do(1, () =>
        {
            user.remote_menu.Open();
            user.remote_menu.Follow(Wolf.GameID.mastermind, "55555", "192.168.7.7:5005");
        });
        players.WaitUntil(() => players[1].Texts().Any(text => text.StartsWith("We can't find that room here.")));
    }

    /// <summary>
    /// "Here" means the server from the player's settings, because friends elsewhere can't reach a laptop at home.
    /// </summary>
    [Fact]
    public void On_another_evening_new_rooms_open_on_the_players_own_server_again()
    {
        players.Do(0, () => ServerFinder.ChooseServer("friends.example:5005"));
        // Thirteen hours in frames of a minute are 780 frames, which keeps the long wait cheap.
        players.Run(13 * 60 * 60, frameTime: 60);
        LeaveLobby(0);
        Tap(0, "ChooseGame_mm");
        Tap(0, "Main_btn_host");
        Tap(0, "Main_server_here");
        players.WaitUntil(() => Sees(0, Ready));
        Assert.Equal(Server, Ask(0, room => room.ip));
    }
}
