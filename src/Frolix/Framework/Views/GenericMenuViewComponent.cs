using System.Collections;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The base of every screen. The view stack asks it to show or hide itself; it plays its tweens, measures how long they take
/// and reports the start and the end. Derive, return the content from <see cref="Layout"/>, fill it in <see cref="OnBeginShow"/>.
/// </summary>
public abstract partial class GenericMenuViewComponent : Component
{
    /// <summary>Seconds in which a second click belongs to the first.</summary>
    const double DoubleClickTime = .5;

    /// <summary>Raised by the base of the operations of the same meaning, with the screen's name.</summary>
    public event Action<string>?
        OnBeginShowing, OnBeginShowingStartTweens,
        OnBeginHiding, OnBeginHidingStartTweens,
        OnFinishedShowing, OnFinishedHiding;

    /// <summary>Raised whatever the screen overrides; for the view stack.</summary>
    public event Action<string>?
        OnBeginShowing_internal, OnBeginShowingStartTweens_internal,
        OnBeginHiding_internal, OnBeginHidingStartTweens_internal,
        OnFinishedShowing_internal, OnFinishedHiding_internal;

    /// <summary>Called when the content was switched on and off.</summary>
    public Action? a_OnEnable, a_OnDisable;

    /// <summary>The content: on while the screen shows.</summary>
    public Widget? go_root;

    public GenericMenuViewController? menuViewController;

    /// <summary>The screen's name, under which views list it.</summary>
    public string menuViewComponentType = "";

    /// <summary>Keeps the screen's own steps from being called.</summary>
    public bool b_blockCallbacks;

    bool m_b_isShowing;
    bool m_b_startedShowing, m_b_finishedShowing;
    bool m_b_startedHiding, m_b_finishedHiding;
    bool b_tweening, b_tweeningReverse;
    bool m_b_inTransition;
    double f_startedTweenTime, f_ignoresTapsUntil;
    double f_clickedAt = double.NegativeInfinity;
    float f_currentCounter;
    Routine? m_transition;

    /// <summary>The state last asked for.</summary>
    public bool isShowing => m_b_isShowing;
    public bool hasStartedShowing => m_b_startedShowing;
    public bool hasFinishedShowing => m_b_finishedShowing;
    public bool hasStartedHiding => m_b_startedHiding;
    public bool hasFinishedHiding => m_b_finishedHiding;
    public bool isTweening => b_tweening;
    public bool isTweeningBackward => b_tweeningReverse;

    /// <summary>The nearest screen that an object belongs to.</summary>
    internal static GenericMenuViewComponent? FindScreen(SceneObject? o)
    {
        for (; o != null; o = o.Parent)
            if (o.Get<GenericMenuViewComponent>() is { } screen)
                return screen;
        return null;
    }

    /// <summary>
    /// What a question that comes up on this screen is about: see <see cref="DialogPanel.GetSubject"/>.
    /// Null while that can't be told.
    /// </summary>
    protected internal virtual object? QuestionSubject => null;

    /// <summary>Buttons don't answer, though a finger may be on its way to them.</summary>
    internal bool IsIgnoringTaps => Clocks.RealTime < f_ignoresTapsUntil;

    /// <summary>
    /// Lets no tap count for a moment. Call it when a result or a question appears unasked:
    /// who still taps on what was there before must not answer it.
    /// </summary>
    protected void IgnoreTaps(double seconds = 1) => f_ignoresTapsUntil = Clocks.RealTime + seconds;

    /// <summary>
    /// False for the second click of a double one. Ask where it would take back what the first has done,
    /// or hit what has moved under the pointer.
    /// </summary>
    protected bool TryAcceptClick()
    {
        if (Clocks.RealTime - f_clickedAt < DoubleClickTime)
            return false;
        f_clickedAt = Clocks.RealTime;
        return true;
    }

    /// <summary>The screen is neither shown nor about to be: what moves in it ends at its goal.</summary>
    public override bool StaysInactive => base.StaysInactive || go_root is { StaysInactive: true };

    /// <summary>Builds the content; called once, when the screen is created.</summary>
    protected virtual Widget? Layout() => null;

    /// <summary>Called before the first frame, for subscriptions that last as long as the screen; and at its end.</summary>
    protected virtual void addListeners() { }

    protected virtual void removeListeners() { }

    /// <summary>The screen was asked to show; its content is not seen yet.</summary>
    protected virtual void OnBeginShow() => OnBeginShowing?.Invoke(menuViewComponentType);

    /// <summary>The content begins to move in.</summary>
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
        // The view stack decides when it is seen; nothing of it must be enabled before.
        content.Active = menuViewController == null;
        Object.Add(content);
        CollectTweens(content);
    }

    protected override void OnEnable() => menuViewController?.SetMenuViewActive(this, false);

    protected override void OnStart() => addListeners();

    protected override void OnDisable()
    {
        // Nothing steps the screen any more, so a transition under way would never end, and every button waits for that.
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

    /// <summary>
    /// Asks the screen to show or to hide. The last request decides: what an earlier one has under way ends where it stands.
    /// </summary>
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

    /// <summary>Shows the screen as it is after showing or hiding, without motion.</summary>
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
            // Its routine failed before anything moved.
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

    void Report(Action<string>? handlers, Action? own)
    {
        handlers?.Invoke(menuViewComponentType);
        if (!b_blockCallbacks)
            GenericMenuViewController.RunSafely(own);
    }

    /// <summary>The course of a transition; stepped by the view stack, because the content may be off.</summary>
    IEnumerator showView(bool b, bool instant)
    {
        yield return null;
        // The screen before stays until the pictures of the next one are there; it would leave a gap.
        while (!instant && !Platform.Current.Prerenderer.IsReady)
            yield return null;
        if (!instant)
        {
            if (b)
                EnableView(true);
            ResetTweens(b);
        }

        // The first picture of a screen takes its time; that must not be lost to the motion.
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
