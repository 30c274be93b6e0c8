using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>A disc of coloured slices. Change <see cref="l_slices"/>, then call Redraw.</summary>
public class UIPizza : Widget
{
    /// <summary>A slice of the disc. Its ends are fractions of a full turn, clockwise from the top.</summary>
    public sealed class Slice
    {
        public float from, to;
        public SKColor color = SKColors.White;
    }

    public List<Slice> l_slices { get; init; } = [];

    protected override bool IsDrawn => l_slices.Count > 0;

    protected override void Draw(Painter p)
    {
        float x = Size.X / 2, y = Size.Y / 2;
        var r = Math.Min(x, y);
        var disc = SKRect.Create(x - r, y - r, 2 * r, 2 * r);
        foreach (var slice in l_slices)
        {
            if (slice.to <= slice.from)
                continue;
            if (slice.to - slice.from >= 1)
            {
                p.Dot(x, y, r, slice.color);
                continue;
            }

            using var shape = new SKPathBuilder();
            shape.MoveTo(x, y);
            shape.ArcTo(disc, slice.from * 360 - 90, (slice.to - slice.from) * 360, false);
            shape.Close();
            using var path = shape.Detach();
            p.Path(path, slice.color);
        }
    }
}
