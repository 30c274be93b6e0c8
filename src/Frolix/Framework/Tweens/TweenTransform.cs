using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Moves, scales and rotates an object from the place of <see cref="from"/> to the place of <see cref="to"/>.
/// If <see cref="from"/> is null, the object starts at its current place.
/// </summary>
public class TweenTransform : TweenWithEnds
{
    public SceneObject? from, to;
    public bool parentWhenFinished;

    protected override TweenedProperties ChangedProperties =>
        TweenedProperties.Place | TweenedProperties.Scale | TweenedProperties.Rotation;

    (Vector2 Position, float Rotation, Vector2 Scale)? start;

    public override void SetStartToCurrentValue() => start = (Object.WorldPosition, Object.Rotation, Object.Scale);

    protected override void OnUpdate(float factor, bool isFinished)
    {
        base.OnUpdate(factor, isFinished);
        if (to == null)
            return;

        Object.Scene?.Layout();
        if (start == null)
            SetStartToCurrentValue();
        var begin = from == null ? start!.Value : (Position: from.WorldPosition, from.Rotation, from.Scale);

        if (CanChange(TweenedProperties.Place))
        {
            var detour = from == null ? Vector2.Zero : Detour(from.WorldPosition, to.WorldPosition, factor);
            Object.WorldPosition = Vector2.Lerp(begin.Position, to.WorldPosition, factor) + detour;
        }
        if (CanChange(TweenedProperties.Scale))
            Object.Scale = Vector2.Lerp(begin.Scale, to.Scale, factor);
        // Rotates in the shorter direction.
        if (CanChange(TweenedProperties.Rotation))
            Object.Rotation = begin.Rotation + MathF.IEEERemainder(to.Rotation - begin.Rotation, 360) * factor;

        if (!parentWhenFinished || !isFinished || Object.Parent == to)
            return;
        to.Add(Object);
        Object.WorldPosition = to.WorldPosition;
    }

    /// <summary>The offset from the straight line to the target.</summary>
    protected virtual Vector2 Detour(Vector2 from, Vector2 to, float factor) => default;

    /// <summary>The direction to the right of a path, with length 1. Zero if the path has no length.</summary>
    internal static Vector2 DirectionToTheRight(Vector2 from, Vector2 to)
    {
        var direction = to - from;
        return direction == Vector2.Zero ? Vector2.Zero : Vector2.Normalize(new Vector2(direction.Y, -direction.X));
    }

    public static TweenTransform Begin(SceneObject target, float duration, SceneObject to) => Begin(target, duration, null, to);

    public static TweenTransform Begin(SceneObject target, float duration, SceneObject? from, SceneObject to) =>
        Begin<TweenTransform>(target, duration, from, to);

    protected static T Begin<T>(SceneObject target, float duration, SceneObject? from, SceneObject to)
        where T : TweenTransform, new()
    {
        var tween = Begin<T>(target, duration);
        tween.from = from;
        tween.to = to;
        tween.start = null;
        tween.FinishIfInstant();
        return tween;
    }
}

/// <summary>
/// Moves in an arc. The offset from the straight line is the sum of a fixed part,
/// a part to the right and a random part. It is largest in the middle.
/// </summary>
public sealed class TweenTransformVariant : TweenTransform
{
    public float variant_x, variant_y, variant_right, randomOffset;
    Vector2? randomDetour;

    protected override Vector2 Detour(Vector2 from, Vector2 to, float factor)
    {
        randomDetour ??= new Vector2(
            JUtils.Random.Next(-randomOffset, randomOffset),
            JUtils.Random.Next(-randomOffset, randomOffset));
        return Ease.Swell(factor)
            * (new Vector2(variant_x, variant_y) + randomDetour.Value + variant_right * DirectionToTheRight(from, to));
    }

    public static new TweenTransformVariant Begin(SceneObject target, float duration, SceneObject? from, SceneObject to) =>
        Begin<TweenTransformVariant>(target, duration, from, to);
}

/// <summary>
/// Moves along a path that differs each time.
/// Random offsets are largest in the middle of the path. The end can be random too.
/// Ranges that are null have no effect. The random values are chosen when the tweener is reset or first played.
/// </summary>
public sealed class TweenPositionVariant : TweenPosition
{
    public Range_Float? var_x, var_y;
    /// <summary>Offsets to the right of the path. The second goes randomly to the right or left.</summary>
    public Range_Float? var_right, var_right_abs;
    /// <summary>How large the offsets are along the path, from 0 to 1.</summary>
    public Curve curve_variant = Ease.Swell;

    /// <summary>
    /// Ranges for a random end: a point, or the radius and angle of a point on a circle. The angle is in degrees.
    /// </summary>
    public Range_Float? var_to_x, var_to_y, var_circle_radius, var_circle_angle;
    /// <summary>Whether the random value gets a random sign.</summary>
    public bool b_abs_x, b_abs_y, b_abs_radius;

    Vector2? offset;
    float rightOffset;

    static float RandomFrom(Range_Float? range, bool eitherSide = false)
    {
        var value = range?.Randomize() ?? 0;
        if (!eitherSide)
            return value;
        var side = JUtils.Random.Next(0, 2) == 0 ? -1 : 1;
        return Math.Abs(value) * side;
    }

    void ChooseRandomValues()
    {
        offset = new Vector2(RandomFrom(var_x), RandomFrom(var_y));
        rightOffset = RandomFrom(var_right) + RandomFrom(var_right_abs, eitherSide: true);
        if (var_to_x != null || var_to_y != null)
        {
            to = new Vector2(RandomFrom(var_to_x, b_abs_x), RandomFrom(var_to_y, b_abs_y));
        }
        else if (var_circle_radius != null)
        {
            var (sin, cos) = MathF.SinCos(RandomFrom(var_circle_angle) * MathF.PI / 180);
            to = RandomFrom(var_circle_radius, b_abs_radius) * new Vector2(cos, sin);
        }
    }

    protected override void OnUpdate(float factor, bool isFinished)
    {
        if (!HasStarted || offset == null)
            ChooseRandomValues();
        var detour = offset!.Value + rightOffset * TweenTransform.DirectionToTheRight(from, to);
        value = Vector2.Lerp(from, to, factor) + curve_variant(factor) * detour;
    }
}
