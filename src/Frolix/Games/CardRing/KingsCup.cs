using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.CardRing;

/// <summary>The cup in the middle: every king adds to it.</summary>
sealed class KingsCup : Widget
{
    const float Wide = 190, Narrow = 140, Tall = 210, Glass = 12;

    static readonly SKColor Drink = Theme.Yolk;
    static readonly SKColor Deep = Colours.Rgb(0xF2A81D);
    static readonly SKColor Foam = Colours.Rgb(0xFFF6E2);

    float level, shown, waves;

    public KingsCup()
    {
        Width = Wide;
        Height = Tall;
        Bleed = new Edges(30, 60, 80, 10);
    }

    /// <summary>The kings that have been drawn, 0 to 4.</summary>
    public void Fill(int kings, bool atOnce = false)
    {
        if (kings > level)
            waves = 1;
        level = kings;
        if (atOnce)
        {
            shown = kings;
            waves = 0;
        }
        Redraw();
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        Redraw();
        shown = MathF.Abs(level - shown) < .01f ? level : shown + (level - shown) * Math.Min(1, seconds * 3.2f);
        waves = Math.Max(0, waves - seconds / 2.4f);
        return shown != level || waves > 0;
    }

    protected override void Draw(Painter p)
    {
        p.Canvas.DrawPath(Handle, p.Line(Colours.Fade(Foam, .85f), 20));
        p.Path(Outline, Colours.Fade(Theme.White, .20f));

        p.Canvas.Save();
        p.Canvas.ClipPath(Outline, antialias: true);
        if (shown > 0)
        {
            // The fourth king lets it run over a little.
            var top = Tall - Glass - (Tall - 2 * Glass) * shown / FireGame.Suits * .94f;
            using var drink = Surface(top, 11 * waves);
            p.Path(drink, Drink);
            for (var i = 0; i < 3; i++)
                p.Box(Wide / 2 - 42 + i * 36, top + 34, 12, Math.Max(0, Tall - top - 62), 6, Deep);
            p.Box(0, top - 10, Wide, 20, 0, Foam);
            foreach (var (x, r) in new[] { (22f, 20f), (58f, 25f), (98f, 22f), (134f, 26f), (170f, 20f) })
                p.Dot(x, top + 4 + 7 * waves * MathF.Sin(x + waves * 20), r * Math.Min(1, shown), Foam);
        }
        p.Canvas.Restore();

        p.Icon("crown", Wide / 2, Tall / 2 + 8, 78, Colours.Fade(shown > 2 ? Theme.Ink : Theme.White, .5f));
        p.Canvas.DrawPath(Outline, p.Line(Foam, Glass));
    }

    SKPath Surface(float top, float swing)
    {
        using var path = new SKPathBuilder();
        path.MoveTo(0, Tall);
        for (var x = 0; x <= 10; x++)
            path.LineTo(x * Wide / 10, top + swing * MathF.Sin(x * .9f + waves * 22));
        path.LineTo(Wide, Tall);
        path.Close();
        return path.Detach();
    }

    static readonly SKPath Outline = Shape(path =>
    {
        const float slant = (Wide - Narrow) / 2;
        path.MoveTo(Glass / 2, Glass / 2);
        path.LineTo(Wide - Glass / 2, Glass / 2);
        path.LineTo(Wide - slant, Tall - 24);
        path.QuadTo(Wide - slant - 3, Tall - Glass / 2, Wide - slant - 24, Tall - Glass / 2);
        path.LineTo(slant + 24, Tall - Glass / 2);
        path.QuadTo(slant + 3, Tall - Glass / 2, slant, Tall - 24);
        path.Close();
    });

    static readonly SKPath Handle = Shape(path =>
    {
        path.MoveTo(Wide - 14, 46);
        path.CubicTo(Wide + 58, 34, Wide + 58, 150, Wide - 22, 148);
    });

    static SKPath Shape(Action<SKPathBuilder> build)
    {
        using var path = new SKPathBuilder();
        build(path);
        return path.Detach();
    }
}
