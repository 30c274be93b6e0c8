using Frolix.Engine;
using Frolix.Games.Undercover;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>The first frame of an animation already shows its beginning.</summary>
public sealed class UndercoverMotionTests
{
    [Fact]
    public void A_card_does_not_darken_the_table_before_it_flies()
    {
        using var stage = Open("Cover_Online_ChooseCard/own-word");
        Assert.True(stage.RunUntil(() => stage.Find("Cover_GetCard_btn_next") != null));
        Assert.Equal(0, stage.Find("Cover_GetCard_btn_next")!.Alpha);
    }

    [Fact]
    public void A_player_who_is_out_does_not_appear_as_the_first_speaker()
    {
        using var stage = Open("Cover_Online_Playing/civilian-out");
        stage.Run(4);
        var panel = stage.Scene.Root.ActiveTree().OfType<PhasePanel>().Single();
        Assert.Contains("Christopher", TextsOf(panel));
        stage.Tap("Continue");
        Assert.Contains("First to speak:", TextsOf(panel));
        Assert.DoesNotContain("Christopher", TextsOf(panel));
    }

    static Stage Open(string sample) => new(new App(), new StartOptions { Language = "english", Sample = sample });

    static IEnumerable<string> TextsOf(PhasePanel panel) => panel.ActiveTree().OfType<Label>().Select(label => label.Text);
}
