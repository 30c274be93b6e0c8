using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.CardRing;

/// <summary>What the cards look like, from either side.</summary>
static class FireFace
{
    const float Rim = 7;

    const string Lying = "fire lying ";

    static readonly string[] Suits = ["spade", "heart", "club", "diamond"];

    static readonly SKColor Red = Colours.Rgb(0xC92A1F);

    public static string Suit(int pattern) => Suits[pattern];

    public static SKColor Colour(int pattern) => pattern % 2 == 1 ? Red : Theme.Ink;

    public static string Rank(int number) => number switch { 1 => "A", 11 => "J", 12 => "Q", 13 => "K", _ => $"{number}" };

    /// <summary>Draws a card's back from the top left corner, with the shade that it throws on the card below.</summary>
    public static void DrawBack(Painter p)
    {
        const float shade = 5;
        const float width = CardPlace.Width + 2 * shade;
        const float height = CardPlace.Height + 2 * shade;
        p.Canvas.Translate(-shade, -shade);
        p.Still("fire back", width, height, inner =>
        {
            inner.Box(0, 0, width, height, CardPlace.Corner + shade, Colours.Fade(Theme.Shade, .10f));
            inner.Box(shade - 2, shade - 2, CardPlace.Width + 4, CardPlace.Height + 4, CardPlace.Corner + 2, Colours.Fade(Theme.Shade, .22f));
            inner.Canvas.Translate(shade, shade);
            inner.Box(0, 0, CardPlace.Width, CardPlace.Height, CardPlace.Corner, Theme.Paper);
            inner.ClipRound(SKRect.Create(Rim, Rim, CardPlace.Width - 2 * Rim, CardPlace.Height - 2 * Rim), CardPlace.Corner - Rim + 2);
            inner.Art("ui/card-back", SKRect.Create(-10, -15, CardPlace.Width + 20, CardPlace.Height + 30), new SKRect(12, 12, 268, 388));
        });
        p.Canvas.Translate(shade, shade);
    }

    /// <summary>
    /// The same for one that lies crooked, as a picture that is turned already:
    /// to turn it takes the processor ten times as long as to copy it, and there are many cards.
    /// </summary>
    /// <param name="glides">It moves slowly, and not by whole pixels.</param>
    public static void DrawLying(Painter p, float rotation, bool glides)
    {
        const float side = 250;
        var middle = p.Canvas.TotalMatrix.MapPoint(CardPlace.Width / 2, CardPlace.Height / 2);
        p.Canvas.SetMatrix(new SKMatrix(
            p.PixelScale, 0, middle.X - p.PixelScale * side / 2,
            0, p.PixelScale, middle.Y - p.PixelScale * side / 2,
            0, 0, 1));
        p.Still($"{Lying}{rotation}", side, side, inner =>
        {
            inner.Canvas.RotateDegrees(-rotation, side / 2, side / 2);
            inner.Canvas.Translate((side - CardPlace.Width) / 2, (side - CardPlace.Height) / 2);
            DrawBack(inner);
        }, gliding: glides);
    }

    /// <summary>Each table is another one, so nobody needs its pictures again.</summary>
    public static void Forget() => Pictures.Release(Lying);

    /// <summary>Draws a card's face, so many times as large as it lies in the ring.</summary>
    public static void Draw(Painter p, FireCardData card, float zoom = 1)
    {
        var width = CardPlace.Width * zoom;
        var height = CardPlace.Height * zoom;
        p.Still($"fire face {card.number} {card.pattern}", width, height, inner => Paint(inner, card, width, height, zoom));
    }

    /// <summary>In its real size, so that the signs are sharp.</summary>
    static void Paint(Painter p, FireCardData card, float w, float h, float zoom)
    {
        var colour = Colour(card.pattern);
        var radius = CardPlace.Corner * .75f * zoom;
        p.Box(0, 0, w, h, radius, Theme.PaperLedge);
        p.Box(1, 1, w - 2, h - 2, radius - 1, Theme.Paper);

        PaintCorner(p, card, colour, zoom);
        p.Canvas.Save();
        p.Canvas.RotateDegrees(180, w / 2, h / 2);
        PaintCorner(p, card, colour, zoom);
        p.Canvas.Restore();

        p.Icon(Suit(card.pattern), w / 2, h / 2, 62 * zoom, colour);
        if (card.number == FireRule.King)
            p.Icon("crown", w / 2, h / 2 - 42 * zoom, 32 * zoom, Theme.YolkDeep);
    }

    static void PaintCorner(Painter p, FireCardData card, SKColor colour, float zoom)
    {
        p.Text(Rank(card.number), 19 * zoom, 23 * zoom, (card.number == 10 ? 26 : 31) * zoom, colour, TextAlign.Centre, heavy: true);
        p.Icon(Suit(card.pattern), 19 * zoom, 47 * zoom, 19 * zoom, colour);
    }
}
