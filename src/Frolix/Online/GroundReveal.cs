using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Online;

/// <summary>
/// Lets a game's colours open as a growing circle over those of the hub, from which its players come. Afterwards it is off, and the
/// screen's own ground is seen. Goes directly over that ground.
/// </summary>
sealed class GroundReveal : Panel
{
    readonly Hub hub = new();
    readonly RevealMask mask;

    /// <param name="glow">The light on the game's ground, from which the circle opens.</param>
    public GroundReveal(Vector2 glow)
    {
        Active = false;
        Add(hub);
        Add(mask = new RevealMask { Middle = glow, Children = [new GroundView { Glow = glow }] });
        Add(new WhenShown(StartAnimating));
    }

    /// <summary>Begins when the screen is seen.</summary>
    public void Play()
    {
        mask.f = 0;
        Active = true;
    }

    protected override bool Animate(float seconds)
    {
        mask.f += seconds / Motion.Show;
        Active = mask.f < 1;
        return Active;
    }

    /// <summary>The ground of the game chooser.</summary>
    sealed class Hub : Panel, IHued
    {
        public Hub() => Add(new GroundView { Glow = new(0, 700) });

        public Hue Hue => Theme.Hub;
    }
}

/// <summary>Shows what it holds within a circle that grows from nothing until it covers all.</summary>
sealed class RevealMask : Panel
{
    float shown;

    /// <summary>From the top middle, y down.</summary>
    public Vector2 Middle { get; init; }

    /// <summary>How far it has opened: 0 shows nothing, 1 all.</summary>
    public float f
    {
        get => shown;
        set => Show(ref shown, Math.Clamp(value, 0, 1));
    }

    /// <summary>Slow at first, while the eye finds it.</summary>
    float Radius => shown * shown * (3 - 2 * shown) * (new Vector2(Size.X / 2 + MathF.Abs(Middle.X), Math.Max(Middle.Y, Size.Y - Middle.Y)).Length() + 1);

    protected override SKRect? Clip => SKRect.Create(Size.X / 2 + Middle.X - Radius, Middle.Y - Radius, 2 * Radius, 2 * Radius);

    protected override float ClipRadius => Radius;
}
