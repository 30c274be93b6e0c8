using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Draws shapes, texts and art for one widget after another. (0, 0) is the widget's top left corner, y points down,
/// and lengths are interface units. The widget's alpha, blend colour and gamma are applied to everything.
/// </summary>
public sealed partial class Painter
{
    readonly SKPaint fill = new() { IsAntialias = true };
    readonly SKPaint stroke = new()
    {
        IsAntialias = true,
        Style = SKPaintStyle.Stroke, StrokeCap = SKStrokeCap.Round, StrokeJoin = SKStrokeJoin.Round,
    };
    readonly SKPaint imagePaint = new() { IsAntialias = true };
    readonly SKPaint glowPaint = new() { BlendMode = SKBlendMode.Screen };
    SKColor blend;
    float gamma = 1;

    /// <summary>The canvas, for drawing that has no method here. It uses the widget's coordinates.</summary>
    public SKCanvas Canvas { get; private set; } = null!;

    /// <summary>Whether the processor draws, so that images don't have to be copied to a graphics card.</summary>
    internal bool IsOnProcessor => Canvas.Context == null;

    /// <summary>
    /// Pixels per unit for cached images. A widget that only grows or shrinks for a moment stretches these images.
    /// </summary>
    internal float FinalScale { get; set; } = 1;

    /// <summary>Whether nothing is shown, because pictures are only painted for later.</summary>
    public bool IsPrerendering { get; internal init; }

    /// <summary>Pixels per unit for the current widget.</summary>
    public float PixelScale { get; private set; } = 1;

    /// <summary>The opacity of the widget, multiplied by the opacity of its ancestors.</summary>
    public float Alpha { get; private set; } = 1;

    /// <summary>Creates a painter for any canvas, for example for a picture that will be saved.</summary>
    /// <param name="scale">Pixels per unit.</param>
    public static Painter CreateFor(SKCanvas canvas, float scale = 1)
    {
        var painter = new Painter { FinalScale = scale };
        painter.Begin(canvas, scale, 1, null);
        return painter;
    }

    internal void Begin(SKCanvas canvas, float pixelScale, float alpha, Widget? widget)
    {
        Canvas = canvas;
        PixelScale = pixelScale;
        Alpha = alpha;
        blend = widget?.BlendColor ?? new SKColor(255, 255, 255, 0);
        gamma = widget?.GammaCorrection ?? 1;
        imagePaint.ColorFilter = null;
        if (blend.Alpha != 0 || gamma != 1)
            imagePaint.ColorFilter = CreateColourFilter();
        imagePaint.Color = SKColors.White.WithAlpha((byte)MathF.Round(alpha * 255));
    }

    /// <summary>The colour after the widget's blend colour, gamma and alpha are applied.</summary>
    public SKColor ShownColourOf(SKColor colour)
    {
        if (blend.Alpha != 0)
            colour = Colours.Mix(colour, blend.WithAlpha(colour.Alpha), blend.Alpha / 255f);
        if (gamma != 1)
            colour = new SKColor(ApplyGamma(colour.Red), ApplyGamma(colour.Green), ApplyGamma(colour.Blue), colour.Alpha);
        return Alpha >= 1 ? colour : colour.WithAlpha((byte)MathF.Round(colour.Alpha * Alpha));
    }

    byte ApplyGamma(byte value) => (byte)MathF.Round(255 * MathF.Pow(value / 255f, 1 / gamma));

    static readonly byte[] UnchangedValues = [.. Enumerable.Range(0, 256).Select(v => (byte)v)];

    SKColorFilter CreateColourFilter()
    {
        var table = new byte[3][];
        for (var channel = 0; channel < 3; channel++)
        {
            var target = channel switch { 0 => blend.Red, 1 => blend.Green, _ => blend.Blue };
            table[channel] =
            [
                .. Enumerable.Range(0, 256).Select(v => ApplyGamma((byte)MathF.Round(v + (target - v) * (blend.Alpha / 255f)))),
            ];
        }
        return SKColorFilter.CreateTable(UnchangedValues, table[0], table[1], table[2]);
    }

    SKPaint FillPaint(SKColor colour)
    {
        fill.Color = ShownColourOf(colour);
        return fill;
    }

