using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests.Shell;

/// <summary>Players tap again if nothing seems to happen. By then, another button may be at the same place.</summary>
public sealed class RepeatedTapTests
{
    [Theory]
    [InlineData("Cover_Online_Playing/civilian-out", "Continue")]
    [InlineData("Draw_Playing/ready", "Start")]
    [InlineData("Draw_Result/gallery", "To the lobby")]
    [InlineData("GuessSong_ChooseCategory/mix", "Next")]
    [InlineData("Guess_ChooseCategory/mix", "Next")]
    [InlineData("Fire_Title/start", "Start")]
    [InlineData("Wolf_Choose_Card/own-card", "Stay")]
    public void It_presses_no_other_button(string sample, string button)
    {
        Assert.Equal(TextsAfterTaps(isRepeated: false), TextsAfterTaps(isRepeated: true));

        IReadOnlyList<string> TextsAfterTaps(bool isRepeated)
        {
            using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
            stage.Run(4);
            if (button == "Stay")
            {
                stage.Press(Key.Escape);
                stage.Run(1);
            }

            var place = stage.Find(button)!.WorldPosition;
            stage.Tap(place);
            stage.Run(.7);
            if (isRepeated)
                stage.Tap(place);
            stage.Run(1);
            return [.. stage.Texts()];
        }
    }
}
