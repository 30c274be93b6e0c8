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
        _ = new Sequence(shake, unscaled: true).Run(.3, t => widget.Shift = new Vector2(14 * (1 - t) * MathF.Sin(t * 3 * MathF.Tau), 0));
    }
}

/// <summary>A value between 0 and 1 on its way to one of them; it can turn round at any time.</summary>
struct Glide(float at)
{
    public float At { get; private set; } = at;
    public float To { get; set; } = at;

    /// <summary>Moves on, with the seconds that the whole way up and down takes. False when it has arrived.</summary>
    public bool Step(float seconds, float up, float down)
    {
        At = At < To ? Math.Min(To, At + seconds / up) : Math.Max(To, At - seconds / down);
        return At != To;
    }

    public readonly float Eased => Ease.Out(At);

    public void Jump(float to) => At = To = to;
}
