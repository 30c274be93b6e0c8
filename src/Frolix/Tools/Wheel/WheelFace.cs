using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>The number and name on a slice.</summary>
/// <param name="Middle">The slice's middle as a fraction of the circle, clockwise from the top.</param>
/// <param name="Fraction">The slice's fraction of the circle.</param>
readonly record struct WheelMarker(int Number, string Name, float Middle, float Fraction, SKColor Main, SKColor Sub);

/// <summary>The part of the wheel that turns: the slices with their numbers and names.</summary>
sealed class WheelFace : UIPizza
{
    /// <summary>The radius of the cap that covers the slices' tips.</summary>
    public const float HubRadius = 60;

    /// <summary>Pegs are spread evenly along the edge. The first is at the top.</summary>
    public const int PegCount = 12;

    const float NumberRadius = 27, NumberEdgeDistance = 50, PegRadius = 7;

    string cacheKey = "";
    bool isTurning;
    int winnerIndex = -1;

    /// <summary>In the order of the slices.</summary>
    public readonly List<WheelMarker> l_index_entries = [];

    /// <summary>Whether the wheel is turning. It is then drawn from a cached image.</summary>
    public bool IsTurning
    {
        get => isTurning;
        set
        {
            SetAndRedraw(ref isTurning, value);
            WinnerIndex = -1;
            cacheKey = "wheel " + string.Join('|', l_index_entries);
        }
    }

    /// <summary>The index of the slice that is highlighted. Negative if there is none.</summary>
    public int WinnerIndex
    {
        get => winnerIndex;
        set => SetAndRedraw(ref winnerIndex, value);
    }

    protected override void Draw(Painter p)
    {
        if (isTurning || winnerIndex >= 0)
            p.DrawCached(cacheKey + winnerIndex, Size.X, Size.Y, Paint);
        else
            Paint(p);
    }

    void Paint(Painter p)
    {
        base.Draw(p);
        var radius = Size.X / 2;
        foreach (var marker in l_index_entries)
            DrawMarker(p, marker, radius);
        if (winnerIndex >= 0)
            DimOthers(p, l_slices[winnerIndex]);

        for (var i = 0; i < PegCount; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / PegCount);
            var x = radius + sin * (radius - PegRadius - 4);
            var y = radius - cos * (radius - PegRadius - 4);
            p.Dot(x, y + 3, PegRadius, Colours.Fade(Theme.Shade, .4f));
            p.Dot(x, y, PegRadius, Theme.Paper);
        }
    }

    void DimOthers(Painter p, Slice chosen)
    {
        var fraction = chosen.to - chosen.from;
        if (fraction >= 1)
            return;
        using var shape = new SKPathBuilder();
        shape.MoveTo(Size.X / 2, Size.Y / 2);
        shape.ArcTo(SKRect.Create(Size.X, Size.Y), chosen.to * 360 - 90, (1 - fraction) * 360, false);
        shape.Close();
        using var others = shape.Detach();
        p.Path(others, Colours.Fade(Theme.Shade, .55f));
    }

    static void DrawMarker(Painter p, in WheelMarker marker, float radius)
    {
        var halfAngle = MathF.Min(marker.Fraction, .5f) * MathF.PI;
        var numberRadius = Math.Min(NumberRadius, MathF.Sin(halfAngle) * (radius - NumberEdgeDistance) - 4);
        if (numberRadius < 8)
            return;

        var (sin, cos) = MathF.SinCos(marker.Middle * MathF.Tau);
        var x = radius + sin * (radius - NumberEdgeDistance);
        var y = radius - cos * (radius - NumberEdgeDistance);
        p.Dot(x, y, numberRadius, marker.Sub);
        p.Text($"{marker.Number}", x, y, numberRadius * 1.3f, marker.Main, TextAlign.Centre, heavy: true);

        // Names run along the radius. On both halves of the resting wheel, they are the right way up.
        var outer = radius - NumberEdgeDistance - NumberRadius - 10;
        var inner = HubRadius + 12;
        var availableLength = outer - inner;
        var height = 2 * MathF.Tan(Math.Min(halfAngle, 1.2f)) * (inner + availableLength * .3f) * .9f;
        if (height < 20)
            return;
        var fit = TextLayout.Fit(marker.Name, Math.Min(44, height / 1.1f), heavy: true, availableLength, 1, minScale: .7f);
        if (fit.IsTruncated && height > 50)
        {
            fit = TextLayout.Fit(
                marker.Name, Math.Min(36, height / 2.3f), heavy: true,
                availableLength, height > 90 ? 3 : 2, minScale: .75f);
        }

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