    /// <summary>The paint for a line on <see cref="Canvas"/>. It is valid until the next call.</summary>
    public SKPaint StrokePaint(SKColor colour, float thickness)
    {
        stroke.Color = ShownColourOf(colour);
        stroke.StrokeWidth = thickness;
        return stroke;
    }

    public void Box(float x, float y, float width, float height, float radius, SKColor colour)
    {
        if (colour.Alpha == 0)
            return;
        if (radius <= 0)
            Canvas.DrawRect(x, y, width, height, FillPaint(colour));
        else
            Canvas.DrawRoundRect(x, y, width, height, radius, radius, FillPaint(colour));
    }

    /// <summary>
    /// Draws the darker edge that makes a box look thick: the same shape, lower by <paramref name="depth"/>,
    /// without the part that the box covers. Draw the box itself afterwards.
    /// </summary>
    public void Ledge(float width, float height, float radius, float depth, SKColor colour)
    {
        // The box covers the rest, unless it is transparent.
        var hidden = Alpha < 1 ? 0 : Math.Max(0, height - 2 * radius);
        Box(0, depth + hidden, width, height - hidden, radius, colour);
    }

    /// <summary>
    /// Draws an outline whose middle is on the rectangle's edge.
    /// <paramref name="dash"/> has the lengths of the dashes and gaps.
    /// </summary>
    public void Frame(
        float x, float y, float width, float height, float radius,
        SKColor colour, float thickness, float[]? dash = null)
    {
        var paint = StrokePaint(colour, thickness);
        if (dash != null)
            paint.PathEffect = SKPathEffect.CreateDash(dash, 0);
        Canvas.DrawRoundRect(x, y, width, height, radius, radius, paint);
        paint.PathEffect = null;
    }

    public void Dot(float x, float y, float radius, SKColor colour) => Canvas.DrawCircle(x, y, radius, FillPaint(colour));

    public void Ring(float x, float y, float radius, SKColor colour, float thickness) =>
        Canvas.DrawCircle(x, y, radius, StrokePaint(colour, thickness));

    public void Path(SKPath path, SKColor colour) => Canvas.DrawPath(path, FillPaint(colour));

    /// <summary>Draws a round light that fades out towards its edge.</summary>
    public void Glow(float x, float y, float radius, SKColor colour, float strength)
    {
        // The light is so soft that a small picture can be enlarged.
        var pixels = Math.Min(256, PixelSize(2 * radius, 2 * radius).Width);
        var picture = Pictures.Cached($"glow {colour}", pixels, pixels, SKRect.Empty, canvas =>
        {
            var middle = pixels / 2f;
            using var shader = SKShader.CreateRadialGradient(
                new SKPoint(middle, middle), middle,
                [colour, Colours.Fade(colour, .35f), colour.WithAlpha(0)], [0, .4f, 1],
                SKShaderTileMode.Clamp);
            using var paint = new SKPaint { Shader = shader };
            canvas.DrawPaint(paint);
        });

        glowPaint.Color = SKColors.White.WithAlpha((byte)MathF.Round(255 * Math.Clamp(strength * Alpha, 0, 1)));
        DrawAligned(picture, SKRect.Create(x - radius, y - radius, 2 * radius, 2 * radius), glowPaint);
    }

    /// <summary>
    /// Draws a line of text. <paramref name="middle"/> is its vertical middle, for Chinese and Latin letters alike.
    /// </summary>
    public void Text(
        string text, float x, float middle, float size, SKColor colour,
        TextAlign align = TextAlign.Left, bool heavy = false) =>
        Text(Fonts.ShapeText(text, size, heavy), x, middle, size, colour, align);

    public void Text(TextRun run, float x, float middle, float size, SKColor colour, TextAlign align = TextAlign.Left)
    {
        x -= align switch { TextAlign.Centre => run.Width / 2, TextAlign.Right => run.Width, _ => 0 };
        var baseline = middle + size * .365f;
        var matrix = Canvas.TotalMatrix;
        if (matrix is not { SkewX: 0, SkewY: 0 })
        {
            run.Draw(Canvas, x, baseline, FillPaint(colour));
            return;
        }

        // With a baseline on a whole pixel, Skia doesn't lay out a moving text again in every frame.
        Canvas.SetMatrix(new SKMatrix(
            matrix.ScaleX, 0, matrix.ScaleX * x + matrix.TransX,
            0, matrix.ScaleY, MathF.Round(matrix.ScaleY * baseline + matrix.TransY),
            0, 0, 1));
        run.Draw(Canvas, 0, 0, FillPaint(colour));
        Canvas.SetMatrix(matrix);
    }

