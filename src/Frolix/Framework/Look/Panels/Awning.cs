using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A striped valance with a scalloped edge, the roof of every stall. Every other stripe is paper.</summary>
public sealed class Awning : Widget
{
    int stripeCount = 7;

    public Awning()
    {
        Height = 58;
        Bleed = new Edges(0, 0, 0, ShadowHeight);
    }

    /// <summary>How far its shadow falls.</summary>
    internal const float ShadowHeight = 10;

    /// <summary>An odd number, so that it begins and ends with colour.</summary>
    public int StripeCount
    {
        get => stripeCount;
        set => SetAndRedraw(ref stripeCount, value | 1);
    }

    protected override void Draw(Painter p) => Paint(p, 0, 0, Size.X, Size.Y, stripeCount, Theme.HueOf(this).Bright);

    /// <summary>Paints one. <paramref name="swayElapsed"/> is the time since something shook it.</summary>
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
            // Neighbours share an edge; each overlaps a little, so that no seam shows.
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

    /// <summary>When the last stripe has come to rest.</summary>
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
