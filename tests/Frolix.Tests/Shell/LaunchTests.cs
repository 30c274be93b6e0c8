using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests.Shell;

public sealed class LaunchTests
{
    [Fact]
    public void A_game_that_opens_right_after_the_launch_has_music()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Wolf_Playing/night-start" });
        stage.Run(4);
        Assert.Contains("bgm_wolf", stage.PlayingSounds());
    }

    [Fact]
    public void A_slow_start_shows_a_progress_bar_until_the_title_screen_appears()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", LoadingScreenDelay = -1 });
        // The links service must exist before the others, because the app may be started with a link.
        using (stage.Platform.Enter())
            Assert.True(user.links != null && user.regions == null);
        Assert.True(IsLoading());
        Assert.True(stage.RunUntil(() => !IsLoading()));
        stage.Run(1);
        stage.Tap("btn_start");
        Assert.True(stage.RunUntil(() => user.menu.currentViewEnum != UIView.Title));
        Assert.Empty(stage.Errors);

        bool IsLoading() => stage.Scene.Root.Children.Any(child => child.Name == "Loader");
    }
}
