using SkiaSharp;

namespace Frolix.Engine;

/// <summary>Draws vector art, which is cached as images.</summary>
partial class Painter
{
    /// <summary>
    /// Draws vector art as large as fits into the rectangle.
    /// <paramref name="part"/> chooses a part, in the coordinates of the art.
    /// </summary>
    /// <param name="gliding">
    /// Whether the art moves slowly. Then it can be between two pixels, which is smoother, but less sharp.
    /// </param>
    public void Art(string name, SKRect into, SKRect? part = null, bool grey = false, bool gliding = false)
    {
        if (VectorArt.Get(name) is not { } art)
            return;
        var from = part ?? art.ViewBox;
        var area = FitInto(from, into);
        var (pw, ph) = PixelSize(area.Width, area.Height);
        if (Pictures.Image(name, pw, ph, from) is not { } picture)
            return;

        var previousFilter = imagePaint.ColorFilter;
        if (grey)
            imagePaint.ColorFilter = Dull;
        if (gliding)
            Canvas.DrawImage(picture, area, Smooth, imagePaint);
        else
            DrawAligned(picture, area);
        imagePaint.ColorFilter = previousFilter;
    }

    /// <summary>
    /// Draws the silhouette of vector art in one colour, enlarged by a rim.
    /// With <see cref="Art"/> over it, the art looks cut out of paper.
    /// </summary>
    public void Rim(string name, SKRect into, float rim, SKColor colour, SKRect? part = null, bool gliding = false)
    {
        if (VectorArt.Get(name) is not { } art)
            return;
        var from = part ?? art.ViewBox;
        var area = FitInto(from, into);
        var grown = SKRect.Inflate(area, rim, rim);
        var (pw, ph) = PixelSize(grown.Width, grown.Height);
        var picture = Pictures.Cached($"rim {name} {rim / grown.Width:0.####} {colour}", pw, ph, from, canvas =>
            PaintRim(canvas, art, from, pw / grown.Width, rim, colour));
        if (gliding)
            Canvas.DrawImage(picture, grown, Smooth, imagePaint);
        else
            DrawAligned(picture, grown);
    }

    /// <summary>Draws the shape several times, moved by the rim in all directions.</summary>
    static void PaintRim(SKCanvas canvas, VectorArt art, SKRect from, float scale, float rim, SKColor colour)
    {
        const int directions = 16;
        var size = canvas.DeviceClipBounds;
        var radius = rim * scale;
        using var filter = SKColorFilter.CreateBlendMode(colour, SKBlendMode.SrcIn);
        using var paint = new SKPaint { ColorFilter = filter };
        using var shape = Pictures.CreatePart(size.Width, size.Height, inner =>
        {
            inner.Translate(radius, radius);
            inner.Scale((size.Width - 2 * radius) / from.Width);
            inner.ClipRect(SKRect.Create(from.Width, from.Height));
            inner.SaveLayer(paint);
            inner.Translate(-from.Left, -from.Top);
            inner.DrawPicture(art.Picture);
            inner.Restore();
        });

        for (var i = 0; i < directions; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / directions);
            canvas.DrawImage(shape, cos * radius, sin * radius, Smooth);
        }
    }

    /// <summary>The largest rectangle with the proportions of the shape, in the middle of another rectangle.</summary>
    static SKRect FitInto(SKRect shape, SKRect into)
    {
        var scale = Math.Min(into.Width / shape.Width, into.Height / shape.Height);
        float w = shape.Width * scale, h = shape.Height * scale;
        return SKRect.Create(into.MidX - w / 2, into.MidY - h / 2, w, h);
    }
}
