using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests.Games;

public sealed class UndercoverResultTests
{
    [Fact]
    public void A_side_that_nobody_was_on_is_not_among_the_winners()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Cover_Result/blank-alone" });
        stage.Run(3);
        Assert.Contains("Blank", stage.Texts());
        // The game's name.
        Assert.Single(stage.Texts(), "Undercover");
    }

    [Fact]
    public void A_verdict_is_stamped_on_two_pictures_with_one_thud()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Cover_Online_Playing/counting" });
        Assert.True(stage.RunUntil(() => stage.Sounds().Contains("card_push"), 20));
        Assert.Single(stage.Sounds(), "card_push");
    }

    [Fact]
    public void Votes_are_counted_to_the_end_on_a_device_that_hangs()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Cover_Online_Playing/counting" });
        stage.Run(2);
        for (var second = 0; second < 15 && !stage.Sees("Continue"); second++)
        {
            stage.Time.Advance(1);
            stage.Frame();
        }
        Assert.True(stage.Sees("Continue"));
    }
}
