using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>
/// The lamp over the table: it opens on the ring, swings once and comes to rest, while the rest of the room lies in the dark.
/// </summary>
sealed class TableLight : Panel, IHued
{
    /// <summary>The circle's smallest and largest radius, and the seconds from one to the other.</summary>
    const float Least = 560, Most = 596, Swing = 2;

    /// <summary>Seconds until it opens, that it takes to, and to go out.</summary>
    const float Wait = .6f, Opening = 1, Closing = .5f;

    static readonly Hue Lit = Theme.Game("cheers");

    readonly RevealMask mask;
    float time, from;
    bool on;

    readonly GroundView table = new();

    public TableLight()
    {
        Add(new GroundView());
        Add(mask = new RevealMask { Children = [new HuedPanel(Lit) { Children = [table] }] });
        Add(new WhenShown(StartAnimating));
    }

    /// <summary>Over the middle of a screen's content.</summary>
    protected override void ArrangeChildren()
    {
        table.Glow = mask.Middle = new Vector2(0, (Theme.ContentTop + Size.Y - (Scene.Height - Theme.ContentEnd)) / 2);
        base.ArrangeChildren();
    }

    public Hue Hue { get; } = Lit with { Id = "cheers dark", Field = Colours.Mix(Lit.Field, Lit.Deep, .62f) };

    public void Open()
    {
        time = 0;
        on = true;
        mask.f = 0;
        mask.h = Least;
        StartAnimating();
    }

    public void Close()
    {
        time = 0;
        on = false;
        from = mask.f;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        time += seconds;
        if (!on)
        {
            mask.f = from * (1 - time / Closing);
            return mask.f > 0;
        }

        mask.f = (time - Wait) / Opening;
        var swung = Math.Clamp((time - Wait - Opening) / Swing, 0, 2);
        mask.h = Least + (Most - Least) * (.5f - .5f * MathF.Cos(swung * MathF.PI));
        // Everything lies in its light, so it must not keep the picture busy.
        return swung < 2;
    }
}
