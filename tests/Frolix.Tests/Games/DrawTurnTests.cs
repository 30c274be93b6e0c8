using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>A turn of draw and guess as the host sees it.</summary>
public sealed class DrawTurnTests
{
    [Fact]
    public void A_drawer_who_is_there_but_does_nothing_can_be_passed_over()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/ready-other" });
        stage.Run(12);
        Assert.DoesNotContain("Continue", stage.Texts());
        stage.Run(8);
        stage.Tap("Continue");
        stage.Run(1);
        Assert.Contains(stage.Texts(), text => text.Contains("Continue without", StringComparison.Ordinal));
        stage.Press(Key.Enter);
        stage.Run(2);
        using var _ = stage.Platform.Enter();
        Assert.Equal(4, user.room.roomStatus.day);
    }
}
