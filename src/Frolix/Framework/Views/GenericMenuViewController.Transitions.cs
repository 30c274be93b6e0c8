using Frolix.Engine;

namespace Frolix.Framework;

public sealed partial class GenericMenuViewController
{
    public event Action<string>? OnBeginShowView, OnEnterView, OnFinishedShowView, OnBeginHideView, OnFinishedHideView;
    /// <summary>
    /// For steps that change the background instead of screens. Such a step raises it with <see cref="RaiseBGChange"/>.
    /// </summary>
    public event Action<GenericMenuTweenHelper>? OnBGChange;
    public event Action? OnFinishedTweening;

    readonly List<GenericMenuTweenHelper> m_l_currentMenuTweens = [];
    List<string> _existingViews_snapshot = [], _existingComps_snapshot = [];
    readonly List<string> _ongoingViews = [];

    /// <summary>The running step and those that wait.</summary>
    public IReadOnlyList<GenericMenuTweenHelper> l_menuTweens => m_l_currentMenuTweens;

    /// <summary>Whether a transition is running or waiting. Buttons ignore taps until all transitions have ended.</summary>
    public bool IsTweening => m_l_currentMenuTweens.Count > 0;

    public bool IsShowing() =>
        m_l_menuStack.Count > 0
        || IsTweening
        || m_l_syncingShowViews.Count > 0
        || m_l_syncingHideViews.Count > 0;

    public void SetSimultaneousTweeningForNextUpdate() => m_b_simultaneousTweenForNextUpdate = true;

    public void SetSerialTweeningForNextUpdate() => m_b_serialTweenForNextUpdate = true;

    /// <summary>Runs an action once, when all transitions have ended.</summary>
    public void OnTweenCompletion(Action _a) => m_l_aonFinishedTwns.Add(_a);

    protected override void OnStep()
    {
        if (m_b_updatedViews)
        {
            m_b_updatedViews = false;
            if (currentGameView is { } view)
                Raise(OnUpdatedView, view);
            SyncView(TakeSimultaneousMode());
        }

        if (m_l_currentMenuTweens.Count == 0)
            return;
        var head = m_l_currentMenuTweens[0];
        if (!head.started)
            head.Start();
        if (!head.finished)
            return;

        if (head is { empty: false, next: { } next })
            m_l_currentMenuTweens[0] = next;
        else
            m_l_currentMenuTweens.RemoveAt(0);
        if (m_l_currentMenuTweens.Count == 0)
            FinishedTweening();
    }

    /// <summary>
    /// Whether this frame's transition hides and shows screens at the same time.
    /// A request for the mode that isn't the default is valid for one transition only,
    /// so this method also clears the request.
    /// </summary>
    bool TakeSimultaneousMode()
    {
        ref var request = ref (b_alwaysSimultaneousTween
            ? ref m_b_serialTweenForNextUpdate
            : ref m_b_simultaneousTweenForNextUpdate);
        var isRequested = request;
        request = false;
        return isRequested != b_alwaysSimultaneousTween;
    }

    void FinishedTweening()
    {
        RunSafely(OnFinishedTweening);
        for (var i = 0; i < m_l_aonFinishedTwns.Count; i++)
            RunSafely(m_l_aonFinishedTwns[i]);
        m_l_aonFinishedTwns.Clear();
        SendBufferedClick();
    }

