using System.Collections;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The base class of all screens.
/// The view stack shows and hides them. A screen plays its tweeners and reports when it starts and ends.
/// To create a screen, return its content from <see cref="Layout"/> and fill it in <see cref="OnBeginShow"/>.
/// </summary>
public abstract partial class GenericMenuViewComponent : Component
{
    /// <summary>
    /// Raised by the method with a similar name, for example by <see cref="OnBeginShow"/>.
    /// An override must call its base for this.
    /// </summary>
    public event Action<string>?
        OnBeginShowing, OnBeginShowingStartTweens,
        OnBeginHiding, OnBeginHidingStartTweens,
        OnFinishedShowing, OnFinishedHiding;

    /// <summary>Raised with the screen's name, even if an override doesn't call its base. For the view stack.</summary>
    public event Action<string>?
        OnBeginShowing_internal, OnBeginShowingStartTweens_internal,
        OnBeginHiding_internal, OnBeginHidingStartTweens_internal,
        OnFinishedShowing_internal, OnFinishedHiding_internal;

    /// <summary>Called when the content has been switched on or off.</summary>
    public Action? a_OnEnable, a_OnDisable;

    /// <summary>The content. It is active while the screen is shown.</summary>
    public Widget? go_root;

    public GenericMenuViewController? menuViewController;

    /// <summary>The screen's name, which the views refer to.</summary>
    public string menuViewComponentType = "";

    /// <summary>Whether the screen's own methods for showing and hiding aren't called.</summary>
    public bool b_blockCallbacks;

    bool m_b_isShowing;
    bool m_b_startedShowing, m_b_finishedShowing;
    bool m_b_startedHiding, m_b_finishedHiding;
    bool b_tweening, b_tweeningReverse;
    bool m_b_inTransition;
    double f_startedTweenTime, f_ignoresTapsUntil;
    float f_currentCounter;
    Routine? m_transition;

    /// <summary>Whether the screen should be visible, according to the last request.</summary>
    public bool isShowing => m_b_isShowing;
    public bool hasStartedShowing => m_b_startedShowing;
    public bool hasFinishedShowing => m_b_finishedShowing;
    public bool hasStartedHiding => m_b_startedHiding;
    public bool hasFinishedHiding => m_b_finishedHiding;
    public bool isTweening => b_tweening;
    public bool isTweeningBackward => b_tweeningReverse;

    /// <summary>Finds the screen that an object belongs to. Null if there is none.</summary>
    internal static GenericMenuViewComponent? FindScreen(SceneObject? o)
    {
        for (; o != null; o = o.Parent)
            if (o.Get<GenericMenuViewComponent>() is { } screen)
                return screen;
        return null;
    }

    /// <summary>
    /// The subject of questions on this screen, see <see cref="DialogPanel.GetSubject"/>.
    /// Null if it is unknown at the moment.
    /// </summary>
    protected internal virtual object? QuestionSubject => null;

    /// <summary>Whether the arrow in the header leaves something that can't be opened again, for example a room.</summary>
    protected internal virtual bool LeavesForGood => false;

    /// <summary>Whether buttons ignore taps at the moment, see <see cref="IgnoreTaps"/>.</summary>
    internal bool IsIgnoringTaps => Clocks.RealTime < f_ignoresTapsUntil;

    /// <summary>
    /// Ignores taps for a moment. Call this when a result or question appears unexpectedly,
    /// so that a tap meant for the previous content doesn't answer it.
    /// </summary>
    protected internal void IgnoreTaps(double seconds = 1) => f_ignoresTapsUntil = Clocks.RealTime + seconds;

    /// <summary>Whether the screen is neither visible nor about to be shown. Then its animations jump to their end.</summary>
    public override bool StaysInactive => base.StaysInactive || go_root is { StaysInactive: true };

    /// <summary>Creates the content. Called once, when the screen is created.</summary>
    protected virtual Widget? Layout() => null;

    /// <summary>Subscribes to events for the whole life of the screen. Called before its first frame.</summary>
    protected virtual void addListeners() { }

    protected virtual void removeListeners() { }

    /// <summary>Called when the screen should be shown. Its content isn't visible yet.</summary>
    protected virtual void OnBeginShow() => OnBeginShowing?.Invoke(menuViewComponentType);

    /// <summary>Called when the content begins to move in.</summary>
    protected virtual void OnBeginShowStartTweens() => OnBeginShowingStartTweens?.Invoke(menuViewComponentType);

    protected virtual void OnBeginHide() => OnBeginHiding?.Invoke(menuViewComponentType);

    protected virtual void OnBeginHideStartTweens() => OnBeginHidingStartTweens?.Invoke(menuViewComponentType);

    protected virtual void OnFinishShow() => OnFinishedShowing?.Invoke(menuViewComponentType);

    protected virtual void OnFinishHide() => OnFinishedHiding?.Invoke(menuViewComponentType);

