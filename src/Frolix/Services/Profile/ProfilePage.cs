using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// A page that covers a screen for a moment.
/// The covered widgets are disabled, so that the back key only closes this page.
/// </summary>
abstract class ProfilePage : StagePanel
{
    readonly List<SceneObject> coveredWidgets = [];

    /// <param name="from">Any widget of the screen.</param>
    public void Open(Widget from)
    {
        var screen = from.FindUp<StagePanel>() ?? throw new InvalidOperationException("The page has no screen to cover.");
        screen.Add(this);
        Platform.Current.Prerenderer.HideUntilReady(this, () =>
        {
            coveredWidgets.AddRange(screen.Children.Where(c => c.Active && c != this));
            foreach (var widget in coveredWidgets)
                widget.Active = false;
        });
    }

    public virtual void Close()
    {
        foreach (var widget in coveredWidgets)
            widget.Active = true;
        Destroy();
    }
}
