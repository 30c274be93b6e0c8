using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The view stack. A view is a named list of screens; the entries of the stack decide which screens are seen.
/// Its operations only change the stack: the next frame compares what was seen with what is to be seen
/// and queues one transition for the difference.
/// </summary>
public sealed partial class GenericMenuViewController : Component
{
    public const string Tag = "MenuViewController";

    public event Action<string>? OnAddedView, OnRemovedView, OnUpdatedView, OnClicked;
    public event Action<string, object>? OnClickedArg;

    /// <summary>The views. The first of a name counts.</summary>
    public List<GenericMenuViewClass> l_menuViewClasses = [];
    /// <summary>Makes the screen of a name when it is first needed; null when there is none.</summary>
    public Func<string, GenericMenuViewComponent?>? ComponentFactory;
    /// <summary>Clicks are announced only while it says yes.</summary>
    public Func<bool>? CanClickDelegate;
    /// <summary>Handed on to every screen: no screen's own steps are called.</summary>
    public bool b_blockCallbacks;
    /// <summary>Hide and show at the same time unless asked otherwise.</summary>
    public bool b_alwaysSimultaneousTween;

    readonly OrderedDictionary<string, GenericMenuViewClass> m_d_allMenuViews = [];
    readonly Dictionary<string, List<string>> m_d_menuViewToComponents = [];
    readonly List<GenericMenuViewStack> m_l_menuStack = [];
    readonly List<string> m_l_syncingShowViews = [], m_l_syncingHideViews = [];
    readonly List<Action> m_l_aonFinishedTwns = [];
    bool m_b_updatedViews, m_b_simultaneousTweenForNextUpdate, m_b_serialTweenForNextUpdate;
    string s_bufferingClickComp = "", s_bufferingClickType = "";
    object? o_bufferingClickArg;
    Action? a_bufferingClickCallback;

    /// <summary>The stack, its top first.</summary>
    public IReadOnlyList<GenericMenuViewStack> l_menuStack => m_l_menuStack;

    /// <summary>The stack changed since the last frame's transition was queued.</summary>
    public bool b_updatedViews => m_b_updatedViews;

    /// <summary>The view on top, and the one below it; null when there is none.</summary>
    public string? currentGameView => m_l_menuStack.Count > 0 ? m_l_menuStack[0].view : null;
    public string? lastGameView => m_l_menuStack.Count > 1 ? m_l_menuStack[1].view : null;

    /// <summary>The topmost view that hides others, so not a mere overlay, and the next such below it.</summary>
    public string? currentBaseGameView => FindBaseView(0);
    public string? lastBaseGameView => FindBaseView(1);

    string? FindBaseView(int skip) => m_l_menuStack.Where(e => e.b_hidePrevious || e.b_hideAll).Skip(skip).FirstOrDefault()?.view;

    protected override void OnCreate()
    {
        foreach (var view in l_menuViewClasses)
        {
            view.showing = false;
            if (m_d_allMenuViews.TryAdd(view.menuView, view))
                m_d_menuViewToComponents[view.menuView] = view.l_components;
            else
                DebugLog.LogWarning("Duplicated Game Class: " + view.menuView);
        }
    }

    // ---- what is seen

    public bool ContainsView(string _view) => FindView(_view) != null;

    /// <summary>The topmost entry of a view; null when it is not on the stack.</summary>
    public GenericMenuViewStack? FindView(string _view) => m_l_menuStack.Find(e => e.view == _view);

    public List<string> getExistingShowViews()
    {
        List<string> result = [];
        var hidden = false;
        foreach (var entry in m_l_menuStack)
        {
            if (!hidden)
                result.Add(entry.view);
            if (entry.b_hideAll)
                break;
            hidden = entry.b_hidePrevious;
        }
        return result;
    }

    /// <summary>The screens of all views that are seen, from the top down. One that two views share is there twice.</summary>
    public List<string> getExistingShowingComponents()
    {
        List<string> result = [];
        foreach (var view in getExistingShowViews())
            if (m_d_menuViewToComponents.TryGetValue(view, out var components))
                result.AddRange(components);
            else
                DebugLog.LogError("Unknown view type: " + view);
        return result;
    }

    public IReadOnlyList<string> getExistingShowingComponentsOfCurrentView() =>
        currentGameView is { } view && m_d_menuViewToComponents.TryGetValue(view, out var components) ? components : [];

    // ---- changes

    void QueueShow(GenericMenuViewStack entry)
    {
        entry.showing = true;
        JUtils.AddIfNotContained(m_l_syncingShowViews, entry.view);
        m_l_syncingHideViews.Remove(entry.view);
    }

    void QueueHide(GenericMenuViewStack entry)
    {
        entry.showing = false;
        m_l_syncingShowViews.Remove(entry.view);
        JUtils.AddIfNotContained(m_l_syncingHideViews, entry.view);
    }

    bool CheckExists(string view)
    {
        if (m_d_allMenuViews.ContainsKey(view))
            return true;
        DebugLog.LogError($"No screen has been added for the view {view}.");
        return false;
    }

