using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Draws the pencil's strokes. A segment is a disc at each end and a rectangle between them, without antialiasing.
/// </summary>
partial class Drawable
{
    /// <summary>
    /// Half the width of each row of a disc, by the disc's radius and the row's distance from the middle.
    /// All drawings share them.
    /// </summary>
    static readonly int[]?[] discHalfWidths = new int[byte.MaxValue + 1][];

    /// <summary>Null until the pixels are first needed.</summary>
    uint[]? colours;
    Task<uint[]>? preparedPixels;

    /// <summary>The pixels from the top row down. The bytes are blue, green, red and alpha.</summary>
    uint[] cur_colors
    {
        get
        {
            colours ??= preparedPixels?.GetAwaiter().GetResult() ?? CreateBlankPixels();
            preparedPixels = null;
            return colours;
        }
    }

    uint[] CreateBlankPixels()
    {
        var blank = GC.AllocateUninitializedArray<uint>(Width * Height);
        Array.Fill(blank, (uint)Reset_Colour);
        return blank;
    }

    /// <summary>Creates the blank pixels in the background, so that the first stroke doesn't wait for their memory.</summary>
    public void PreparePixels()
    {
        if (colours == null)
            preparedPixels ??= Task.Run(CreateBlankPixels);
    }

    /// <summary>
    /// Frees the pixels' memory. The next stroke starts on blank pixels, so call this only if the drawing is blank,
    /// or is cleared or destroyed next.
    /// </summary>
    public void ReleasePixels()
    {
        colours = null;
        preparedPixels = null;
    }

    SKRectI changedArea;

    SKRectI FullArea => SKRectI.Create(Width, Height);

    /// <summary>The colour of a pixel.</summary>
    public SKColor this[int x, int y] => new(cur_colors[(Height - 1 - y) * Width + x]);

    /// <summary>Returns the area that has changed since the last call, with y down. Empty if nothing has changed.</summary>
    public SKRectI TakeChangedArea()
    {
        var area = changedArea;
        changedArea = SKRectI.Empty;
        return area.IsEmpty ? area : new SKRectI(area.Left, Height - area.Bottom, area.Right, Height - area.Top);
    }

    /// <summary>Draws an area of the drawing at the same position of a canvas. The area is given with y down.</summary>
    /// <param name="smooth">Interpolates between pixels. For a canvas with another scale.</param>
    public unsafe void CopyTo(SKCanvas canvas, SKRectI area, bool smooth = false)
    {
        var visibleArea = area;
        if (smooth)
        {
            // Interpolation changes pixels around the area too, and needs the pixels beside them.
            visibleArea = SKRectI.Intersect(SKRectI.Inflate(area, 2, 2), FullArea);
            area = SKRectI.Intersect(SKRectI.Inflate(area, 6, 6), FullArea);
        }

        var info = new SKImageInfo(area.Width, area.Height, SKColorType.Bgra8888, SKAlphaType.Opaque);
        var sampling = new SKSamplingOptions(smooth ? SKFilterMode.Linear : SKFilterMode.Nearest);
        fixed (uint* pixels = cur_colors)
        {
            var corner = pixels + area.Top * Width + area.Left;
            using var image = SKImage.FromPixels(info, (nint)corner, Width * sizeof(uint));
            var count = canvas.Save();
            canvas.ClipRect(visibleArea);
            canvas.DrawImage(image, area.Left, area.Top, sampling);
            canvas.RestoreToCount(count);
        }
    }

    /// <summary>A copy of the current drawing. The caller disposes it.</summary>
    public SKImage Copy() => SKImage.FromPixelCopy(
        new SKImageInfo(Width, Height, SKColorType.Bgra8888, SKAlphaType.Opaque),
        MemoryMarshal.AsBytes(cur_colors.AsSpan()),
        Width * sizeof(uint));

