using System.Net;
using System.Text;
using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Play.Tests;

/// <summary>Somebody in the same network answers whoever looks for a room, and has none.</summary>
public sealed class StrangeServerTests() : OnlinePlay(3, apart: true)
{
    const string Strange = "192.168.1.66:5005";

    /// <summary>A public key on a curve that nobody knows.</summary>
    const string UnknownCurve = """{"exists":false,"key":"3014300e06072a8648ce3d020106032a030403020004","proof":"00"}""";

    [Theory]
    [InlineData("""{"exists":false}""", "")]
    [InlineData(UnknownCurve, "")]
    [InlineData("", "http://xn--é/")]
    public void A_broken_answer_keeps_nobody_waiting(string text, string location)
    {
        Answer(1, text, location);
        Look(1, "99999");
        players.Until(() => players[1].Texts().Any(text => text.StartsWith("No such room here. Is the code right?")), 20);
    }

    [Fact]
    public void Who_was_led_astray_hosts_at_home_again()
    {
        var code = Host(2);
        Answer(1, """{"exists":true}""");
        players.Network.Home.Remove("192.168.1.12:5005");
        Look(1, code);
        players.Until(() => Sees(1, Ready), 20);

        players.Run(1);
        players[1].Press(Key.Escape);
        Tap(1, "Leave");
        players.Run(1);
        Assert.False(players.Ask(1, () => RoomPlaces.Friends != null));
    }

    /// <summary>The stranger answers first, and has every room.</summary>
    [Fact]
    public void Who_has_met_the_host_before_is_led_nowhere_else()
    {
        Join(1, Host(0));
        Answer(1, """{"exists":true}""");
        var home = players.Network.Home;
        home.Remove("192.168.1.10:5005");
        home["192.168.1.30:5005"] = players.Network;

        foreach (var player in (int[])[0, 1])
        {
            players.Do(player, () => user.menu.Wolf_Quit(UIView.MM_Lobby));
            Tap(player, "Mastermind");
        }
        Join(1, Host(0));
        Assert.Equal("192.168.1.30:5005", Ask(1, room => room.ip));
    }

    [Fact]
    public void Whoever_has_the_old_address_of_the_host_does_not_hear_what_a_seat_is_kept_by()
    {
        var code = Host(0);
        Join(1, code);
        var heard = new List<string>();
        var secret = players.Ask(1, () => user.data.SecretFor(user.room.place));
        players.Do(1, () =>
            Platform.Current.Web.Handler = new StrangeServer(players.Computers[1].Http, "{}", "", "192.168.1.10:5005", heard.Add));

        players.Do(1, () =>
        {
            using var bitmap = new SKBitmap(64, 64);
            user.data.SaveProfilePic(SKImage.FromBitmap(bitmap));
            user.data.profilePicType = 1;
            ProfileController.Instance.UpdateSelfProfile().Forget();
        });
        players.Run(2);
        Assert.DoesNotContain(heard, body => body.Contains(secret));
    }

    void Look(int player, string code)
    {
        Tap(player, "Join a room");
        players[player].Type(code);
        players[player].Press(Key.Enter);
    }

    /// <summary>That is what this player hears from there.</summary>
    void Answer(int player, string text, string location = "")
    {
        players.Network.Home[Strange] = players.Computers[2];
        players.Do(player, () => Platform.Current.Web.Handler = new StrangeServer(players.Computers[player].Http, text, location));
    }

    sealed class StrangeServer(
        HttpMessageHandler others,
        string text, string location,
        string at = Strange,
        Action<string>? heard = null) : HttpMessageHandler
    {
        readonly HttpMessageInvoker others = new(others);

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.RequestUri!.Authority != at)
                return await others.SendAsync(request, cancel);
            if (request.Content is { } content)
                heard?.Invoke(Encoding.Latin1.GetString(await content.ReadAsByteArrayAsync(cancel)));

            var status = location.Length > 0 ? HttpStatusCode.Redirect : HttpStatusCode.OK;
            var answer = new HttpResponseMessage(status) { Content = new StringContent(text) };
            if (location.Length > 0)
                answer.Headers.TryAddWithoutValidation("Location", location);
            return answer;
        }
    }
}
