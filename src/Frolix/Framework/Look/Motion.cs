using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Durations of animations, in seconds. The curves are in <see cref="Ease"/>.</summary>
public static class Motion
{
    /// <summary>For pressing a button, and for releasing it.</summary>
    public const float Tap = .09f, TapUp = .14f;

    /// <summary>For switches, chips and selections.</summary>
    public const float Quick = .16f;

    /// <summary>For tiles, pegs and rows that move to their places.</summary>
    public const float Move = .24f;

    /// <summary>For a change of screens or a dialog that appears, and for a dialog that disappears.</summary>
    public const float Scene = .38f, SceneOut = .18f;

    /// <summary>For role cards and results.</summary>
    public const float Show = .7f;

    /// <summary>Shakes a widget sideways, to show that something is wrong.</summary>
    public static void Shake(Widget widget)
    {
        var shake = (widget, "shake");
        Platform.Current.Scene.Sequences.Kill(shake);
        _ = new Sequence(shake, unscaled: true)
            .Run(.3, t => widget.Shift = new Vector2(14 * (1 - t) * MathF.Sin(t * 3 * MathF.Tau), 0));
    }

    /// <summary>
    /// The scale of a card that is flipped, while t goes from 0 to 1.
    /// When t reaches edgeProgress, the other side becomes visible.
    /// </summary>
    public static Vector2 FlipScale(float t, float edgeProgress = .5f)
    {
        var width = t < edgeProgress ? 1 - Ease.In(t / edgeProgress) : Ease.Pop((t - edgeProgress) / (1 - edgeProgress));
        return new Vector2(width, 1);
    }
}

/// <summary>A value between 0 and 1 that moves to 0 or 1. The target can change at any time.</summary>
struct AnimatedValue(float value)
{
    public float Value { get; private set; } = value;
    public float Target { get; set; } = value;

    /// <summary>
    /// Moves the value by one frame. False if it has reached the target.
    /// The rise from 0 to 1 and the fall from 1 to 0 take these times, in seconds.
    /// </summary>
    public bool Step(float seconds, float riseTime, float fallTime)
    {
        Value = Value < Target ? Math.Min(Target, Value + seconds / riseTime) : Math.Max(Target, Value - seconds / fallTime);
        return Value != Target;
    }

    public readonly float EasedValue => Ease.Out(Value);

    public void SnapTo(float to) => Value = Target = to;
}

/// <summary>The animation of a card that is flipped.</summary>
struct CardFlip
{
    const float EdgeProgress = .35f;
    float remaining;

    public readonly bool IsFlipping => remaining > 0;

    public readonly Vector2 Scale => Motion.FlipScale(1 - remaining, EdgeProgress);

    public void Start() => remaining = 1;

    /// <summary>
    /// Continues by one frame.
    /// flipTime is the duration of the whole flip. True in the frame in which the other side becomes visible.
    /// </summary>
    public bool Step(float seconds, float flipTime)
    {
        var previous = remaining;
        remaining = Math.Max(0, remaining - seconds / flipTime);
        return previous > 1 - EdgeProgress && remaining <= 1 - EdgeProgress;
    }
}
