using Frolix.Framework;

namespace Frolix.Shell;

public sealed partial class MenuController
{
    /// <summary>Pushes a view over the current one.</summary>
    /// <param name="hidePrevious">Hides the current view; without it the new one is an overlay.</param>
    /// <param name="hideAll">Hides every view below.</param>
    public new void AddViewOnTop(UIView view, bool hidePrevious, bool hideAll)
    {
        SetEntryDirection(view);
        if (resources.RequiresLoading(view))
            viewController.SetSerialTweeningForNextUpdate();
        base.AddViewOnTop(view, hidePrevious, hideAll);
    }

    /// <summary>
    /// Goes on from one view to the next for what comes by itself, as from a timer or a late answer:
    /// a question or a page that lies over the first stays where it is.
    /// </summary>
    internal void AddViewOver(UIView below, UIView view)
    {
        SetEntryDirection(view);
        viewController.AddViewOver(below.ToString(), view.ToString());
    }

    /// <summary>Lays a view over the current one, unless it is there already.</summary>
    void Open(UIView view) => AddViewOnTop(view, false, false);

    /// <summary>Puts a view in the place of the current one.</summary>
    public void SwitchView(UIView view)
    {
        SetEntryDirection(view);
        SwitchView(view, false, true, false);
    }

    /// <summary>Replaces the stack by some views, each of which hides the one before.</summary>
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

    /// <summary>The screen of a view, made now when it does not exist yet; null when there is none.</summary>
    public GenericMenuViewComponent? getComp(UIView view) => viewController.GetComponent(view.ToString());

    /// <summary>The same for code that knows what it asks for.</summary>
    internal T Screen<T>(UIView view) where T : GenericMenuViewComponent => (T)getComp(view)!;

    /// <summary>A screen that lies over several views and has none of its own.</summary>
    internal T Layer<T>() where T : GenericMenuViewComponent => (T)viewController.GetComponent(typeof(T).Name)!;
}
