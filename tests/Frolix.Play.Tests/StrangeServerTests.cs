using System.Net;
using System.Text;
using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Play.Tests;

/// <summary>A stranger in the same network answers the search for a room, but doesn't have the room.</summary>
public sealed class StrangeServerTests() : OnlinePlay(3, hasSeparateComputers: true)
{
    const string StrangeAddress = "192.168.1.66:5005";

    /// <summary>A public key on an unknown curve.</summary>
    const string UnknownCurve = """{"exists":false,"key":"3014300e06072a8648ce3d020106032a030403020004","proof":"00"}""";

    [Theory]
    [InlineData("""{"exists":false}""", "")]
    [InlineData(UnknownCurve, "")]
    [InlineData("", "http://xn--é/")]
    public void The_search_for_a_room_ends_despite_invalid_responses(string text, string location)
    {
        AddStrangeServer(1, text, location);
        EnterCode(1, "99999");
        players.WaitUntil(() => players[1].Texts().Any(text => text.StartsWith("We can't find that room here. Is the code right?")), 20);
    }

    [Fact]
    public void After_a_false_response_players_host_on_their_own_computer_again()
    {
        var code = HostRoom(2);
        AddStrangeServer(1, """{"exists":true}""");
        players.Network.Computers.Remove("192.168.1.12:5005");
        EnterCode(1, code);
        players.WaitUntil(() => Sees(1, Ready), 20);

        LeaveLobby(1);
        Assert.False(players.Ask(1, () => ServerFinder.FriendsServer != null));
    }

    /// <summary>The stranger answers first and claims to have every room.</summary>
    [Fact]
    public void Players_who_know_the_host_are_not_misled_by_a_stranger()
    {
        Join(1, HostRoom(0));
        AddStrangeServer(1, """{"exists":true}""");
        var computers = players.Network.Computers;
        computers.Remove("192.168.1.10:5005");
        computers["192.168.1.30:5005"] = players.Network;

        foreach (var player in (int[])[0, 1])
        {
            players.Do(player, () => user.menu.Wolf_Quit(UIView.MM_Lobby));
            Tap(player, "Mastermind");
        }
        Join(1, HostRoom(0));
        Assert.Equal("192.168.1.30:5005", Ask(1, room => room.ip));
    }

    [Fact]
    public void The_new_owner_of_the_hosts_old_address_does_not_receive_the_secret_for_a_seat()
    {
        var code = HostRoom(0);
        Join(1, code);
        var requestBodies = new List<string>();
        var secret = players.Ask(1, () => user.data.SecretFor(user.room.server));
        players.Do(1, () =>
            Platform.Current.Web.Handler = new StrangeServer(players.Computers[1].Http, "{}", "", "192.168.1.10:5005", requestBodies.Add));

        players.Do(1, () =>
        {
            using var bitmap = new SKBitmap(64, 64);
            user.data.SaveProfilePic(SKImage.FromBitmap(bitmap));
            user.data.profilePicType = 1;
            ProfileController.Instance.UpdateSelfProfile().Forget();
        });
        players.Run(2);
        Assert.DoesNotContain(requestBodies, body => body.Contains(secret));
    }

    void EnterCode(int player, string code)
    {
        Tap(player, "Main_btn_join");
        players[player].Type(code);
        players[player].Press(Key.Enter);
    }

    /// <summary>Adds a server in the home network that always sends this response to the player.</summary>
    void AddStrangeServer(int player, string text, string location = "")
    {
        players.Network.Computers[StrangeAddress] = players.Computers[2];
        players.Do(player, () => Platform.Current.Web.Handler = new StrangeServer(players.Computers[player].Http, text, location));
    }

    sealed class StrangeServer(
        HttpMessageHandler innerHandler,
        string text, string location,
        string address = StrangeAddress,
        Action<string>? onRequest = null) : HttpMessageHandler
    {
        readonly HttpMessageInvoker innerHandler = new(innerHandler);

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.RequestUri!.Authority != address)
                return await innerHandler.SendAsync(request, cancel);
            if (request.Content is { } content)
                onRequest?.Invoke(Encoding.Latin1.GetString(await content.ReadAsByteArrayAsync(cancel)));

            var status = location.Length > 0 ? HttpStatusCode.Redirect : HttpStatusCode.OK;
            var response = new HttpResponseMessage(status) { Content = new StringContent(text) };
            if (location.Length > 0)
                response.Headers.TryAddWithoutValidation("Location", location);
            return response;
        }
    }
}
