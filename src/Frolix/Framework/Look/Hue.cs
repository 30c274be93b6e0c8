using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A game's colours.</summary>
/// <param name="Id">The name of the game's picture below assets/game.</param>
/// <param name="Bright">Stripes and glows. Never under text.</param>
/// <param name="Field">The ground; also text on paper and tint.</param>
/// <param name="Deep">Header and counter.</param>
/// <param name="Tint">Soft fills on paper.</param>
/// <param name="Glow">How strong the light on the ground is: so that white text in it can be read.</param>
public sealed record Hue(string Id, SKColor Bright, SKColor Field, SKColor Deep, SKColor Tint, float Glow)
{
    public Hue(string id, uint bright, uint field, uint deep, uint tint, float glow = .40f)
        : this(id, Colours.Rgb(bright), Colours.Rgb(field), Colours.Rgb(deep), Colours.Rgb(tint), glow)
    {
    }

    /// <summary>The light on the ground.</summary>
    public SKColor Light { get; init; } = Bright;

    /// <summary>Whether panels are dark, so that none shows who is awake.</summary>
    public bool IsNight { get; init; }

    /// <summary>What the screen turns to while people look at it; painted ahead along with these.</summary>
    public Hue? Next { get; init; }

    /// <summary>The colour of panels.</summary>
    public SKColor Paper => IsNight ? Theme.NightPaper : Theme.Paper;

    /// <summary>Where the colours come from and go to, and how far they are, while they change.</summary>
    internal (Hue From, Hue To, float Progress)? Transition { get; private init; }

    /// <summary>On the way from one to the other. Panels change at once, so that they can always be read.</summary>
    public static Hue Between(Hue a, Hue b, float t)
    {
        var nearer = t < .5f ? a : b;
        return nearer with
        {
            Bright = Mixed(h => h.Bright),
            Field = Mixed(h => h.Field),
            Deep = Mixed(h => h.Deep),
            Tint = Mixed(h => h.Tint),
            Transition = (a, b, t),
        };

        SKColor Mixed(Func<Hue, SKColor> colour) => Colours.Mix(colour(a), colour(b), t);
    }

    /// <summary>Draws what is kept as an image for each hue, or two of them while one becomes the other.</summary>
    internal void DrawCached(Painter p, string name, float width, float height, Action<Painter, Hue> paint)
    {
        if (p.IsPrerendering)
            Next?.DrawCached(p, name, width, height, paint);
        if (Transition is not { } change)
        {
            p.DrawCached($"{name} {Id} {Field}", width, height, inner => paint(inner, this));
            return;
        }
        change.From.DrawCached(p, name, width, height, paint);
        p.DrawCached($"{name} {change.To.Id} {change.To.Field}", width, height, inner => paint(inner, change.To), change.Progress);
    }
}