    /// <summary>Draws an icon around the point (x, y).</summary>
    public void Icon(string name, float x, float y, float size, SKColor colour)
    {
        var (pixels, _) = PixelSize(size, size);
        // A path would be calculated again in every frame in which the icon moves.
        if (Pictures.Stencil(name, pixels) is { } stencil)
            DrawAligned(stencil, SKRect.Create(x - size / 2, y - size / 2, size, size), FillPaint(colour));
    }

    /// <summary>Makes a picture grey, for players and things that are out of the game.</summary>
    public static readonly SKColorFilter Dull = SKColorFilter.CreateColorMatrix(
    [
        .25f, .45f, .12f, 0, .06f,
        .25f, .45f, .12f, 0, .08f,
        .25f, .45f, .12f, 0, .10f,
        0, 0, 0, 1, 0,
    ]);

    static readonly SKSamplingOptions
        Smooth = new(SKFilterMode.Linear, SKMipmapMode.None),
        Nearest = new(SKFilterMode.Nearest),
        Shrunk = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    /// <summary>The size in pixels of the cached image for this area.</summary>
    (int Width, int Height) PixelSize(float width, float height)
    {
        var ratio = PixelScale / FinalScale;
        // If the scale differs much, it is rounded up, so that an animation doesn't need a new image in every frame.
        // When shrinking, the steps are larger, because an image can be drawn at half its size.
        var steps = ratio < 1 ? 1 : 4;
        var scale = ratio is > .5f and < 1.25f
            ? FinalScale
            : FinalScale * MathF.Pow(2, MathF.Ceiling(MathF.Log2(ratio) * steps) / steps);
        return (Math.Max(1, (int)MathF.Round(width * scale)), Math.Max(1, (int)MathF.Round(height * scale)));
    }

    /// <summary>
    /// Draws a cached image.
    /// If its size fits, the image is copied to whole pixels, which is sharp and several times as fast.
    /// </summary>
    void DrawAligned(SKImage picture, SKRect area, SKPaint? paint = null)
    {
        paint ??= imagePaint;
        var matrix = Canvas.TotalMatrix;
        if (matrix is not { SkewX: 0, SkewY: 0, ScaleX: > 0, ScaleY: > 0 }
            || MathF.Abs(matrix.ScaleX * area.Width - picture.Width) > 1
            || MathF.Abs(matrix.ScaleY * area.Height - picture.Height) > 1)
        {
            Canvas.DrawImage(picture, area, Smooth, paint);
            return;
        }

        Canvas.SetMatrix(SKMatrix.CreateTranslation(
            MathF.Round(matrix.ScaleX * area.Left + matrix.TransX),
            MathF.Round(matrix.ScaleY * area.Top + matrix.TransY)));
        Canvas.DrawImage(picture, 0, 0, Nearest, paint);
        Canvas.SetMatrix(matrix);
    }

    /// <summary>
    /// Draws a picture that fills the rectangle, with round corners. Parts outside of the rectangle are cut off.
    /// </summary>
    public void Image(SKImage picture, SKRect into, float radius = 0)
    {
        var from = CropToFill(picture, into);
        if (radius <= 0)
        {
            Canvas.DrawImage(picture, from, into, Smooth, imagePaint);
            return;
        }

        var count = Canvas.Save();
        ClipRound(into, radius);
        Canvas.DrawImage(picture, from, into, Smooth, imagePaint);
        Canvas.RestoreToCount(count);
    }

    /// <summary>
    /// Like <see cref="Image"/>, but the picture is repeated in all directions,
    /// and moved to the left and down by these fractions of its size.
    /// </summary>
    internal void RepeatedImage(SKImage picture, SKRect into, float radius, Vector2 offset)
    {
        var from = CropToFill(picture, into);
        from.Offset(offset.X * picture.Width, -offset.Y * picture.Height);
        var scale = into.Width / from.Width;
        var matrix = SKMatrix.CreateScaleTranslation(scale, scale, into.Left - from.Left * scale, into.Top - from.Top * scale);
        using var shader = picture.ToShader(SKShaderTileMode.Repeat, SKShaderTileMode.Repeat, Smooth, matrix);
        imagePaint.Shader = shader;
        Canvas.DrawRoundRect(into, radius, radius, imagePaint);
        imagePaint.Shader = null;
    }

