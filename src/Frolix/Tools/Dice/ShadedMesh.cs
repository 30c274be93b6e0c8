using System.Numerics;
using System.Runtime.CompilerServices;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>
/// Fills triangles with colour gradients.
/// Draws them into an image first, because the canvas takes about ten times as long without a graphics card.
/// </summary>
sealed class ShadedMesh
{
    readonly SKPaint paint = new() { IsAntialias = true };
    Vector2[] vertices = [];
    Vector4[] colours = [];
    uint[] pixels = [];
    int width, height;

    /// <param name="corners">In the painter's units.</param>
    /// <param name="triangles">Indices of corners, three for each triangle. Later triangles cover earlier ones.</param>
    /// <param name="outline">Clips the picture with a smooth edge. If null, the triangles keep their hard edges.</param>
    public void Draw(
        Painter p,
        ReadOnlySpan<Vector2> corners, ReadOnlySpan<SKColor> shades, ReadOnlySpan<ushort> triangles,
        SKPath? outline)
    {
        var matrix = p.Canvas.TotalMatrix;
        if (vertices.Length < corners.Length)
        {
            vertices = new Vector2[corners.Length];
            colours = new Vector4[corners.Length];
        }

        Vector2 min = new(float.MaxValue), max = new(float.MinValue);
        for (var i = 0; i < corners.Length; i++)
        {
            var mapped = matrix.MapPoint(corners[i].X, corners[i].Y);
            vertices[i] = new Vector2(mapped.X, mapped.Y);
            min = Vector2.Min(min, vertices[i]);
            max = Vector2.Max(max, vertices[i]);
            var shade = shades[i];
            float alpha = shade.Alpha / 255f;
            colours[i] = new Vector4(shade.Blue * alpha, shade.Green * alpha, shade.Red * alpha, shade.Alpha) + new Vector4(.5f);
        }

        // Only fills the visible part.
        var visibleArea = p.Canvas.DeviceClipBounds;
        var left = Math.Max(visibleArea.Left, (int)MathF.Floor(min.X));
        var top = Math.Max(visibleArea.Top, (int)MathF.Floor(min.Y));
        width = Math.Min(visibleArea.Right, (int)MathF.Ceiling(max.X)) - left;
        height = Math.Min(visibleArea.Bottom, (int)MathF.Ceiling(max.Y)) - top;
        if (width <= 0 || height <= 0)
            return;

        if (pixels.Length < width * height)
            pixels = new uint[width * height];
        Array.Clear(pixels, 0, width * height);
        for (var i = 0; i < corners.Length; i++)
            vertices[i] -= new Vector2(left, top);
        for (var i = 0; i < triangles.Length; i += 3)
            FillTriangle(triangles[i], triangles[i + 1], triangles[i + 2]);
        DrawImage(p.Canvas, left, top, matrix, outline);
    }

    unsafe void DrawImage(SKCanvas canvas, int left, int top, in SKMatrix matrix, SKPath? outline)
    {
        SKImage image;
        fixed (uint* start = pixels)
        {
            image = SKImage.FromPixelCopy(
                new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Premul),
                (nint)start, width * 4);
        }
        using var _ = image;
        if (outline == null)
        {
            canvas.SetMatrix(SKMatrix.Identity);
            canvas.DrawImage(image, left, top, new SKSamplingOptions(SKFilterMode.Nearest), paint);
            canvas.SetMatrix(matrix);
            return;
        }

        using var shader = image.ToShader(
            SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, new SKSamplingOptions(SKFilterMode.Nearest),
            matrix.Invert().PreConcat(SKMatrix.CreateTranslation(left, top)));
        paint.Shader = shader;
        canvas.DrawPath(outline, paint);
        paint.Shader = null;
    }

    /// <summary>
    /// Fills the pixels whose centres are in the triangle.
    /// Triangles with a common edge have no gap between them and no pixel in common.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void FillTriangle(int ia, int ib, int ic)
    {
        Vector2 a = vertices[ia], b = vertices[ib], c = vertices[ic];
        var area = (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
        if (MathF.Abs(area) < 1e-6f)
            return;

        // The change of the colour from pixel to pixel, along each axis.
        Vector4 ab = colours[ib] - colours[ia], ac = colours[ic] - colours[ia];
        var across = (ab * (c.Y - a.Y) - ac * (b.Y - a.Y)) / area;
        var down = (ac * (b.X - a.X) - ab * (c.X - a.X)) / area;
        var isSingleColour = across == Vector4.Zero && down == Vector4.Zero;
        var singleColour = Pack(colours[ia]);

        var top = MathF.Min(a.Y, MathF.Min(b.Y, c.Y));
        var bottom = MathF.Max(a.Y, MathF.Max(b.Y, c.Y));
        var last = Math.Min(height, (int)MathF.Ceiling(bottom - .5f));
        for (var y = Math.Max(0, (int)MathF.Ceiling(top - .5f)); y < last; y++)
        {
            var middle = y + .5f;
            float from = float.MaxValue, to = float.MinValue;
            AddCrossing(a, b);
            AddCrossing(b, c);
            AddCrossing(c, a);
            var x = Math.Max(0, (int)MathF.Ceiling(from - .5f));
            var end = Math.Min(width, (int)MathF.Ceiling(to - .5f));
            if (x >= end)
                continue;

            var row = pixels.AsSpan(y * width + x, end - x);
            if (isSingleColour)
            {
                row.Fill(singleColour);
                continue;
            }
            var colour = colours[ia] + across * (x + .5f - a.X) + down * (middle - a.Y);
            foreach (ref var pixel in row)
            {
                pixel = Pack(colour);
                colour += across;
            }

            void AddCrossing(Vector2 p, Vector2 q)
            {
                if (p.Y > q.Y)
                    (p, q) = (q, p);
                if (middle < p.Y || middle >= q.Y)
                    return;
                var crossing = p.X + (q.X - p.X) * ((middle - p.Y) / (q.Y - p.Y));
                from = MathF.Min(from, crossing);
                to = MathF.Max(to, crossing);
            }
        }
    }

    static uint Pack(Vector4 colour)
    {
        colour = Vector4.Clamp(colour, Vector4.Zero, new Vector4(255));
        return (uint)colour.X | (uint)colour.Y << 8 | (uint)colour.Z << 16 | (uint)colour.W << 24;
    }
}
