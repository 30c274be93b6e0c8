using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>Base of tests that run the whole app and tap like its users.</summary>
public abstract class AppTestBase : IDisposable
{
    readonly Platform.Scope scope;

    protected AppTestBase()
    {
        stage = new Stage(new App(), new StartOptions { Language = "english" });
        scope = stage.Platform.Enter();
        user.regions.SaveLocale("intl");
        Settle();
    }

    protected readonly Stage stage;

    protected static UIView View => user.menu.currentViewEnum;

    /// <summary>Taps this text or the widget with this name, and waits until all animations have ended.</summary>
    protected void Tap(string text)
    {
        stage.Tap(text);
        SettleAfterTap();
    }

    protected void Tap(Widget widget)
    {
        stage.Tap(widget);
        SettleAfterTap();
    }

    void SettleAfterTap()
    {
        // By then, stalls have flipped, dialogs have closed, and another tap at the same place counts.
        stage.Run(1);
        Settle();
    }

    protected void Settle()
    {
        stage.Run(.1);
        Assert.True(stage.RunUntil(() => user.menu.viewController is { b_updatedViews: false, IsTweening: false }));
    }

    public void Dispose()
    {
        scope.Dispose();
        stage.Dispose();
        GC.SuppressFinalize(this);
    }
}
