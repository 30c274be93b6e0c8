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
    const float MinRadius = 560, MaxRadius = 596, SwingTime = 2;

    /// <summary>Seconds until it opens, that it takes to, and to go out.</summary>
    const float OpenDelay = .6f, OpenTime = 1, CloseTime = .5f;

    static readonly Hue LitHue = Theme.Game("cheers");

    readonly RevealMask mask;
    float elapsed, progressBeforeClosing;
    bool isOpen;

    readonly GroundView table = new();

    public TableLight()
    {
        Add(new GroundView());
        Add(mask = new RevealMask { Children = [new HuedPanel(LitHue) { Children = [table] }] });
        Add(new WhenShown(StartAnimating));
    }

    /// <summary>Over the middle of a screen's content.</summary>
    protected override void ArrangeChildren()
    {
        table.Glow = mask.Middle = new Vector2(0, (Theme.ContentTop + Size.Y - (Scene.Height - Theme.ContentEnd)) / 2);
        base.ArrangeChildren();
    }

    public Hue Hue { get; } = LitHue with { Id = "cheers dark", Field = Colours.Mix(LitHue.Field, LitHue.Deep, .62f) };

    public void Open()
    {
        elapsed = 0;
        isOpen = true;
        mask.f = 0;
        mask.h = MinRadius;
        StartAnimating();
    }

    public void Close()
    {
        elapsed = 0;
        isOpen = false;
        progressBeforeClosing = mask.f;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        elapsed += seconds;
        if (!isOpen)
        {
            mask.f = progressBeforeClosing * (1 - elapsed / CloseTime);
            return mask.f > 0;
        }

        mask.f = (elapsed - OpenDelay) / OpenTime;
        var swingProgress = Math.Clamp((elapsed - OpenDelay - OpenTime) / SwingTime, 0, 2);
        mask.h = MinRadius + (MaxRadius - MinRadius) * (.5f - .5f * MathF.Cos(swingProgress * MathF.PI));
        // Everything lies in its light, so it must not keep the picture busy.
        return swingProgress < 2;
    }
}
