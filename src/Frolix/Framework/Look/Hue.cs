using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>The colours of a game or screen.</summary>
/// <param name="Id">The name of the game's picture in assets/game.</param>
/// <param name="Bright">For stripes and glows. Never behind text.</param>
/// <param name="Field">For the background, and for text on paper and on Tint.</param>
/// <param name="Deep">For the header and the counter.</param>
/// <param name="Tint">For soft areas on paper.</param>
/// <param name="Glow">The opacity of the background's light. White text must be readable on it.</param>
public sealed record Hue(string Id, SKColor Bright, SKColor Field, SKColor Deep, SKColor Tint, float Glow)
{
    public Hue(string id, uint bright, uint field, uint deep, uint tint, float glow = .40f)
        : this(id, Colours.Rgb(bright), Colours.Rgb(field), Colours.Rgb(deep), Colours.Rgb(tint), glow)
    {
    }

    /// <summary>The colour of the background's light.</summary>
    public SKColor Light { get; init; } = Bright;

    /// <summary>Whether panels are dark. At night, a bright screen would show who is awake.</summary>
    public bool IsNight { get; init; }

    /// <summary>The colours that the screen will fade to. Cached images are painted in both colours in advance.</summary>
    public Hue? Next { get; init; }

    /// <summary>The colour of panels.</summary>
    public SKColor Paper => IsNight ? Theme.NightPaper : Theme.Paper;

    /// <summary>
    /// The colours at the start and end of a fade, and its progress from 0 to 1. Null if the colours aren't changing.
    /// </summary>
    internal (Hue From, Hue To, float Progress)? Transition { get; private init; }

    /// <summary>
    /// The colours in the middle of a fade.
    /// Panels change their colour in one step, so that their text is always readable.
    /// </summary>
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

    /// <summary>
    /// Draws something that is cached as an image for each hue. During a fade, it draws the images of both hues.
    /// </summary>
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
