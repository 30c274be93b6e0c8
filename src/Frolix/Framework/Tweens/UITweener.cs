using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Drives one property: a factor runs from 0 to 1 over <see cref="duration"/> seconds after <see cref="delay"/>,
/// is eased and handed to <see cref="OnUpdate"/>. It runs while it is enabled and freezes where it stands when it is not.
/// Of two that drive the same property the one that was played later goes on alone. When its object is off and nobody
/// is about to switch that on, it is at its goal at once; only loops wait.
/// </summary>
public abstract partial class UITweener : Component
{
    public enum Method { Linear, EaseIn, EaseOut, EaseInOut, BounceIn, BounceOut }

    /// <summary>What happens at the ends. The synchronized ones follow the clock, so that equal tweeners show the same phase.</summary>
    public enum Style { Once, Loop, PingPong, SynchronizedLoop, SynchronizedPingPong }

    public enum Direction { Reverse = -1, Forward = 1 }

    /// <summary>
    /// The most of a frame that lies before the start and still counts: after a long frame a tweener must not begin half done.
    /// </summary>
    const float MaxFirstStep = 1 / 30f;

    /// <summary>The tweener whose finish callbacks ran last or are running.</summary>
    [ThreadStatic]
    public static UITweener? current;

    public Method method;
    public Style style;
    /// <summary>Applied after the method's easing.</summary>
    public Curve? animationCurve = Ease.Linear;
    public bool ignoreTimeScale = true;
    public float delay;
    public float duration = 1;
    /// <summary>Squares the ease-in and ease-out shapes.</summary>
    public bool steeperCurves;
    /// <summary>Tells tweeners on one object apart; <see cref="Begin{T}"/> only takes those with 0.</summary>
    public int tweenGroup;
    public List<EventCallback> onFinished = [], onStarted = [], onReset = [];
    /// <summary>A group plays this tweener but does not wait for it.</summary>
    public bool b_ignored;

    bool mStarted, mHasFiredStarted;
    double mStartTime;
    float mDuration;
    float mAmountPerDelta = 1000;
    float mFactor;
    long mLastStepFrame;
    List<EventCallback>? mTemp;

    /// <summary>Whether the tweener has taken a step since it was last reset or disabled.</summary>
    protected bool HasStarted => mStarted;

    /// <summary>The factor before easing.</summary>
    public float tweenFactor
    {
        get => mFactor;
        set => mFactor = Math.Clamp(value, 0, 1);
    }

    /// <summary>Change of the factor in a second, negative when it runs backward.</summary>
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

    /// <summary>Seconds from a play to its end.</summary>
    public virtual float totalDuration => delay + duration;

    /// <summary>Finds what the tweener works on; called for every member when a named group is first used.</summary>
    public virtual void Cache() { }

    /// <summary>Called at the end of <see cref="Play(bool)"/>.</summary>
    protected virtual void _OnPlay(bool forward) { }

    /// <summary>Writes the eased factor to the target.</summary>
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

        // A play takes a step at once; the frame's own step must not count the same time again.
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
            // A copy, because a callback may take itself or a later one off the list.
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

    /// <summary>Eases a factor and writes it to the target; the tweener itself stays where it is.</summary>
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

    /// <summary>Runs on from where it stands. It takes a step at once, so the target shows it in this frame.</summary>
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

    /// <summary>Turns round: backward unless it stands at the start.</summary>
    public void Toggle()
    {
        mAmountPerDelta = mFactor > 0 ? -amountPerDelta : Math.Abs(amountPerDelta);
        BeginPlay(CreatePlayNumber());
        Enabled = true;
    }

    /// <summary>Shows the end from which the next run in the present direction starts.</summary>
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

    /// <summary>Takes the object's own tweener of this kind, or a new one, and sets it off for one run from the start.</summary>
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

    /// <summary>Applies the end at once when there is no time to run.</summary>
    protected void FinishIfInstant()
    {
        if (duration > 0)
            return;
        TakeOver();
        Sample(1, true);
        Enabled = false;
    }
}
