using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Animates a property. After <see cref="delay"/> seconds, a factor goes from 0 to 1 in <see cref="duration"/> seconds.
/// It is eased and passed to <see cref="OnUpdate"/>. The tweener runs while it is enabled, and stops where it is
/// when it is disabled. If two tweeners change the same property, only the one that was played later continues.
/// If the object is switched off and isn't about to be shown, the tweener jumps to its end. Only loops wait.
/// </summary>
public abstract partial class UITweener : Component
{
    public enum Method { Linear, EaseIn, EaseOut, EaseInOut, BounceIn, BounceOut }

    /// <summary>
    /// How the tweener continues at its ends.
    /// The synchronized styles depend only on the time, so similar tweeners run in step.
    /// </summary>
    public enum Style { Once, Loop, PingPong, SynchronizedLoop, SynchronizedPingPong }

    public enum Direction { Reverse = -1, Forward = 1 }

    /// <summary>
    /// Seconds. The frame before the start may have been long.
    /// So the first step is limited to this, or to the time since the start if that is longer.
    /// </summary>
    const float MaxFirstStep = 1 / 30f;

    /// <summary>The tweener whose finish callbacks are running or ran last.</summary>
    [ThreadStatic]
    public static UITweener? current;

    public Method method;
    public Style style;
    /// <summary>Applied after the method's easing.</summary>
    public Curve? animationCurve = Ease.Linear;
    public bool ignoreTimeScale = true;
    public float delay;
    public float duration = 1;
    /// <summary>Makes ease-in and ease-out steeper by squaring them.</summary>
    public bool steeperCurves;
    /// <summary>Separates tweeners of one object. <see cref="Begin{T}"/> only reuses tweeners with group 0.</summary>
    public int tweenGroup;
    public List<EventCallback> onFinished = [], onStarted = [], onReset = [];
    /// <summary>Whether a group doesn't wait for this tweener to end.</summary>
    public bool b_ignored;

    bool mStarted, mHasFiredStarted;
    double mStartTime;
    float mDuration;
    float mAmountPerDelta = 1000;
    float mFactor;
    long mLastStepFrame;
    List<EventCallback>? mTemp;

    /// <summary>Whether the tweener has run since it was last reset or disabled.</summary>
    protected bool HasStarted => mStarted;

    /// <summary>The factor before easing.</summary>
    public float tweenFactor
    {
        get => mFactor;
        set => mFactor = Math.Clamp(value, 0, 1);
    }

    /// <summary>How much the factor changes in a second. Negative if the tweener runs backward.</summary>
    public float amountPerDelta
    {
        get
        {
            if (mDuration != duration)
            {
                mDuration = duration;
                var sign = mAmountPerDelta < 0 ? -1 : 1;
                mAmountPerDelta = (duration > 0 ? 1 / duration : 1000) * sign;
            }
            return mAmountPerDelta;
        }
    }

    public Direction direction => amountPerDelta < 0 ? Direction.Reverse : Direction.Forward;

    /// <summary>Seconds until the end, including the delay.</summary>
    public virtual float totalDuration => delay + duration;

    /// <summary>Prepares the tweener for its object. Called for each tweener of a group when the group is first used.</summary>
    public virtual void Cache() { }

    /// <summary>Called at the end of <see cref="Play(bool)"/>.</summary>
    protected virtual void _OnPlay(bool forward) { }

    /// <summary>Applies the eased factor to the object.</summary>
    protected abstract void OnUpdate(float factor, bool isFinished);

    public virtual void SetStartToCurrentValue() { }

    public virtual void SetEndToCurrentValue() { }

    protected override void OnStart()
    {
        if (!mStarted && style is (Style.SynchronizedLoop or Style.SynchronizedPingPong))
            ResetToBeginning();
        OnStep();
    }

    protected override void OnEnable() => mStarted = false;

    protected override void OnDisable()
    {
        mStarted = false;
        lostProperties = TweenedProperties.Nothing;
        FinishIfOff();
    }

    protected override void OnStep()
    {
        var time = ignoreTimeScale ? Clocks.UnscaledTime : Clocks.Time;
        if (!mStarted)
        {
            mStarted = true;
            mHasFiredStarted = false;
            mStartTime = time + (style is Style.SynchronizedLoop or Style.SynchronizedPingPong ? 0 : delay);
        }
        if (time < mStartTime)
            return;
        TakeOver();

        // A frame's time counts only once, even if the tweener takes two steps in it.
        var delta = mLastStepFrame == Clocks.Frame ? 0
            : ignoreTimeScale ? Clocks.UnscaledDelta
            : Clocks.Delta;
        mLastStepFrame = Clocks.Frame;
        if (!mHasFiredStarted)
        {
            mHasFiredStarted = true;
            delta = Math.Min(delta, Math.Max(MaxFirstStep, (float)(time - mStartTime)));
            RunCallbacks(ref onStarted);
        }

        mFactor += amountPerDelta * delta;
        Advance(time);
    }

    void Advance(double time)
    {
        switch (style)
        {
            case Style.Loop when mFactor is > 1 or < 0:
                mFactor -= MathF.Floor(mFactor);
                break;
            case Style.PingPong when mFactor > 1:
                mFactor = 1 - (mFactor - MathF.Floor(mFactor));
                mAmountPerDelta = -mAmountPerDelta;
                break;
            case Style.PingPong when mFactor < 0:
                mFactor = -mFactor - MathF.Floor(-mFactor);
                mAmountPerDelta = -mAmountPerDelta;
                break;
            case Style.SynchronizedLoop:
                mFactor = duration > 0 ? (float)((time - delay) / duration % 1) : 1;
                if (mFactor < 0)
                    mFactor++;
                break;
            case Style.SynchronizedPingPong:
                var phase = duration > 0 ? (float)(Math.Abs((time - delay) / duration) % 2) : 1;
                mFactor = phase < 1 ? phase : 2 - phase;
                break;
            case Style.Once when duration <= 0 || mFactor is > 1 or < 0:
                Finish();
                return;
        }
        Sample(mFactor, false);
    }

