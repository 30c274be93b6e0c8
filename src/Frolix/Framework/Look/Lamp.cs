using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>The light of a lamp: when it is switched on it flickers twice and then stays.</summary>
struct LampLight
{
    const float Settled = .22f;
    float since;

    public bool IsOn { get; private set; }

    public readonly bool IsLit => IsOn && since is < .06f or (>= .11f and < .17f) or >= Settled;

    /// <summary>Switches it; without flickering when nobody sees it.</summary>
    public void Switch(bool on, bool seen)
    {
        IsOn = on;
        since = seen ? 0 : Settled;
    }

    /// <summary>False when the light stays as it is.</summary>
    public bool Step(float seconds)
    {
        since += seconds;
        return IsOn && since < Settled;
    }
}

/// <summary>A red market lamp that lights up for somebody who is ready.</summary>
public sealed class Lamp : Widget
{
    LampLight light;

    /// <param name="width">Its shade is this wide; it hangs from its top edge.</param>
    public Lamp(float width = 88)
    {
        Width = width;
        Height = width * 170 / 160;
        Bleed = new Edges(width * .5f);
    }

    public bool On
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

    protected override void Draw(Painter p) => Paint(p, Size.X / 2, 0, Size.X, light.IsLit);

    /// <param name="x">Its middle.</param>
    /// <param name="top">Where it hangs.</param>
    internal static void Paint(Painter p, float x, float top, float width, bool lit)
    {
        if (lit)
            p.Glow(x, top + width * .68f, width * (width < 90 ? .62f : .95f), Theme.Light, width < 90 ? .4f : .6f);
        p.Art(lit ? "ui/lamp-on" : "ui/lamp-off", new(x - width / 2, top, x + width / 2, top + width * 170 / 160));
    }
}
