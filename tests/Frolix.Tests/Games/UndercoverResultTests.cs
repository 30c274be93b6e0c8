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
}
