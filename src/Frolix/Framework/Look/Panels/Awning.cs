using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A striped awning with a scalloped edge, for the chooser's stalls. Every other stripe has the colour of paper.
/// </summary>
public sealed class Awning : Widget
{
    int stripeCount = 7;

    public Awning()
    {
        Height = 58;
        Bleed = new Edges(0, 0, 0, ShadowHeight);
    }

    /// <summary>How far the shadow extends below the awning.</summary>
    internal const float ShadowHeight = 10;

    /// <summary>How many stripes the awning has. Always odd, so that the first and last stripe are coloured.</summary>
    public int StripeCount
    {
        get => stripeCount;
        set => SetAndRedraw(ref stripeCount, value | 1);
    }

    protected override void Draw(Painter p) => Paint(p, 0, 0, Size.X, Size.Y, stripeCount, Theme.HueOf(this).Bright);

    /// <summary>
    /// Paints an awning. <paramref name="swayElapsed"/> is the time in seconds since the awning began to swing.
    /// </summary>
    internal static void Paint(
        Painter p, float x, float y, float width, float height,
        int stripes, SKColor colour, float swayElapsed = float.PositiveInfinity)
    {
        var step = width / stripes;
        var scallop = step * .36f;
        using var shadow = new SKPathBuilder();
        using var coloured = new SKPathBuilder();
        using var paper = new SKPathBuilder();

        for (var i = 0; i < stripes; i++)
        {
            // Neighbouring stripes overlap slightly, so that there is no gap between them.
            var left = x + i * step;
            var dx1 = SwayOffset(i, swayElapsed);
            var dx2 = SwayOffset(i + 1, swayElapsed);
            AddStripe(shadow, left, y, step, height + ShadowHeight, scallop, dx1, dx2);
            AddStripe(i % 2 == 0 ? coloured : paper, left - .3f, y, step + .6f, height, scallop, dx1, dx2);
        }

        Fill(shadow, Colours.Fade(Theme.Shade, .26f));
        Fill(coloured, colour);
        Fill(paper, Theme.Paper);

        void Fill(SKPathBuilder builder, SKColor with)
        {
            using var path = builder.Detach();
            p.Path(path, with);
        }
    }

    /// <summary>Seconds until the last stripe has stopped swinging.</summary>
    internal static float SwayTime(int stripes) => stripes * .02f + 1;

    static float SwayOffset(int edge, float time)
    {
        var t = time - edge * .02f;
        return t is <= 0 or >= 1 ? 0 : 4 * MathF.Sin(t * MathF.Tau * 2) * (1 - t) * (1 - t);
    }

    static void AddStripe(SKPathBuilder path, float x, float y, float width, float height, float scallop, float dx1, float dx2)
    {
        var edge = y + height - scallop;
        path.MoveTo(x, y);
        path.LineTo(x + width, y);
        path.LineTo(x + width + dx2, edge);
        path.CubicTo(x + width + dx2, edge + scallop * 1.34f, x + dx1, edge + scallop * 1.34f, x + dx1, edge);
        path.Close();
    }
}
