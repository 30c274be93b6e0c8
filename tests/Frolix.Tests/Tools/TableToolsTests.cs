using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests.Tools;

/// <summary>Opening the dice and the wheel during a game.</summary>
public sealed class TableToolsTests
{
    [Theory]
    [InlineData("Cover_Playing/8-two-out", "btn_dice", "Roll")]
    [InlineData("Fire_Playing/ring", "btn_wheel", "Spin")]
    [InlineData("Calc_Big2_List/new", "btn_dice", "Roll")]
    [InlineData("Calc_Big2_Result/four", "btn_wheel", "Spin")]
    [InlineData("Calc_MJ_Playing/hands", "btn_dice", "Roll")]
    [InlineData("Draw_Lobby/ready", "btn_dice", "Roll")]
    public void The_dice_and_the_wheel_lead_back_to_the_same_screen(string sample, string button, string mainButton)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        stage.Run(8);
        var texts = stage.Texts();
        var music = stage.PlayingSounds();
        Assert.NotEmpty(music);
        for (var visit = 0; visit < 2; visit++)
        {
            stage.Tap(button);
            stage.Run(1);
            stage.Tap(mainButton);
            stage.Run(visit == 0 ? 1 : 12);
            Assert.Empty(stage.Texts().Intersect(texts));
            stage.Press(Key.Escape);
            stage.Run(3);
            Assert.Equal(texts, stage.Texts());
            Assert.Equal(music, stage.PlayingSounds());
        }
        Assert.Empty(stage.Errors);
    }
}
