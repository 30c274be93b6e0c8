using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A tweener that can hide its object at the start and end.</summary>
public abstract class TweenWithEnds : UITweener
{
    public bool b_disableAtZero, b_disableAtOne;

    protected override void OnUpdate(float factor, bool isFinished)
    {
        if (!b_disableAtZero && !b_disableAtOne)
            return;
        var isHidden = b_disableAtZero && tweenFactor == 0 || b_disableAtOne && tweenFactor == 1;
        Object.Visible = !isHidden;
    }
}

/// <summary>Moves an object.</summary>
public class TweenPosition : TweenWithEnds
{
    public Vector2 from, to;
    public bool worldSpace;

    /// <summary>
    /// Whether the positions are relative to the object's position in the layout.
    /// If not, the layout must not place the object.
    /// </summary>
    public bool inLayout;

    protected override TweenedProperties ChangedProperties => inLayout ? TweenedProperties.Shift : TweenedProperties.Place;

    public Vector2 value
    {
        get
        {
            if (inLayout)
                return Object.Shift;
            Object.Scene?.Layout();
            return worldSpace ? Object.WorldPosition : Object.Position;
        }
        set
        {
            if (inLayout)
            {
                Object.Shift = value;
                return;
            }
            // Before the first layout, the widget would add the new position to its offset.
            Object.Scene?.Layout();
            if (worldSpace)
                Object.WorldPosition = value;
            else
                Object.Position = value;
        }
    }

    protected override void OnUpdate(float factor, bool isFinished)
    {
        base.OnUpdate(factor, isFinished);
        value = Vector2.Lerp(from, to, factor);
    }

    public override void SetStartToCurrentValue() => from = value;

    public override void SetEndToCurrentValue() => to = value;

    /// <summary>Moves the object from its current position.</summary>
    public static TweenPosition Begin(SceneObject target, float duration, Vector2 pos, bool worldSpace = false)
    {
        var tween = Begin<TweenPosition>(target, duration);
        tween.worldSpace = worldSpace;
        tween.from = tween.value;
        tween.to = pos;
        tween.FinishIfInstant();
        return tween;
    }
}

public sealed class TweenScale : TweenWithEnds
{
    public Vector2 from = Vector2.One, to = Vector2.One;
    /// <summary>Whether the table around the object makes room for its new size.</summary>
    public bool updateTable;

    protected override TweenedProperties ChangedProperties => TweenedProperties.Scale;

    protected override void OnUpdate(float factor, bool isFinished)
    {
        base.OnUpdate(factor, isFinished);
        Object.Scale = Vector2.Lerp(from, to, factor);
        if (!updateTable)
            return;
        var table = Object.FindUp<UITable>();
        updateTable = table != null;
        table?.Reposition();
    }

    public override void SetStartToCurrentValue() => from = Object.Scale;

    public override void SetEndToCurrentValue() => to = Object.Scale;

    public static TweenScale Begin(SceneObject target, float duration, Vector2 scale)
    {
        var tween = Begin<TweenScale>(target, duration);
        tween.from = target.Scale;
        tween.to = scale;
        tween.FinishIfInstant();
        return tween;
    }
}

/// <summary>Rotates an object. Angles are degrees, counter-clockwise.</summary>
public sealed class TweenRotation : UITweener
{
    public float from, to;

    protected override TweenedProperties ChangedProperties => TweenedProperties.Rotation;

    protected override void OnUpdate(float factor, bool isFinished) => Object.Rotation = from + (to - from) * factor;

    public override void SetStartToCurrentValue() => from = Object.Rotation;

    public override void SetEndToCurrentValue() => to = Object.Rotation;
}

public sealed class TweenAlpha : UITweener
{
    public float from = 1, to = 1;

    protected override TweenedProperties ChangedProperties => TweenedProperties.Alpha;

    protected override void OnUpdate(float factor, bool isFinished) => Object.Alpha = from + (to - from) * factor;

    public override void SetStartToCurrentValue() => from = Object.Alpha;

    public override void SetEndToCurrentValue() => to = Object.Alpha;

    public static TweenAlpha Begin(SceneObject target, float duration, float alpha)
    {
        var tween = Begin<TweenAlpha>(target, duration);
        tween.from = target.Alpha;
        tween.to = alpha;
        tween.FinishIfInstant();
        return tween;
    }
}