    void DrawPencil(SKPointI from, SKPointI to, int radius, SKColor colour, SKRectI clip)
    {
        clip = Intersection(clip, Area(from, to, radius));
        if (clip.IsEmpty)
            return;
        changedArea = Union(changedArea, clip);

        DrawDisc(from, radius, colour, clip);
        if (from == to)
            return;
        DrawDisc(to, radius, colour, clip);

        var a = new Vector2(from.X, from.Y);
        var b = new Vector2(to.X, to.Y);
        var sideOffset = Vector2.Normalize(to.Y < from.Y ? b - a : a - b);
        // Slightly wider, so that pixels exactly on the edge belong to the shape on both sides.
        sideOffset = new Vector2(sideOffset.Y, -sideOffset.X) * (radius + .01f);
        DrawPolygon([a + sideOffset, a - sideOffset, b - sideOffset, b + sideOffset], colour, clip);
    }

    void DrawDisc(SKPointI middle, int radius, SKColor colour, in SKRectI clip)
    {
        radius = Math.Clamp(radius, 0, byte.MaxValue);
        var halfWidths = discHalfWidths[radius] ??= HalfWidthsOfDisc(radius);
        var first = Math.Max(middle.Y - radius, clip.Top);
        var last = Math.Min(middle.Y + radius, clip.Bottom - 1);
        for (var y = first; y <= last; y++)
        {
            var halfWidth = halfWidths[Math.Abs(y - middle.Y)];
            SetPixels(y, middle.X - halfWidth, middle.X + halfWidth, colour, clip);
        }
    }

    static int[] HalfWidthsOfDisc(int radius)
    {
        var halfWidths = new int[radius + 1];
        for (var x = 0; x <= radius; x++)
            for (var y = (int)MathF.Ceiling(MathF.Sqrt(radius * radius - x * x)); y >= 0; y--)
                halfWidths[y] = x;
        return halfWidths;
    }

    /// <summary>Fills a convex polygon. A pixel is filled if the point with its coordinates is inside.</summary>
    void DrawPolygon(ReadOnlySpan<Vector2> points, SKColor colour, in SKRectI clip)
    {
        for (var y = clip.Top; y < clip.Bottom; y++)
        {
            float left = float.PositiveInfinity, right = float.NegativeInfinity;
            var previous = points[^1];
            foreach (var point in points)
            {
                if ((point.Y > y) != (previous.Y > y))
                {
                    var x = point.X + (y - point.Y) * (previous.X - point.X) / (previous.Y - point.Y);
                    left = MathF.Min(left, x);
                    right = MathF.Max(right, x);
                }
                previous = point;
            }
            if (left < right)
                SetPixels(y, (int)MathF.Ceiling(left), (int)MathF.Ceiling(right) - 1, colour, clip);
        }
    }

    /// <summary>Colours a part of a row. The first and last pixels are included.</summary>
    void SetPixels(int y, int from, int to, SKColor colour, in SKRectI clip)
    {
        from = Math.Max(from, clip.Left);
        to = Math.Min(to, clip.Right - 1);
        if (from > to)
            return;
        var row = cur_colors.AsSpan((Height - 1 - y) * Width + from, to - from + 1);
        if (colour.Alpha == byte.MaxValue)
        {
            row.Fill((uint)colour);
            return;
        }

        var opacity = colour.Alpha / 255f;
        foreach (ref var pixel in row)
        {
            var old = (SKColor)pixel;
            pixel = (uint)new SKColor(
                Mix(old.Red, colour.Red, opacity),
                Mix(old.Green, colour.Green, opacity),
                Mix(old.Blue, colour.Blue, opacity),
                Math.Max(old.Alpha, colour.Alpha));
        }
    }

    static byte Mix(byte old, byte colour, float opacity) => (byte)(old + (colour - old) * opacity);

    void Wipe(SKRectI area)
    {
        changedArea = Union(changedArea, area);
        for (var y = area.Top; y < area.Bottom; y++)
            SetPixels(y, area.Left, area.Right - 1, Reset_Colour, area);
    }
}
