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
    public void The_regions_keep_their_places_if_the_country_becomes_known_late()
    {
        stage.Platform.Web.Handler = new TestServer { Answer = (_, _) => (200, """{"status":"success","countryCode":"TW"}""") };
        stage.Run(2);
        stage.Tap("Title_btn_start");
        stage.Run(2);

        var positions = RegionPositions();
        using (stage.Platform.Enter())
        {
            Servers.ReplaceAddresses("geolocation = where.example");
            user.regions.CheckCountry().Forget();
        }
        stage.Run(1);
        Assert.Equal(positions, RegionPositions());

        stage.Tap("Locale_btn_confirm");
        stage.Run(2);
        Assert.Equal("intl", Region());

        float[] RegionPositions() => [.. new[] { "hk", "tw", "intl" }.Select(name => stage.Find(name)!.WorldPosition.X)];
    }

    [Fact]
    public void New_players_choose_a_region_and_can_preview_the_others()
    {
        stage.Run(2);
        stage.Tap("Title_btn_start");
        stage.Run(2);
        stage.Tap("tw");
        Assert.Equal("", Region());
        stage.Tap("intl");
        stage.Tap("tw");
        stage.Tap("Locale_btn_confirm");
        stage.Run(2);
        Assert.Equal("tw", Region());

        // Without a confirmation, the region stays the same.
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

        // The whole title changes its language, even the default name.
        Assert.Contains("玩家", stage.Texts());
        stage.Tap("btn_locale");
        stage.Run(2);
        stage.Tap("intl");
        stage.Tap("Locale_btn_confirm");
        stage.Run(2);
        Assert.Contains("Player", stage.Texts());
    }
}
