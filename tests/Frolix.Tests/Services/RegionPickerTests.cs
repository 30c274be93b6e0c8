using Frolix.Engine;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Tests.Services;

public sealed class RegionPickerTests : IDisposable
{
    readonly Stage stage = new(new App());

    public void Dispose() => stage.Dispose();

    string Region()
    {
        using var _ = stage.Platform.Enter();
        return user.data.locale;
    }

    [Fact]
    public void A_country_that_becomes_known_late_disturbs_nobody_who_is_choosing()
    {
        stage.Platform.Web.Handler = new TestServer { Answer = (_, _) => (200, """{"status":"success","countryCode":"TW"}""") };
        stage.Run(2);
        stage.Tap("Play");
        stage.Run(2);

        var places = Places();
        using (stage.Platform.Enter())
        {
            Servers.Use("geolocation = where.example");
            user.regions.CheckCountry().Forget();
        }
        stage.Run(1);
        Assert.Equal(places, Places());

        stage.Tap("That's us");
        stage.Run(2);
        Assert.Equal("intl", Region());

        float[] Places() => [.. new[] { "hk", "tw", "intl" }.Select(name => stage.Find(name)!.WorldPosition.X)];
    }

    [Fact]
    public void Whoever_plays_for_the_first_time_says_where_and_may_look_around_before()
    {
        stage.Run(2);
        stage.Tap("Play");
        stage.Run(2);
        stage.Tap("tw");
        Assert.Equal("", Region());
        stage.Tap("intl");
        stage.Tap("tw");
        stage.Tap("就是這裡");
        stage.Run(2);
        Assert.Equal("tw", Region());

        // Back on the title, another look changes nothing unless it is confirmed.
        stage.Press(Key.Escape);
        stage.Run(2);
        stage.Tap("btn_locale");
        stage.Run(2);
        stage.Tap("intl");
        Assert.Contains("That's us", stage.Texts());
        stage.Press(Key.Escape);
        stage.Run(2);
        Assert.Equal("tw", Region());
        Assert.Contains("開始玩", stage.Texts());

        // All of the title follows, and whoever has no name too.
        Assert.Contains("玩家", stage.Texts());
        stage.Tap("btn_locale");
        stage.Run(2);
        stage.Tap("intl");
        stage.Tap("That's us");
        stage.Run(2);
        Assert.Contains("Player", stage.Texts());
    }
}
