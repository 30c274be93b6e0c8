using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.CardRing;

/// <summary>Draws the cards of the ring.</summary>
static class FireFace
{
    const float RimWidth = 7;

    const string RotatedBackKey = "fire lying ";

    static readonly string[] SuitIcons = ["spade", "heart", "club", "diamond"];

    static readonly SKColor Red = Colours.Rgb(0xC92A1F);

    public static string SuitIcon(int pattern) => SuitIcons[pattern];

    public static SKColor SuitColour(int pattern) => pattern % 2 == 1 ? Red : Theme.Ink;

    public static string RankText(int number) => number switch { 1 => "A", 11 => "J", 12 => "Q", 13 => "K", _ => $"{number}" };

    /// <summary>Draws a card's back from the top left corner, with its shadow.</summary>
    public static void DrawBack(Painter p)
    {
        const float shadow = 5;
        const float width = CardPlace.Width + 2 * shadow;
        const float height = CardPlace.Height + 2 * shadow;
        p.Canvas.Translate(-shadow, -shadow);
        p.DrawCached("fire back", width, height, inner =>
        {
            inner.Box(0, 0, width, height, CardPlace.CornerRadius + shadow, Colours.Fade(Theme.Shade, .10f));
            inner.Box(
                shadow - 2, shadow - 2, CardPlace.Width + 4, CardPlace.Height + 4,
                CardPlace.CornerRadius + 2, Colours.Fade(Theme.Shade, .22f));
            inner.Canvas.Translate(shadow, shadow);
            inner.Box(0, 0, CardPlace.Width, CardPlace.Height, CardPlace.CornerRadius, Theme.Paper);
            inner.ClipRound(
                SKRect.Create(RimWidth, RimWidth, CardPlace.Width - 2 * RimWidth, CardPlace.Height - 2 * RimWidth),
                CardPlace.CornerRadius - RimWidth + 2);
            inner.Art("ui/card-back", SKRect.Create(-10, -15, CardPlace.Width + 20, CardPlace.Height + 30), new SKRect(12, 12, 268, 388));
        });
        p.Canvas.Translate(shadow, shadow);
    }

    /// <summary>
    /// Draws the back of a rotated card from a cached picture.
    /// Copying a picture is ten times as fast as rotating it, and there are many cards.
    /// </summary>
    /// <param name="isGliding">Whether the card moves slowly, and not by whole pixels.</param>
    public static void DrawRotatedBack(Painter p, float rotation, bool isGliding)
    {
        const float side = 250;
        var middle = p.Canvas.TotalMatrix.MapPoint(CardPlace.Width / 2, CardPlace.Height / 2);
        p.Canvas.SetMatrix(new SKMatrix(
            p.PixelScale, 0, middle.X - p.PixelScale * side / 2,
            0, p.PixelScale, middle.Y - p.PixelScale * side / 2,
            0, 0, 1));
        p.DrawCached($"{RotatedBackKey}{rotation}", side, side, inner =>
        {
            inner.Canvas.RotateDegrees(-rotation, side / 2, side / 2);
            inner.Canvas.Translate((side - CardPlace.Width) / 2, (side - CardPlace.Height) / 2);
            DrawBack(inner);
        }, gliding: isGliding);
    }

    /// <summary>Releases the cached pictures. The cards of the next ring have other angles.</summary>
    public static void ReleaseRotatedBacks() => Pictures.Release(RotatedBackKey);

    /// <summary>Draws a card's face from the top left corner. A zoom of 1 is its size in the ring.</summary>
    public static void DrawFace(Painter p, FireCardData card, float zoom = 1)
    {
        var width = CardPlace.Width * zoom;
        var height = CardPlace.Height * zoom;
        p.DrawCached(
            $"fire face {card.number} {card.pattern}", width, height,
            inner => PaintFace(inner, card, width, height, zoom));
    }

    /// <summary>Paints the face in its final size, which keeps the signs sharp.</summary>
    static void PaintFace(Painter p, FireCardData card, float w, float h, float zoom)
    {
        var colour = SuitColour(card.pattern);
        var radius = CardPlace.CornerRadius * .75f * zoom;
        p.Box(0, 0, w, h, radius, Theme.PaperLedge);
        p.Box(1, 1, w - 2, h - 2, radius - 1, Theme.Paper);

        PaintCorner(p, card, colour, zoom);
        p.Canvas.Save();
        p.Canvas.RotateDegrees(180, w / 2, h / 2);
        PaintCorner(p, card, colour, zoom);
        p.Canvas.Restore();

        p.Icon(SuitIcon(card.pattern), w / 2, h / 2, 62 * zoom, colour);
        if (card.number == FireRule.King)
            p.Icon("crown", w / 2, h / 2 - 42 * zoom, 32 * zoom, Theme.YolkDeep);
    }

    static void PaintCorner(Painter p, FireCardData card, SKColor colour, float zoom)
    {
        p.Text(RankText(card.number), 19 * zoom, 23 * zoom, (card.number == 10 ? 26 : 31) * zoom, colour, TextAlign.Centre, heavy: true);
        p.Icon(SuitIcon(card.pattern), 19 * zoom, 47 * zoom, 19 * zoom, colour);
    }
}
