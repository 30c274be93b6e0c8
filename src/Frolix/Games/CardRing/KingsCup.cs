using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.CardRing;

/// <summary>The cup in the middle of the ring. Every king fills it further.</summary>
sealed class KingsCup : Widget
{
    const float CupWidth = 190, BottomWidth = 140, CupHeight = 210, GlassThickness = 12;

    static readonly SKColor DrinkColour = Theme.Yolk;
    static readonly SKColor DarkDrinkColour = Colours.Rgb(0xF2A81D);
    static readonly SKColor FoamColour = Colours.Rgb(0xFFF6E2);

    float level, shownLevel, waveStrength;

    public KingsCup()
    {
        Width = CupWidth;
        Height = CupHeight;
        Bleed = new Edges(30, 60, 80, 10);
    }

    /// <summary>Sets how many kings have been drawn, from 0 to 4.</summary>
    public void Fill(int kings, bool atOnce = false)
    {
        if (kings > level)
            waveStrength = 1;
        level = kings;
        if (atOnce)
        {
            shownLevel = kings;
            waveStrength = 0;
        }
        Redraw();
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        Redraw();
        shownLevel = MathF.Abs(level - shownLevel) < .01f ? level
            : shownLevel + (level - shownLevel) * Math.Min(1, seconds * 3.2f);
        waveStrength = Math.Max(0, waveStrength - seconds / 2.4f);
        return shownLevel != level || waveStrength > 0;
    }

    protected override void Draw(Painter p)
    {
        p.Canvas.DrawPath(Handle, p.StrokePaint(Colours.Fade(FoamColour, .85f), 20));
        p.Path(Outline, Colours.Fade(Theme.White, .20f));

        p.Canvas.Save();
        p.Canvas.ClipPath(Outline, antialias: true);
        if (shownLevel > 0)
        {
            // With the fourth king, the foam reaches the rim.
            var top = CupHeight - GlassThickness - (CupHeight - 2 * GlassThickness) * shownLevel / FireGame.Suits * .94f;
            using var drink = CreateDrinkPath(top, 11 * waveStrength);
            p.Path(drink, DrinkColour);
            for (var i = 0; i < 3; i++)
                p.Box(CupWidth / 2 - 42 + i * 36, top + 34, 12, Math.Max(0, CupHeight - top - 62), 6, DarkDrinkColour);
            p.Box(0, top - 10, CupWidth, 20, 0, FoamColour);
            foreach (var (x, r) in new[] { (22f, 20f), (58f, 25f), (98f, 22f), (134f, 26f), (170f, 20f) })
                p.Dot(x, top + 4 + 7 * waveStrength * MathF.Sin(x + waveStrength * 20), r * Math.Min(1, shownLevel), FoamColour);
        }
        p.Canvas.Restore();

        p.Icon("crown", CupWidth / 2, CupHeight / 2 + 8, 78, Colours.Fade(shownLevel > 2 ? Theme.Ink : Theme.White, .5f));
        p.Canvas.DrawPath(Outline, p.StrokePaint(FoamColour, GlassThickness));
    }

    SKPath CreateDrinkPath(float top, float swing)
    {
        using var path = new SKPathBuilder();
        path.MoveTo(0, CupHeight);
        for (var x = 0; x <= 10; x++)
            path.LineTo(x * CupWidth / 10, top + swing * MathF.Sin(x * .9f + waveStrength * 22));
        path.LineTo(CupWidth, CupHeight);
        path.Close();
        return path.Detach();
    }

    static readonly SKPath Outline = CreatePath(path =>
    {
        const float slant = (CupWidth - BottomWidth) / 2;
        path.MoveTo(GlassThickness / 2, GlassThickness / 2);
        path.LineTo(CupWidth - GlassThickness / 2, GlassThickness / 2);
        path.LineTo(CupWidth - slant, CupHeight - 24);
        path.QuadTo(CupWidth - slant - 3, CupHeight - GlassThickness / 2, CupWidth - slant - 24, CupHeight - GlassThickness / 2);
        path.LineTo(slant + 24, CupHeight - GlassThickness / 2);
        path.QuadTo(slant + 3, CupHeight - GlassThickness / 2, slant, CupHeight - 24);
        path.Close();
    });

    static readonly SKPath Handle = CreatePath(path =>
    {
        path.MoveTo(CupWidth - 14, 46);
        path.CubicTo(CupWidth + 58, 34, CupWidth + 58, 150, CupWidth - 22, 148);
    });

    static SKPath CreatePath(Action<SKPathBuilder> build)
    {
        using var path = new SKPathBuilder();
        build(path);
        return path.Detach();
    }
}
