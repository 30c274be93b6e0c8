using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>The light of a lamp. It flickers twice when it is switched on.</summary>
struct LampLight
{
    const float FlickerTime = .22f;
    float elapsed;

    public bool IsOn { get; private set; }

    public readonly bool IsLit => IsOn && elapsed is < .06f or (>= .11f and < .17f) or >= FlickerTime;

    /// <summary>Switches the light. It only flickers if it is visible.</summary>
    public void Switch(bool on, bool isVisible)
    {
        IsOn = on;
        elapsed = isVisible ? 0 : FlickerTime;
    }

    /// <summary>Continues by one frame. False if the light doesn't change any more.</summary>
    public bool Step(float seconds)
    {
        elapsed += seconds;
        return IsOn && elapsed < FlickerTime;
    }
}

/// <summary>A red lamp that is lit for a player who is ready.</summary>
public sealed class Lamp : Widget
{
    LampLight light;

    /// <param name="width">The width of the lampshade. The lamp hangs from its upper edge.</param>
    public Lamp(float width = 88)
    {
        Width = width;
        Height = width * 170 / 160;
        Bleed = new Edges(width * .5f);
    }

    public bool IsOn
    {
        get => light.IsOn;
        set
        {
            if (value == light.IsOn)
                return;
            Redraw();
            light.Switch(value, IsActive);
            StartAnimating();
        }
    }

    protected override bool Animate(float seconds)
    {
        Redraw();
        return light.Step(seconds);
    }

    protected override void Draw(Painter p)
    {
        if (light.IsLit)
            Paint(p, Size.X / 2, 0, Size.X, true);
        else
            PaintUnlit(p, Colours.Mix(Theme.HueOf(this).Deep, Theme.White, .45f));
    }

    /// <summary>
    /// Paints an unlit lamp in a lighter shade of the counter's colour, so that it is visible on every counter.
    /// </summary>
    void PaintUnlit(Painter p, SKColor colour)
    {
        var dark = Colours.Mix(colour, Theme.Ink, .35f);
        p.DrawCached($"lamp {colour}", Size.X, Size.Y, inner =>
        {
            inner.Canvas.Scale(Size.X / 160);
            inner.Canvas.Translate(20, 0);
            inner.Canvas.DrawLine(60, 0, 60, 34, inner.StrokePaint(dark, 5));
            inner.Dot(60, 100, 17, Colours.Mix(colour, Theme.White, .5f));
            inner.Path(Shade, colour);
            inner.Path(Edge, dark);
            inner.Box(46, 28, 28, 10, 4, dark);
        });
    }

    static readonly SKPath Shade = SKPath.ParseSvgPathData("M48 34H72V46C96 52 112 74 114 98Q60 112 6 98C8 74 24 52 48 46Z")!;
    static readonly SKPath Edge = SKPath.ParseSvgPathData("M6 98Q60 112 114 98L115 104Q60 119 5 104Z")!;

    /// <param name="x">The middle of the lamp.</param>
    /// <param name="top">The lamp's upper edge.</param>
    internal static void Paint(Painter p, float x, float top, float width, bool lit)
    {
        if (lit)
        {
            var (reach, strength) = width < 90 ? (.62f, .4f) : (.95f, .6f);
            p.Glow(x, top + width * .68f, width * reach, Theme.Light, strength);
        }
        p.Art(lit ? "ui/lamp-on" : "ui/lamp-off", new(x - width / 2, top, x + width / 2, top + width * 170 / 160));
    }
}
