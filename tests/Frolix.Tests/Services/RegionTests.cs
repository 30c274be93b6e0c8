using Frolix.Engine;
using Frolix.Shell;
using Frolix.Wire;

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
        Stage.RunFrame();
        Assert.Equal(300, Stage.Texts().Count(t => t == "Player"));

        user.regions.SaveLocale("tw");
        Stage.RunFrame();
        Assert.Equal(300, Stage.Texts().Count(t => t == "玩家"));
        Assert.Equal("no_such_key", user.loc("no_such_key"));
    }

    [Fact]
    public void A_region_can_have_separate_words_in_the_same_language()
    {
        Stage.Scene.Root.Add(new Label("game_charades"));
        foreach (var (region, text) in new[] { ("hk", "你做我估"), ("tw", "比手畫腳"), ("hk", "你做我估"), ("intl", "Charades") })
        {
            user.regions.SaveLocale(region);
            Stage.RunFrame();
            Assert.Equal([text], Stage.Texts());
        }
        user.regions.SetLanguage("hk");
        Assert.Equal(("你做我估", "已複製"), (user.loc("game_charades"), user.loc("common_copied")));
    }

    [Fact]
    public void A_previewed_language_does_not_stay()
    {
        using var stage = new Stage(new App(), new StartOptions());
        using var app = stage.Platform.Enter();
        user.regions.SaveLocale("intl");
        stage.Run(1);
        user.menu.Title_SetLocale();
        stage.Run(1);
        stage.Tap("hk");
        stage.Run(.5);
        Assert.Equal("玩家", user.loc("default_player"));

        // An invitation or the host can open another screen while the region isn't confirmed.
        user.menu.RemoveAllViews();
        user.menu.AddViewOnTop(UIView.ChooseGame, true, false);
        stage.Run(1);
        Assert.Equal("Player", user.loc("default_player"));
    }

    /// <summary>A variant of an unknown text or for an unknown region would never be shown.</summary>
    [Fact]
    public void Every_variant_belongs_to_a_text_and_a_region()
    {
        var rows = CsvReader.Rows(File.ReadAllText(Assets.Find("texts/texts.csv")!)).ToDictionary(row => row[0]);
        var variants = rows.Values.Where(row => row[0].Contains('@')).ToList();
        Assert.NotEmpty(variants);
        Assert.All(variants, row =>
        {
            var (key, region) = row[0].Split('@') is [var first, var second] ? (first, second) : ("", "");
            Assert.Contains(user.regions.l_entries, e => e.name == region);
            Assert.Equal(rows[key][1], row[1]);
        });
    }

    [Theory]
    [InlineData("", "en-US", "intl")]
    [InlineData("", "zh-HK", "hk")]
    [InlineData("", "zh-TW", "hk")]
    [InlineData("", "zh-CN", "intl")]
    [InlineData("intl", "zh-HK", "intl")]
    public void Without_a_country_the_region_follows_the_choice_or_the_system_language(
        string chosen, string system, string region)
    {
        Stage.Platform.PreferredLanguages = [system];
        user.data.locale = chosen;
        Assert.Equal(region, user.regions.currentLocale);
    }

    [Fact]
    public void Push_messages_follow_the_region_once_they_are_requested()
    {
        Stage.Platform.LogThreshold = LogLevel.Info;
        user.regions.SaveLocale("hk");
        user.regions.AskForFCM();
        user.regions.SaveLocale("tw");
        Assert.Equal(
            [
                "unsubscribe (topic, region_tw)", "unsubscribe (topic, region_intl)", "subscribe (topic, region_hk)",
                "unsubscribe (topic, region_hk)", "unsubscribe (topic, region_intl)", "subscribe (topic, region_tw)",
            ],
            Logged.Where(line => line.Contains("subscribe")).Select(line => line["event ".Length..]));
    }

    [Fact]
    public void Word_lists_follow_the_region()
    {
        foreach (var (region, word) in new[] { ("hk", "菠蘿包"), ("intl", "Pizza") })
        {
            user.regions.SaveLocale(region);
            Assert.Contains(user.cover.map, row => row.Contains(word));
        }
    }
}
