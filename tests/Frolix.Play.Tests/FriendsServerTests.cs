using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>The first player's own settings name a server elsewhere, which the others don't know.</summary>
public sealed class FriendsServerTests : HomePlay
{
    const string Server = "203.0.113.5:5005";

    readonly string code;

    public FriendsServerTests()
    {
        players.AddServer(Server);
        players.Do(0, () => Servers.Use($"rooms = {Server}"));
        Host(0);
        code = Ask(0, room => room.ID);
    }

    /// <summary>Comes in as by the button beside a friend in the voice room, or by an invitation.</summary>
    void Enter(int player, bool isInvited)
    {
        var at = players.Ask(0, () => user.places.ForOthers(user.room.place));
        players.Do(player, () =>
        {
            if (isInvited)
            {
                user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", Server).ToLink(""));
            }
            else
            {
                user.remote_menu.Open();
                user.remote_menu.Follow(Wolf.GameID.mastermind, code, at).Forget();
            }
        });

        players.Until(() => Sees(player, "Not now") || Ask(player, room => room.ID) == code);
        if (Ask(player, room => room.ID) == code)
            return;
        Tap(player, "Join");
        players.Until(() => !Sees(player, "Not now"));
        Tap(player, "Join");
    }

    /// <summary>Each way tells the app of the server in its own manner.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_has_left_a_game_there_gets_the_seat_back_by_another_way_than_before(bool isInvited)
    {
        Enter(1, isInvited);
        Begin();
        players.Do(1, () => user.menu.Wolf_Quit(UIView.MM_Playing));
        players.Run(1);
        Enter(1, !isInvited);
        players.Until(() => Sees(1, "Guess"));
    }

    /// <summary>Then the server has proved no key in time, and knows the player by the secret for its name.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_has_come_in_while_the_server_was_slow_finds_the_way_back(bool startsAnew)
    {
        var slow = new SlowServer(players.Computers[1].Http);
        players[1].Platform.Web.Handler = slow;
        Enter(1, isInvited: true);
        players.Until(() => Ask(1, room => room.ID) == code);
        slow.IsSlow = false;
        Begin();

        if (startsAnew)
        {
            players.Stop(1);
            players.Start(1);
            players.Until(() => Sees(1, "Your Mastermind room is still open. Go back in?"));
            Tap(1, "Join");
        }
        else
        {
            players.Network.Home[Server].Break(code, Uid(1));
            players.Run();
        }
        players.Until(() => Sees(1, "Guess") && Ask(1, room => room.connected));
    }

    /// <summary>It is known by its key then.</summary>
    [Fact]
    public void Who_has_come_in_before_a_script_names_the_server_finds_the_way_back()
    {
        Enter(1, isInvited: true);
        Begin();
        players[1].Platform.Web.Handler = new Script(players.Computers[1].Http);
        players.Do(1, () => user.envars.CheckEnvars().Forget());
        players.Run();
        players.Network.Home[Server].Break(code, Uid(1));
        players.Run();
        players.Until(() => Sees(1, "Guess") && Ask(1, room => room.connected));
    }

    sealed class Script(HttpMessageHandler others) : DelegatingHandler(others)
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.Method != HttpMethod.Post)
                return base.SendAsync(request, cancel);
            var answer = new StringContent($$"""{"result":"Success","server_endpoint":"{{Server}}"}""");
            return Task.FromResult(new HttpResponseMessage { Content = answer });
        }
    }

    [Fact]
    public void An_invitation_leads_to_a_server_that_has_another_key_by_now()
    {
        Enter(1, isInvited: true);
        players.Until(() => Ask(1, room => room.ID) == code);
        Leave(1);
        Leave(0);

        players.AddServer(Server);
        Tap(0, "Mastermind");
        Host(0);
        var next = Ask(0, room => room.ID);
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, next, "P0", Server).ToLink("")));
        Tap(1, "Join");
        players.Until(() => !Sees(1, "Not now"));
        Tap(1, "Join");
        players.Until(() => Ask(1, room => room.ID) == next && Sees(1, Ready));
    }

    sealed class SlowServer(HttpMessageHandler others) : DelegatingHandler(others)
    {
        public bool IsSlow { get; set; } = true;

        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            IsSlow && request.RequestUri!.Query.Contains("challenge")
                ? throw new HttpRequestException("It takes longer than a second.")
                : base.SendAsync(request, cancel);
    }

    [Fact]
    public void Who_follows_a_friend_in_another_house_reads_that_the_room_isn_t_here()
    {
        players.Do(1, () =>
        {
            user.remote_menu.Open();
            user.remote_menu.Follow(Wolf.GameID.mastermind, "55555", "192.168.7.7:5005").Forget();
        });
        players.Until(() => players[1].Texts().Any(text => text.StartsWith("No such room here.")));
    }

    /// <summary>The one that their own settings name: friends elsewhere find no laptop.</summary>
    [Fact]
    public void Who_has_been_on_other_friends_server_opens_a_room_on_the_own_one_on_another_evening()
    {
        players.Do(0, () => RoomPlaces.Choose("friends.example:5005"));
        players.Run(13 * 60 * 60, frame: 60);
        Leave(0);
        Tap(0, "Mastermind");
        Tap(0, "New room");
        Tap(0, "Here");
        players.Until(() => Sees(0, Ready));
        Assert.Equal(Server, Ask(0, room => room.ip));
    }
}