    /// <summary>Queues a transition from the screens that were last visible to those that the stack wants now.</summary>
    public void SyncView(bool _simulataneousHideAndShowTweening)
    {
        var hide = new ViewTweenHelper(this);
        var show = _simulataneousHideAndShowTweening ? hide : new ViewTweenHelper(this);
        s_bufferingClickComp = "";

        var views = getExistingShowViews();
        var comps = getExistingShowingComponents();
        foreach (var view in m_d_allMenuViews.Keys)
        {
            var was = _existingViews_snapshot.Contains(view);
            var isNow = views.Contains(view);
            if (was && !isNow && m_l_syncingHideViews.Contains(view))
                hide.l_ongoingHidingViews.Add(view);
            else if (!was && isNow && m_l_syncingShowViews.Contains(view))
                show.l_ongoingShowingViews.Add(view);
        }
        m_l_syncingShowViews.Clear();
        m_l_syncingHideViews.Clear();
        ArrangeScreens(views);

        foreach (var name in m_d_allMenuViewComponent.Keys)
        {
            var was = _existingComps_snapshot.Contains(name);
            var isNow = comps.Contains(name);
            if (was && !isNow)
                hide.l_ongoingHidingComponents.Add(name);
            else if (!was && isNow)
                show.l_ongoingShowingComponents.Add(name);
        }

        var first = hide.l_ongoingHidingComponents.Count + hide.l_ongoingHidingViews.Count > 0 ? hide : show;
        first.s_currentView = currentGameView ?? "";
        if (first != show)
            first.next = show;
        addTween(first);
        _existingViews_snapshot = views;
        _existingComps_snapshot = comps;
    }

    /// <summary>Queues a step. Older steps no longer handle the screens and views that the new step handles.</summary>
    public void addTween(GenericMenuTweenHelper _twn)
    {
        if (_twn is ViewTweenHelper newer)
        {
            foreach (var queued in m_l_currentMenuTweens)
                for (var older = queued; older != null && (older == queued || !older.empty); older = older.next)
                    (older as ViewTweenHelper)?.RemoveRepeatedComponents(newer, m_d_menuViewToComponents);
        }
        m_l_currentMenuTweens.Add(_twn);
    }

    // ---- running transitions

    IEnumerable<ViewTweenHelper> OngoingSteps => m_l_currentMenuTweens.OfType<ViewTweenHelper>();

    /// <summary>
    /// The steps that have started.
    /// Only they need to know when a screen has finished showing or hiding: a waiting step may want the opposite.
    /// </summary>
    ViewTweenHelper[] StartedSteps => [.. OngoingSteps.Where(t => t.started)];

    /// <summary>Whether a view is being shown or hidden.</summary>
    public bool ViewOngoing(string _type) =>
        OngoingSteps.Any(t => t.l_ongoingHidingViews.Contains(_type) || t.l_ongoingShowingViews.Contains(_type));

    /// <summary>The views that are being shown or hidden. The next call reuses the list.</summary>
    public List<string> OngoingViews()
    {
        _ongoingViews.Clear();
        foreach (var twn in OngoingSteps)
        {
            _ongoingViews.AddRange(twn.l_ongoingHidingViews);
            _ongoingViews.AddRange(twn.l_ongoingShowingViews);
        }
        return _ongoingViews;
    }

    // ---- events from steps and screens

    internal void RaiseBeginHideView(string view) => Raise(OnBeginHideView, view);

    internal void RaiseBeginShowView(string view) => Raise(OnBeginShowView, view);

    internal void RaiseEnterView(string view) => Raise(OnEnterView, view);

    public void RaiseBGChange(GenericMenuTweenHelper step) => OnBGChange?.Invoke(step);

    internal void FinishedHideViewInternal(string _view)
    {
        m_d_allMenuViews[_view].showing = false;
        Raise(OnFinishedHideView, _view);
    }

    internal void FinishedShowViewInternal(string _view)
    {
        m_d_allMenuViews[_view].showing = true;
        Raise(OnFinishedShowView, _view);
    }

    static void Raise(Action<string>? handlers, string name)
    {
        if (handlers != null)
            RunSafely(() => handlers(name));
    }

    /// <summary>
    /// Runs a handler and logs its errors.
    /// An exception would interrupt the transition, and buttons would wait forever for its end.
    /// </summary>
    internal static void RunSafely(Action? action)
    {
        try
        {
            action?.Invoke();
        }
        catch (Exception e)
        {
            Log.Error($"Failed during a change of screens: {e}");
        }
    }
}
