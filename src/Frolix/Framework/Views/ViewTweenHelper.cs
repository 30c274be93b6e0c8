namespace Frolix.Framework;

/// <summary>A step in the view stack's queue of transitions.</summary>
public class GenericMenuTweenHelper(GenericMenuViewController controller)
{
    public readonly GenericMenuViewController controller = controller;
    public bool started, finished;
    /// <summary>Whether the queue removes <see cref="next"/> together with this step, instead of continuing with it.</summary>
    public bool empty = true;
    public string type = "";
    /// <summary>The step that replaces this one in the queue when it has finished.</summary>
    public GenericMenuTweenHelper? next;

    public virtual void Start() => started = true;
}

/// <summary>Hides some screens and shows others. The step finishes when all of these transitions have ended.</summary>
public sealed class ViewTweenHelper : GenericMenuTweenHelper
{
    public readonly List<string> l_ongoingHidingComponents = [], l_ongoingHidingViews = [];
    public readonly List<string> l_ongoingShowingComponents = [], l_ongoingShowingViews = [];
    public string s_currentView = "";

    public ViewTweenHelper(GenericMenuViewController controller) : base(controller)
    {
        empty = false;
        type = "View";
    }

    public override void Start()
    {
        base.Start();
        finishCheck();
        ForEachFromLast(l_ongoingHidingViews, controller.RaiseBeginHideView);
        ForEachFromLast(l_ongoingShowingViews, controller.RaiseBeginShowView);
        if (s_currentView.Length > 0)
            controller.RaiseEnterView(s_currentView);

        var screens = controller.d_allMenuViewComponent;
        ForEachFromLast(l_ongoingHidingComponents, name =>
        {
            if (screens.TryGetValue(name, out var screen) && !screen.isShowing)
                ComponentHiddenCheck(name);
        });
        ForEachFromLast(l_ongoingShowingComponents, name =>
        {
            if (screens.TryGetValue(name, out var screen) && screen.isShowing)
                ComponentShownCheck(name);
        });

        ForEachFromLast(l_ongoingHidingComponents, name => SetScreenActive(name, false));
        ForEachFromLast(l_ongoingShowingComponents, name => SetScreenActive(name, true));
    }

    void SetScreenActive(string name, bool show)
    {
        if (controller.d_allMenuViewComponent.TryGetValue(name, out var screen))
        {
            screen.SetActive(show);
            return;
        }
        DebugLog.LogError("menu component not found in map: " + name);
        if (show)
            ComponentShownCheck(name);
        else
            ComponentHiddenCheck(name);
    }

    /// <summary>Visits the names from the last to the first. The action may remove names.</summary>
    static void ForEachFromLast(List<string> names, Action<string> action)
    {
        for (var i = names.Count - 1; i >= 0; i--)
            if (i < names.Count)
                action(names[i]);
    }

    public void ComponentHiddenCheck(string _comp)
    {
        if (l_ongoingHidingComponents.Remove(_comp))
            finishCheck();
    }

    public void ComponentShownCheck(string _comp)
    {
        if (l_ongoingShowingComponents.Remove(_comp))
            finishCheck();
    }

    public void finishCheck()
    {
        if (l_ongoingHidingComponents.Count == 0 && l_ongoingShowingComponents.Count == 0)
            finish();
    }

    bool Contains(string component) =>
        l_ongoingHidingComponents.Contains(component) || l_ongoingShowingComponents.Contains(component);

    void finish()
    {
        foreach (var view in l_ongoingHidingViews.ToArray())
            controller.FinishedHideViewInternal(view);
        foreach (var view in l_ongoingShowingViews.ToArray())
            controller.FinishedShowViewInternal(view);
        finished = true;
    }

    /// <summary>
    /// Removes the views and screens that a newer step handles. A screen of these views stays in this step
    /// if the newer step neither shows nor hides it, because another view has it too.
    /// </summary>
    public void RemoveRepeatedComponents(ViewTweenHelper _twn, IReadOnlyDictionary<string, List<string>> _viewComponentsMap)
    {
        foreach (var view in _twn.l_ongoingHidingViews.Concat(_twn.l_ongoingShowingViews))
        {
            l_ongoingHidingViews.Remove(view);
            l_ongoingShowingViews.Remove(view);
            if (!_viewComponentsMap.TryGetValue(view, out var components))
                continue;
            l_ongoingHidingComponents.RemoveAll(Handles);
            l_ongoingShowingComponents.RemoveAll(Handles);

            bool Handles(string name)
            {
                if (!components.Contains(name))
                    return false;
                return _twn.Contains(name) || _twn.next is ViewTweenHelper nextStep && nextStep.Contains(name);
            }
        }
        finishCheck();
    }
}
