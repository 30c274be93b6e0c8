using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests.Games;

public sealed class UndercoverResultTests
{
    [Fact]
    public void A_side_without_players_is_not_among_the_winners()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Cover_Result/blank-alone" });
        stage.Run(3);
        Assert.Contains("Blank", stage.Texts());
        // Only the name of the game, not the side.
        Assert.Single(stage.Texts(), "Undercover");
    }

    [Fact]
    public void Two_verdicts_that_are_stamped_together_make_one_sound()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Cover_Online_Playing/counting" });
        Assert.True(stage.RunUntil(() => stage.PlayingSounds().Contains("card_push"), 20));
        Assert.Single(stage.PlayingSounds(), "card_push");
    }

    [Fact]
    public void Votes_are_counted_to_the_end_on_a_device_that_hangs()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Cover_Online_Playing/counting" });
        stage.Run(2);
        for (var second = 0; second < 15 && !stage.Shows("Continue"); second++)
        {
            stage.Clock.Advance(1);
            stage.RunFrame();
        }
        Assert.True(stage.Shows("Continue"));
    }

    /// <summary>Otherwise, the player would read that the others play on.</summary>
    [Fact]
    public void The_back_key_leads_from_the_last_vote_to_the_final_result()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Cover_Online_Playing/counting" });
        Assert.True(stage.RunUntil(() => stage.Shows("Continue"), 20));
        stage.Run(1.2);
        stage.Press(Key.Escape);
        Assert.True(stage.RunUntil(() => stage.Shows("The civilians win"), 2));
    }
}
