using Frolix.Framework;

namespace Frolix.Shell;

public sealed partial class MenuController
{
    /// <summary>Pushes a view over the current one.</summary>
    /// <param name="hidePrevious">Whether the current view is hidden. Otherwise the new view is an overlay.</param>
    /// <param name="hideAll">Whether all views below are hidden.</param>
    public new void AddViewOnTop(UIView view, bool hidePrevious, bool hideAll)
    {
        SetEntryDirection(view);
        if (resources.RequiresLoading(view))
            viewController.SetSerialTweeningForNextUpdate();
        base.AddViewOnTop(view, hidePrevious, hideAll);
    }

    /// <summary>
    /// Opens a view directly above another one when the game continues automatically, for example because the time is up.
    /// Questions and pages that already cover the other view stay open.
    /// </summary>
    internal void AddViewOver(UIView below, UIView view)
    {
        SetEntryDirection(view);
        viewController.AddViewOver(below.ToString(), view.ToString());
    }

    /// <summary>Opens a view above the current one, which stays visible.</summary>
    void Open(UIView view) => AddViewOnTop(view, false, false);

    /// <summary>Replaces the current view.</summary>
    public void SwitchView(UIView view)
    {
        SetEntryDirection(view);
        SwitchView(view, false, true, false);
    }

    /// <summary>Replaces all open views. Each new view hides the previous one.</summary>
    void ReplaceViews(params ReadOnlySpan<UIView> views)
    {
        RemoveAllViews();
        foreach (var view in views)
            base.AddViewOnTop(view, true, false);
    }

    void BackToChooser()
    {
        ReplaceViews(UIView.Title, UIView.ChooseGame);
        SetEntryDirection(UIView.ChooseGame, isBack: true);
    }

    /// <summary>The screen of a view, created if necessary. Null if the view has no screen.</summary>
    public GenericMenuViewComponent? getComp(UIView view) => viewController.GetComponent(view.ToString());

    internal T Screen<T>(UIView view) where T : GenericMenuViewComponent => (T)getComp(view)!;

    /// <summary>A screen that lies above several views and has no view itself.</summary>
    internal T Layer<T>() where T : GenericMenuViewComponent => (T)viewController.GetComponent(typeof(T).Name)!;
}
