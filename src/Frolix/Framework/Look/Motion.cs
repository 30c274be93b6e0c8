using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>How long things move, in seconds. The curves are in <see cref="Ease"/>.</summary>
public static class Motion
{
    /// <summary>A button going down, and up again.</summary>
    public const float Tap = .09f, TapUp = .14f;

    /// <summary>Switches, chips, selection.</summary>
    public const float Quick = .16f;

    /// <summary>Tiles, pegs and rows taking their place.</summary>
    public const float Move = .24f;

    /// <summary>Change of screen, a dialog coming in, and going out.</summary>
    public const float Scene = .38f, SceneOut = .18f;

    /// <summary>Role cards and results.</summary>
    public const float Show = .7f;

    /// <summary>Says "wrong": the widget shakes its head.</summary>
    public static void Shake(Widget widget)
    {
        var shake = (widget, "shake");
        Platform.Current.Scene.Sequences.Kill(shake);
        _ = new Sequence(shake, unscaled: true)
            .Run(.3, t => widget.Shift = new Vector2(14 * (1 - t) * MathF.Sin(t * 3 * MathF.Tau), 0));
    }

    /// <summary>The scale of a card that turns over while t runs from 0 to 1. At the edge its other side comes into view.</summary>
    public static Vector2 FlipScale(float t, float edgeProgress = .5f)
    {
        var width = t < edgeProgress ? 1 - Ease.In(t / edgeProgress) : Ease.Pop((t - edgeProgress) / (1 - edgeProgress));
        return new Vector2(width, 1);
    }
}

/// <summary>A value between 0 and 1 on its way to one of them; it can turn round at any time.</summary>
struct AnimatedValue(float value)
{
    public float Value { get; private set; } = value;
    public float Target { get; set; } = value;

    /// <summary>Moves on, with the seconds that the whole way up and down takes. False when it has arrived.</summary>
    public bool Step(float seconds, float riseTime, float fallTime)
    {
        Value = Value < Target ? Math.Min(Target, Value + seconds / riseTime) : Math.Max(Target, Value - seconds / fallTime);
        return Value != Target;
    }

    public readonly float EasedValue => Ease.Out(Value);

    public void SnapTo(float to) => Value = Target = to;
}

/// <summary>A card that turns over when it is told to.</summary>
struct CardFlip
{
    const float EdgeProgress = .35f;
    float remaining;

    public readonly bool IsFlipping => remaining > 0;

    public readonly Vector2 Scale => Motion.FlipScale(1 - remaining, EdgeProgress);

    public void Start() => remaining = 1;

    /// <summary>Moves on, with the seconds that the whole turn takes. True in the moment when the other side comes into view.</summary>
    public bool Step(float seconds, float flipTime)
    {
        var previous = remaining;
        remaining = Math.Max(0, remaining - seconds / flipTime);
        return previous > 1 - EdgeProgress && remaining <= 1 - EdgeProgress;
    }
}
