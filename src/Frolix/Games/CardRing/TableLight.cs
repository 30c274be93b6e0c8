using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>
/// The lamp above the table. Its light opens on the ring and swings once, while the rest of the screen stays dark.
/// </summary>
sealed class TableLight : Panel, IHued
{
    /// <summary>The smallest and largest radius of the light, and the seconds that it takes from one to the other.</summary>
    const float MinRadius = 560, MaxRadius = 596, SwingTime = 2;

    /// <summary>Seconds.</summary>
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

    /// <summary>Centres the light on the screen's content.</summary>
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
        // The light swings only once, because each of its frames redraws the whole table.
        return swingProgress < 2;
    }
}