    /// <summary>
    /// Pushes a view. It may hide the entry directly below it, or all of them; the view that is on top already is left alone.
    /// </summary>
    public void AddViewOnTop(string _view, bool _hidePrevious, bool _hideAll)
    {
        if (!CheckExists(_view) || _view == currentGameView)
            return;
        foreach (var name in m_d_menuViewToComponents[_view])
            if (GetComponent(name)?.Object is { Parent: { } layer } screen && layer.Children[^1] != screen)
                layer.Add(screen);

        if (_hidePrevious || _hideAll)
        {
            foreach (var below in m_l_menuStack.Take(_hideAll ? m_l_menuStack.Count : 1))
                if (below.showing)
                    QueueHide(below);
        }

        var entry = new GenericMenuViewStack { view = _view, b_hidePrevious = _hidePrevious, b_hideAll = _hideAll };
        m_l_menuStack.Insert(0, entry);
        QueueShow(entry);
        m_b_updatedViews = true;
        OnAddedView?.Invoke(_view);
    }

    /// <summary>Puts a view right over another one, which it hides, and below whatever has been laid over that.</summary>
    public void AddViewOver(string _below, string _view)
    {
        if (!CheckExists(_view) || ContainsView(_view) || FindView(_below) is not { } below)
            return;
        foreach (var name in m_d_menuViewToComponents[_view])
            GetComponent(name);

        var entry = new GenericMenuViewStack { view = _view, b_hidePrevious = true };
        m_l_menuStack.Insert(m_l_menuStack.IndexOf(below), entry);
        if (below.showing)
        {
            QueueHide(below);
            QueueShow(entry);
        }
        m_b_updatedViews = true;
        OnAddedView?.Invoke(_view);
    }

    /// <summary>Pops the top view, but never the last one.</summary>
    public void RemoveViewOnTop(bool _b_showPrevious)
    {
        if (m_l_menuStack.Count < 2)
        {
            DebugLog.Log("Attempt to remove all views");
            return;
        }
        m_b_updatedViews = true;
        if (m_l_menuStack[0].showing)
            Remove(m_l_menuStack[0]);
        if (_b_showPrevious)
            ShowTop();
    }

    void Remove(GenericMenuViewStack entry)
    {
        QueueHide(entry);
        m_l_menuStack.Remove(entry);
        OnRemovedView?.Invoke(entry.view);
    }

    void ShowTop()
    {
        if (m_l_menuStack.Count > 0 && !m_l_menuStack[0].showing)
            QueueShow(m_l_menuStack[0]);
    }

    /// <summary>
    /// Puts a view in the place of the top one; one that is not there leaves it alone.
    /// When it lies directly below, this is the way back to it.
    /// </summary>
    public void SwitchView(string _view, bool _removeAllPreviousViews, bool _hidePrevious, bool _hideAll)
    {
        if (!CheckExists(_view))
            return;
        RemoveViewOnTop(_b_showPrevious: lastGameView == _view);
        AddViewOnTop(_view, _hidePrevious, _hideAll);
    }

    /// <summary>Removes every entry of a view and shows what is then on top.</summary>
    public void RemoveAllViews(string _view)
    {
        m_b_updatedViews = true;
        for (var i = m_l_menuStack.Count - 1; i >= 0; i--)
            if (i < m_l_menuStack.Count && m_l_menuStack[i].view == _view)
            {
                Log.Info("Remove all views: " + _view);
                Remove(m_l_menuStack[i]);
            }
        ShowTop();
    }

    /// <summary>Empties the stack.</summary>
    public void RemoveAllViews()
    {
        m_b_updatedViews = true;
        while (m_l_menuStack.Count > 0)
            Remove(m_l_menuStack[^1]);
    }

    /// <summary>Replaces the whole stack.</summary>
    public void UpdateStacks(IEnumerable<GenericMenuViewStack> _stack)
    {
        var copy = _stack.ToArray();
        m_l_menuStack.Clear();
        m_l_menuStack.AddRange(copy);
        RefreshComponents();
    }

    // ---- clicks

    public void Clicked(string type)
    {
        if (CanClickDelegate?.Invoke() != false)
            OnClicked?.Invoke(type);
    }

    public void ClickedArg(string type, object arg)
    {
        if (CanClickDelegate?.Invoke() != false)
            OnClickedArg?.Invoke(type, arg);
    }

    /// <summary>Keeps a click until the running transitions have ended; any further change of the stack cancels it.</summary>
    public void BufferClick(string _comp, string _type, object? _arg, Action? _callback)
    {
        s_bufferingClickComp = _comp;
        s_bufferingClickType = _type;
        o_bufferingClickArg = _arg;
        a_bufferingClickCallback = _callback;
    }

    void SendBufferedClick()
    {
        if (s_bufferingClickComp.Length == 0)
            return;
        if (m_l_syncingShowViews.Count + m_l_syncingHideViews.Count > 0)
            return;
        if (!getExistingShowingComponentsOfCurrentView().Contains(s_bufferingClickComp))
            return;

        s_bufferingClickComp = "";
        if (o_bufferingClickArg != null)
            ClickedArg(s_bufferingClickType, o_bufferingClickArg);
        else
            Clicked(s_bufferingClickType);
        var callback = a_bufferingClickCallback;
        a_bufferingClickCallback = null;
        callback?.Invoke();
    }
}
