using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>The pencil: a disc at each end of a segment and a box between them, without soft edges.</summary>
partial class Drawable
{
    /// <summary>By radius: how far a disc reaches to either side, for each row from its middle. The same for all drawings.</summary>
    static readonly int[]?[] discHalfWidths = new int[byte.MaxValue + 1][];

    /// <summary>Null until something is drawn.</summary>
    uint[]? colours;
    Task<uint[]>? preparedPixels;

    /// <summary>The pixels, from the top row, as blue, green, red, alpha.</summary>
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

    /// <summary>Has a worker make the blank sheet, so that the first stroke need not wait for so much memory.</summary>
    public void PreparePixels()
    {
        if (colours == null)
            preparedPixels ??= Task.Run(CreateBlankPixels);
    }

    /// <summary>Gives the memory of a sheet without steps back until somebody draws again.</summary>
    public void ReleasePixels()
    {
        colours = null;
        preparedPixels = null;
    }

    SKRectI changedArea;

    SKRectI FullArea => SKRectI.Create(Width, Height);

    /// <summary>The colour of a pixel.</summary>
    public SKColor this[int x, int y] => new(cur_colors[(Height - 1 - y) * Width + x]);

    /// <summary>Hands over what has changed since the last call, as an area with y down; empty when nothing has.</summary>
    public SKRectI TakeChangedArea()
    {
        var area = changedArea;
        changedArea = SKRectI.Empty;
        return area.IsEmpty ? area : new SKRectI(area.Left, Height - area.Bottom, area.Right, Height - area.Top);
    }

    /// <summary>Draws a part of the picture, given with y down, at the same place of a canvas.</summary>
    /// <param name="smooth">For a canvas of another scale: lines get soft edges.</param>
    public unsafe void CopyTo(SKCanvas canvas, SKRectI area, bool smooth = false)
    {
        var visibleArea = area;
        if (smooth)
        {
            // Soft edges reach further, and need to know what is beside them.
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

    /// <summary>The picture as it is now; the caller disposes it.</summary>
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
        // A little more, so that pixels right on the edge count on both sides.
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

    /// <summary>Fills a shape without dents. A pixel is in it when its corner is.</summary>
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

    /// <summary>Colours a row from one pixel to another, both included.</summary>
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