    void Finish()
    {
        mFactor = amountPerDelta > 0 ? 1 : 0;
        Sample(mFactor, true);
        StopRunning();
        current = this;
        RunCallbacks(ref onFinished);
    }

    void RunCallbacks(ref List<EventCallback> list)
    {
        if (list.Count == 0)
            return;
        var calls = list;
        List<EventCallback> next = [];
        mTemp = calls;
        list = next;
        try
        {
            // A copy, because a callback may remove itself or a later one from the list.
            foreach (var call in calls.ToArray())
                if (calls.Contains(call))
                    call.Action();
        }
        finally
        {
            foreach (var call in calls)
                if (!call.OneShot)
                    EventCallback.Add(next, call);
            mTemp = null;
        }
    }

    /// <summary>Eases a factor and applies it to the object. The tweener's own factor doesn't change.</summary>
    public void Sample(float factor, bool isFinished)
    {
        var v = Math.Clamp(factor, 0, 1);
        switch (method)
        {
            case Method.EaseIn:
                v = 1 - MathF.Sin(MathF.PI / 2 * (1 - v));
                if (steeperCurves)
                    v *= v;
                break;
            case Method.EaseOut:
                v = MathF.Sin(MathF.PI / 2 * v);
                if (steeperCurves)
                    v = 1 - (1 - v) * (1 - v);
                break;
            case Method.EaseInOut:
                v -= MathF.Sin(2 * MathF.PI * v) / (2 * MathF.PI);
                if (steeperCurves)
                {
                    v = 2 * v - 1;
                    var rest = 1 - Math.Abs(v);
                    v = Math.Sign(v) * (1 - rest * rest) * .5f + .5f;
                }
                break;
            case Method.BounceIn:
                v = Bounce(v);
                break;
            case Method.BounceOut:
                v = 1 - Bounce(1 - v);
                break;
        }
        OnUpdate(animationCurve?.Invoke(v) ?? v, isFinished);
    }

    static float Bounce(float v)
    {
        return v < 1 / 2.75f ? Arc(v, 0)
            : v < 2 / 2.75f ? Arc(v - 1.5f / 2.75f, .75f)
            : v < 2.5f / 2.75f ? Arc(v - 2.25f / 2.75f, .9375f)
            : Arc(v - 2.625f / 2.75f, .984375f);

        static float Arc(float x, float lowest) => 7.5625f * x * x + lowest;
    }

    public void Play() => Play(true);

    public void PlayForward() => Play(true);

    public void PlayReverse() => Play(false);

    /// <summary>
    /// Continues from the current factor. The first step runs immediately, so that the change is visible in this frame.
    /// </summary>
    public void Play(bool forward)
    {
        BeginPlay(CreatePlayNumber());
        Run(forward);
    }

    void Run(bool forward)
    {
        mAmountPerDelta = Math.Abs(amountPerDelta) * (forward ? 1 : -1);
        Enabled = true;
        OnStep();
        _OnPlay(forward);
        FinishIfOff();
    }

    /// <summary>Reverses the direction. At the start, the tweener always runs forward.</summary>
    public void Toggle()
    {
        mAmountPerDelta = mFactor > 0 ? -amountPerDelta : Math.Abs(amountPerDelta);
        BeginPlay(CreatePlayNumber());
        Enabled = true;
    }

    /// <summary>Returns to the start, or to the end if the tweener runs backward.</summary>
    public void ResetToBeginning()
    {
        RunCallbacks(ref onReset);
        mStarted = false;
        mFactor = amountPerDelta < 0 ? 1 : 0;
        Sample(mFactor, false);
    }

    /// <summary>Replaces all finish callbacks by this one.</summary>
    public void SetOnFinished(Action action) => onFinished = [action];

    public void AddOnFinished(Action action) => EventCallback.Add(onFinished, action);

    public void AddOnFinishedOneShot(Action action) => EventCallback.Add(onFinished, new EventCallback(action, oneShot: true));

    public void AddOnStarted(Action action) => EventCallback.Add(onStarted, action);

    public void RemoveOnFinished(Action action)
    {
        EventCallback.Remove(onFinished, action);
        if (mTemp != null)
            EventCallback.Remove(mTemp, action);
    }

    /// <summary>
    /// Starts a tweener of this type from the beginning. Reuses the object's existing one, or adds a new one.
    /// </summary>
    public static T Begin<T>(SceneObject target, float duration) where T : UITweener, new()
    {
        var tween = target.Components.OfType<T>().FirstOrDefault(t => t.tweenGroup == 0)
            ?? target.Add(new T { Enabled = false });
        tween.BeginPlay(CreatePlayNumber());
        tween.mStarted = false;
        tween.duration = duration;
        tween.mFactor = 0;
        tween.mAmountPerDelta = Math.Abs(tween.amountPerDelta);
        tween.style = Style.Once;
        tween.animationCurve = Ease.Linear;
        tween.Enabled = true;
        return tween;
    }

    /// <summary>Applies the end immediately if the duration is 0.</summary>
    protected void FinishIfInstant()
    {
        if (duration > 0)
            return;
        TakeOver();
        Sample(1, true);
        Enabled = false;
    }
}