    protected override void OnCreate()
    {
        menuViewController ??= Object.Scene!.FindByTag(GenericMenuViewController.Tag)?.Get<GenericMenuViewController>();
        if (go_root != null || Layout() is not { } content)
            return;
        go_root = content;
        // The view stack decides when the content is shown, and nothing in it may be enabled before.
        content.Active = menuViewController == null;
        Object.Add(content);
        CollectTweens(content);
    }

    protected override void OnEnable() => menuViewController?.SetMenuViewActive(this, false);

    protected override void OnStart() => addListeners();

    protected override void OnDisable()
    {
        // The screen gets no more steps, so its transition would never end, and all buttons wait for that end.
        if (!m_b_inTransition || menuViewController is not { IsLive: true })
            return;
        StopTransition();
        if (Object.IsDestroyed)
            Report(m_b_isShowing ? OnFinishedShowing_internal : OnFinishedHiding_internal, null);
        else
            Finish(m_b_isShowing);
    }

    protected override void OnDestroy()
    {
        removeListeners();
        menuViewController?.RemoveScreen(this);
    }

    /// <summary>Switches the content on or off.</summary>
    public void EnableView(bool b)
    {
        if (go_root != null)
            go_root.Active = b;
        (b ? a_OnEnable : a_OnDisable)?.Invoke();
    }

    /// <summary>Shows or hides the screen. A new request interrupts the transition of an earlier one.</summary>
    public void SetActive(bool b)
    {
        if (m_b_isShowing == b)
            return;
        SetShowing(b);
        m_b_inTransition = true;
        StopRoutines();
        StopTransition();

        if (b)
        {
            m_b_startedShowing = m_b_finishedShowing = false;
            Report(OnBeginShowing_internal, OnBeginShow);
        }
        else
        {
            m_b_startedHiding = m_b_finishedHiding = false;
            Report(OnBeginHiding_internal, OnBeginHide);
        }
        if (m_b_isShowing != b)
            return;

        var instant = !IsLive || (b ? b_noForwardTweens() : b_noReverseTweens());
        if (b && go_root != null)
            Platform.Current.Prerenderer.Prepare(go_root);
        if (IsLive && menuViewController is { IsLive: true })
            m_transition = menuViewController.StartRoutine(showView(b, instant));
        if (!instant)
            return;
        SnapTweens(b);
        Finish(b);
    }

    void StopTransition()
    {
        m_transition?.Stop();
        m_transition = null;
        b_tweening = b_tweeningReverse = false;
    }

    /// <summary>Shows or hides the screen immediately, without motion.</summary>
    public void FinishTweens(bool b)
    {
        StopTransition();
        SnapTweens(b);
        SetShowing(b);
        Finish(b);
    }

    void SetShowing(bool show)
    {
        m_b_isShowing = show;
        if (go_root != null)
            go_root.WillBeActive = show;
    }

    protected override void OnStep()
    {
        if (b_tweening || b_tweeningReverse)
        {
            if (Clocks.UnscaledTime - f_startedTweenTime < f_currentCounter)
                return;
            b_tweening = b_tweeningReverse = false;
            Finish(m_b_isShowing);
        }
        else if (m_b_inTransition && m_transition is not { IsRunning: true })
        {
            // The transition has failed before anything moved.
            FinishTweens(m_b_isShowing);
        }
    }

    void Finish(bool shown)
    {
        m_b_inTransition = false;
        if (shown)
        {
            m_b_finishedShowing = true;
            Report(OnFinishedShowing_internal, OnFinishShow);
            if (m_b_isShowing && go_root != null)
                go_root.Active = true;
        }
        else
        {
            m_b_finishedHiding = true;
            Report(OnFinishedHiding_internal, OnFinishHide);
            if (!m_b_isShowing)
                EnableView(false);
        }
    }

    void Report(Action<string>? handlers, Action? ownMethod)
    {
        handlers?.Invoke(menuViewComponentType);
        if (!b_blockCallbacks)
            GenericMenuViewController.RunSafely(ownMethod);
    }

    /// <summary>
    /// The course of a transition.
    /// It runs as a routine of the view stack, because the screen's content may be inactive.
    /// </summary>
    IEnumerator showView(bool b, bool instant)
    {
        yield return null;
        // The previous screen stays visible until the new one's pictures are ready. Otherwise there would be a gap.
        while (!instant && !Platform.Current.Prerenderer.IsReady)
            yield return null;
        if (!instant)
        {
            if (b)
                EnableView(true);
            ResetTweens(b);
        }

        // A screen's first frame takes long. The motion starts after it, so that none of it is lost.
        yield return null;
        if (!instant)
        {
            f_currentCounter = StartTweens(b);
            b_tweening = b;
            b_tweeningReverse = !b;
            f_startedTweenTime = Clocks.UnscaledTime;
        }

        if (b)
        {
            m_b_startedShowing = true;
            m_b_startedHiding = false;
            Report(OnBeginShowingStartTweens_internal, OnBeginShowStartTweens);
        }
        else
        {
            m_b_startedHiding = true;
            m_b_startedShowing = false;
            Report(OnBeginHidingStartTweens_internal, OnBeginHideStartTweens);
        }
    }
}