    /// <summary>Draws a part of a picture without a visible seam to the parts next to it.</summary>
    internal void Tile(SKImage picture, SKRect from, SKRect into)
    {
        imagePaint.IsAntialias = false;
        var isExact = Canvas.TotalMatrix is { SkewX: 0, SkewY: 0 } m
            && MathF.Abs(m.ScaleX * into.Width - from.Width) < .01f
            && MathF.Abs(m.ScaleY * into.Height - from.Height) < .01f;
        // Below half of the picture's size, linear sampling would skip pixels.
        var shrinks = Canvas.TotalMatrix.ScaleX * into.Width < from.Width * .5f;
        var sampling = isExact ? Nearest
            : shrinks ? Shrunk
            : Smooth;
        Canvas.DrawImage(picture, from, into, sampling, imagePaint);
        imagePaint.IsAntialias = true;
    }

    /// <summary>Fills the rectangle without soft edges, like <see cref="Tile"/>.</summary>
    internal void TileBackground(float width, float height, SKColor colour)
    {
        fill.IsAntialias = false;
        Box(0, 0, width, height, 0, colour);
        fill.IsAntialias = true;
    }

    /// <summary>
    /// Paints a picture once for this name and size, and draws the cached image from then on.
    /// The name must contain everything that changes the picture.
    /// </summary>
    /// <param name="gliding">See <see cref="Art"/>.</param>
    /// <param name="strength">The opacity of the image. The same cached image is used for all opacities.</param>
    public void DrawCached(
        string name, float width, float height, Action<Painter> paint,
        float strength = 1, bool gliding = false)
    {
        var (pw, ph) = PixelSize(width, height);
        var picture = Pictures.Cached(name, pw, ph, SKRect.Empty, canvas =>
        {
            // A widget that grows from nothing needs many sizes. They are made from the full-size image if it exists.
            if (PixelScale <= FinalScale / 2
                && Pictures.Find(name, (int)MathF.Round(width * FinalScale), (int)MathF.Round(height * FinalScale)) is { } fullSize)
            {
                canvas.DrawImage(fullSize, SKRect.Create(pw, ph), Shrunk);
                return;
            }
            canvas.Scale(pw / width, ph / height);
            paint(CreateFor(canvas, pw / width));
        });

        var previousColour = imagePaint.Color;
        imagePaint.Color = Colours.Fade(previousColour, strength);
        if (gliding)
            Canvas.DrawImage(picture, SKRect.Create(width, height), Smooth, imagePaint);
        else
            DrawAligned(picture, SKRect.Create(width, height));
        imagePaint.Color = previousColour;
    }

    public void ClipRound(SKRect area, float radius)
    {
        using var shape = new SKRoundRect(area, radius);
        Canvas.ClipRoundRect(shape, SKClipOperation.Intersect, antialias: true);
    }

    static SKRect CropToFill(SKImage picture, SKRect into)
    {
        var scale = Math.Min(picture.Width / into.Width, picture.Height / into.Height);
        float w = into.Width * scale, h = into.Height * scale;
        return SKRect.Create((picture.Width - w) / 2, (picture.Height - h) / 2, w, h);
    }
}

public enum TextAlign { Left, Centre, Right }

public static class Colours
{
    public static SKColor Rgb(uint rgb) => new((byte)(rgb >> 16), (byte)(rgb >> 8), (byte)rgb);

    /// <summary>The colour with its alpha multiplied by this factor.</summary>
    public static SKColor Fade(SKColor colour, float alpha) =>
        colour.WithAlpha((byte)MathF.Round(colour.Alpha * Math.Clamp(alpha, 0, 1)));

    public static SKColor Mix(SKColor a, SKColor b, float t)
    {
        return new SKColor(M(a.Red, b.Red), M(a.Green, b.Green), M(a.Blue, b.Blue), M(a.Alpha, b.Alpha));

        byte M(byte x, byte y) => (byte)Math.Clamp(MathF.Round(x + (y - x) * t), 0, 255);
    }
}
