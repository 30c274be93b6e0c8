using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Passes a changing number to callbacks.</summary>
public sealed class TweenValue : UITweener
{
    public delegate float GetterDelegate();
    public delegate void SetterDelegate(float value);
    public delegate void UpdateDelegate(float value, bool isFinished);

    public float from, to = 1;
    public List<EventCallback> onChange = [];
    GetterDelegate? get;
    SetterDelegate? set;
    UpdateDelegate? update;
    float m_value;

    public float value
    {
        get => m_value;
        set
        {
            m_value = value;
            set?.Invoke(value);
        }
    }

    /// <summary>
    /// Sets the callbacks.
    /// The first returns the start value if <see cref="Begin"/> gets none. The others receive the changing number.
    /// </summary>
    public TweenValue init(GetterDelegate get, SetterDelegate? set = null, UpdateDelegate? update = null)
    {
        this.get = get;
        this.set = set;
        this.update = update;
        ignoreTimeScale = false;
        Enabled = false;
        m_value = get();
        return this;
    }

    protected override void OnUpdate(float factor, bool isFinished)
    {
        value = from + (to - from) * factor;
        update?.Invoke(m_value, isFinished);
        foreach (var callback in onChange.ToArray())
            callback.Action();
    }

    public override void SetStartToCurrentValue() => from = m_value;

    public override void SetEndToCurrentValue() => to = m_value;

    /// <summary>Changes the number to a new value. Starts at the current value if from is null.</summary>
    public TweenValue Begin(float delay, float duration, float to, float? from = null)
    {
        this.from = from ?? get?.Invoke() ?? m_value;
        this.to = to;
        this.delay = delay;
        this.duration = duration;
        ResetToBeginning();
        if (duration > 0)
            Play(true);
        else
            FinishIfInstant();
        return this;
    }
}

/// <summary>Shows or hides its object at the start and end, and doesn't change it in between.</summary>
public sealed class TweenActive : UITweener
{
    public bool from, to = true;

    protected override TweenedProperties ChangedProperties => TweenedProperties.Visible;

    protected override void OnUpdate(float factor, bool isFinished)
    {
        if (factor is <= 0 or >= 1)
            Object.Visible = factor >= 1 ? to : from;
    }

    public override void SetStartToCurrentValue() => from = Object.Visible;

    public override void SetEndToCurrentValue() => to = Object.Visible;
}

/// <summary>Plays a named group as a whole, so that it can have a curve, a different duration, or run backward.</summary>
public sealed class TweenAnimation : UITweener
{
    public string name = "";
    /// <summary>The groups that contain the named group. Null for the groups of the tweener's own object.</summary>
    public UITweenerAnimation? anim;

    protected override void OnUpdate(float factor, bool isFinished) =>
        (anim ?? Object.Get<UITweenerAnimation>())?.SetValue(name, factor);
}

/// <summary>Changes the size of a grid's cells.</summary>
public sealed class TweenGridDimension : UITweener
{
    public Vector2 from, to;

    protected override void OnUpdate(float factor, bool isFinished) => ((UIGrid)Object).CellSize = Vector2.Lerp(from, to, factor);
}

/// <summary>
/// Scrolls an image in its frame.
/// After the edge it begins again. (1, 1) is a full width to the left and a full height down.
/// </summary>
public sealed class TweenUV : UITweener
{
    public Vector2 from, to;

    public Vector2 value
    {
        get => ((Texture)Object).Offset;
        set => ((Texture)Object).Offset = value;
    }

    protected override void OnUpdate(float factor, bool isFinished) => value = Vector2.Lerp(from, to, factor);
}
