using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>The number and name that turn with a slice.</summary>
/// <param name="Middle">The slice's middle as a share of the circle, clockwise from the top.</param>
/// <param name="Share">The slice's part of the circle.</param>
readonly record struct WheelMarker(int Number, string Name, float Middle, float Share, SKColor Main, SKColor Sub);

/// <summary>The turning part of the wheel: the pie with its numbers and names.</summary>
sealed class WheelFace : UIPizza
{
    /// <summary>Radius of the cap that hides the slices' tips.</summary>
    public const float Hub = 60;

    /// <summary>They stand round the edge, the first at the top.</summary>
    public const int Pegs = 12;

    const float NumberRadius = 27, NumberFromEdge = 50, PegRadius = 7;

    string picture = "";
    bool turning;
    int winner = -1;

    /// <summary>In the order of the slices.</summary>
    public readonly List<WheelMarker> l_index_entries = [];

    /// <summary>Whether the wheel turns: it is then drawn from one picture, made at the first turn.</summary>
    public bool Turning
    {
        get => turning;
        set
        {
            Show(ref turning, value);
            Winner = -1;
            picture = "wheel " + string.Join('|', l_index_entries);
        }
    }

    /// <summary>The slice that stands out from the others; none when negative.</summary>
    public int Winner
    {
        get => winner;
        set => Show(ref winner, value);
    }

    protected override void Draw(Painter p)
    {
        if (turning || winner >= 0)
            p.Still(picture + winner, Size.X, Size.Y, Paint);
        else
            Paint(p);
    }

    void Paint(Painter p)
    {
        base.Draw(p);
        var radius = Size.X / 2;
        foreach (var marker in l_index_entries)
            Mark(p, marker, radius);
        if (winner >= 0)
            DimOthers(p, l_slices[winner]);

        for (var i = 0; i < Pegs; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / Pegs);
            var x = radius + sin * (radius - PegRadius - 4);
            var y = radius - cos * (radius - PegRadius - 4);
            p.Dot(x, y + 3, PegRadius, Colours.Fade(Theme.Shade, .4f));
            p.Dot(x, y, PegRadius, Theme.Paper);
        }
    }

    void DimOthers(Painter p, Slice chosen)
    {
        var share = chosen.to - chosen.from;
        if (share >= 1)
            return;
        using var shape = new SKPathBuilder();
        shape.MoveTo(Size.X / 2, Size.Y / 2);
        shape.ArcTo(SKRect.Create(Size.X, Size.Y), chosen.to * 360 - 90, (1 - share) * 360, false);
        shape.Close();
        using var others = shape.Detach();
        p.Path(others, Colours.Fade(Theme.Shade, .55f));
    }

    static void Mark(Painter p, in WheelMarker marker, float radius)
    {
        var half = MathF.Min(marker.Share, .5f) * MathF.PI;
        var number = Math.Min(NumberRadius, MathF.Sin(half) * (radius - NumberFromEdge) - 4);
        if (number < 8)
            return;

        var (sin, cos) = MathF.SinCos(marker.Middle * MathF.Tau);
        var x = radius + sin * (radius - NumberFromEdge);
        var y = radius - cos * (radius - NumberFromEdge);
        p.Dot(x, y, number, marker.Sub);
        p.Text($"{marker.Number}", x, y, number * 1.3f, marker.Main, TextAlign.Centre, heavy: true);

        // Names run along the radius, on both sides so that they can be read while the wheel rests.
        var outer = radius - NumberFromEdge - NumberRadius - 10;
        var inner = Hub + 12;
        var room = outer - inner;
        var height = 2 * MathF.Tan(Math.Min(half, 1.2f)) * (inner + room * .3f) * .9f;
        if (height < 20)
            return;
        var fit = TextLayout.Fit(marker.Name, Math.Min(44, height / 1.1f), heavy: true, room, 1, least: .7f);
        if (fit.IsCut && height > 50)
            fit = TextLayout.Fit(marker.Name, Math.Min(36, height / 2.3f), heavy: true, room, height > 90 ? 3 : 2, least: .75f);

        var leftHalf = marker.Middle > .5f;
        var count = p.Canvas.Save();
        p.Canvas.Translate(radius, radius);
        p.Canvas.RotateDegrees(marker.Middle * 360 + (leftHalf ? 90 : -90));
        var (edge, align) = leftHalf ? (-outer, TextAlign.Left) : (outer, TextAlign.Right);
        for (var i = 0; i < fit.Lines.Count; i++)
        {
            var middle = (i - (fit.Lines.Count - 1) / 2f) * fit.Size * 1.15f;
            p.Text(fit.Lines[i], edge, middle, fit.Size, marker.Sub, align);
        }
        p.Canvas.RestoreToCount(count);
    }
}
