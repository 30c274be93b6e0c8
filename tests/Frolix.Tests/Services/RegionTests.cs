using System.Diagnostics;
using Frolix.Engine;

namespace Frolix.Tests.Services;

public sealed class RegionTests : ServiceStage
{
    [Fact]
    public void A_new_region_changes_every_label_within_the_frame()
    {
        var column = new Column();
        Stage.Scene.Root.Add(column);
        for (var i = 0; i < 300; i++)
            column.Add(new Label("default_player"));
        Stage.Frame();
        Assert.Equal(300, Stage.Texts().Count(t => t == "Player"));
        var begun = Stopwatch.GetTimestamp();
        user.locale.SaveLocale("tw");
        Stage.Frame();
        Assert.True(Stopwatch.GetElapsedTime(begun).TotalMilliseconds < 100);
        Assert.Equal(300, Stage.Texts().Count(t => t == "玩家"));
        Assert.Equal("no_such_key", user.loc("no_such_key"));
    }

    [Theory]
    [InlineData("", "en-US", "intl")]
    [InlineData("", "zh-HK", "hk")]
    [InlineData("", "zh-TW", "hk")]
    [InlineData("", "zh-CN", "intl")]
    [InlineData("intl", "zh-HK", "intl")]
    public void Without_a_country_the_choice_and_the_system_decide(string chosen, string system, string region)
    {
        Stage.Platform.Languages = [system];
        user.data.locale = chosen;
        Assert.Equal(region, user.locale.currentLocale);
    }

    [Fact]
    public void Word_lists_follow_the_region()
    {
        foreach (var (region, word) in new[] { ("hk", "菠蘿包"), ("intl", "Pizza") })
        {
            user.locale.SaveLocale(region);
            Assert.Contains(user.cover!.map, row => row.Contains(word));
        }
    }
}
