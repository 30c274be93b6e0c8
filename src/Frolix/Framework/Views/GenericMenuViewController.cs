using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The view stack. A view is a named list of screens.
/// The entries on the stack decide which screens are visible. Methods only change the entries. In the next frame,
/// the stack compares the visible screens with the wanted ones and queues one transition for all differences.
/// </summary>
public sealed partial class GenericMenuViewController : Component
{
    public const string Tag = "MenuViewController";

    public event Action<string>? OnAddedView, OnRemovedView, OnUpdatedView, OnClicked;
    public event Action<string, object>? OnClickedArg;

    /// <summary>All views. If two have the same name, the first one counts.</summary>
    public List<GenericMenuViewClass> l_menuViewClasses = [];
    /// <summary>Creates the screen with this name when it is first needed. Returns null if there is no such screen.</summary>
    public Func<string, GenericMenuViewComponent?>? ComponentFactory;
    /// <summary>Clicks only raise events if this returns true or is null.</summary>
    public Func<bool>? CanClickDelegate;
    /// <summary>Whether the screens' own methods for showing and hiding aren't called. Copied to every screen.</summary>
    public bool b_blockCallbacks;
    /// <summary>Whether screens are hidden and shown at the same time by default, instead of one after the other.</summary>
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

    /// <summary>The entries. The first one is on top.</summary>
    public IReadOnlyList<GenericMenuViewStack> l_menuStack => m_l_menuStack;

    /// <summary>Whether the stack has changed since the last transition was queued.</summary>
    public bool b_updatedViews => m_b_updatedViews;

    /// <summary>The top view. Null if the stack is empty. <see cref="lastGameView"/> is the view below it.</summary>
    public string? currentGameView => m_l_menuStack.Count > 0 ? m_l_menuStack[0].view : null;
    public string? lastGameView => m_l_menuStack.Count > 1 ? m_l_menuStack[1].view : null;

    /// <summary>
    /// The top view that hides others.
    /// <see cref="lastBaseGameView"/> is the next such view. Views that hide nothing are only overlays.
    /// </summary>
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

    // ---- visible views and screens

    public bool ContainsView(string _view) => FindView(_view) != null;

    /// <summary>The view's topmost entry. Null if the view isn't on the stack.</summary>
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

    /// <summary>The screens of all visible views, from top to bottom. A screen that two views share occurs twice.</summary>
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

    // ---- changing the stack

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
    /// Adds a view on top.
    /// It can hide the entry directly below or all entries. Does nothing if the view is already on top.
    /// </summary>
    public void AddViewOnTop(string _view, bool _hidePrevious, bool _hideAll)
    {
        if (!CheckExists(_view) || _view == currentGameView)
            return;
        foreach (var name in m_d_menuViewToComponents[_view])
        {
            // A visible screen may be about to be hidden. On top, it would cover a question that is just closing.
            if (GetComponent(name) is not { isShowing: false } component)
                continue;
            if (component.Object.Parent is { } layer && layer.Children[^1] != component.Object)
                layer.Add(component.Object);
        }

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

    /// <summary>Adds a view directly above another view, which is hidden. Overlays above the other view stay on top.</summary>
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

    /// <summary>Removes the top view. The last view always stays.</summary>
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
    /// Replaces the top view. If the view is directly below, returns to it. Does nothing if there is no such view.
    /// </summary>
    public void SwitchView(string _view, bool _removeAllPreviousViews, bool _hidePrevious, bool _hideAll)
    {
        if (!CheckExists(_view))
            return;
        RemoveViewOnTop(_b_showPrevious: lastGameView == _view);
        AddViewOnTop(_view, _hidePrevious, _hideAll);
    }

    /// <summary>Removes all entries of a view and shows the new top view.</summary>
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

    public void RemoveAllViews()
    {
        m_b_updatedViews = true;
        while (m_l_menuStack.Count > 0)
            Remove(m_l_menuStack[^1]);
    }

    /// <summary>Replaces all entries.</summary>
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

    /// <summary>Saves a click until all running transitions have ended. Another change of the stack cancels it.</summary>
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
