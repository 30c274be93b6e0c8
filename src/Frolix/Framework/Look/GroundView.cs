using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A screen's background: its colour, hexagonal floor tiles and a soft light behind the most important content.
/// It is painted once for each size.
/// </summary>
public sealed class GroundView : Widget
{
    /// <summary>Distance from a tile's middle to its corners, and how much of it stays free for the joint.</summary>
    const float TileRadius = 30, TileMargin = 2.5f;

    Vector2? glow;

    public GroundView() => Anchor = Anchor.Fill;

    /// <summary>The middle of the light, from the top middle of the screen, y down. Null for no light.</summary>
    public Vector2? Glow
    {
        get => glow;
        set => SetAndRedraw(ref glow, value);
    }

    protected override bool IsOpaque => true;

    protected override void Draw(Painter p) => Theme.HueOf(this).DrawCached(p, $"ground {glow}", Size.X, Size.Y, Paint);

    void Paint(Painter p, Hue hue)
    {
        p.Box(0, 0, Size.X, Size.Y, 0, hue.Field);
        PaintTiles(p);
        if (glow is { } position)
            PaintGlow(p, hue, new SKPoint(Size.X / 2 + position.X, position.Y));
    }

    void PaintGlow(Painter p, Hue hue, SKPoint position)
    {
        // Such a soft light looks the same with fewer pixels, and is painted five times as fast.
        const float pixelSize = 4;
        var scale = p.PixelScale / pixelSize;

        using var paint = new SKPaint { IsDither = true };
        using var shader = SKShader.CreateRadialGradient(
            position, 900, [Colours.Fade(hue.Light, hue.Glow), hue.Light.WithAlpha(0)], SKShaderTileMode.Clamp);
        paint.Shader = shader;

        using var image = Pictures.CreatePart((int)MathF.Ceiling(Size.X * scale), (int)MathF.Ceiling(Size.Y * scale), canvas =>
        {
            canvas.Scale(scale);
            canvas.DrawRect(0, 0, Size.X, Size.Y, paint);
        });
        p.Canvas.DrawImage(
            image, SKRect.Create(image.Width / scale, image.Height / scale), new SKSamplingOptions(SKFilterMode.Linear));
    }

    /// <summary>The pattern repeats after 7 × 6 tiles. Seven tiles in it form a flower with a dark middle.</summary>
    void PaintTiles(Painter p)
    {
        const int across = 7, down = 6;
        var width = TileRadius * MathF.Sqrt(3);
        var height = TileRadius * 1.5f;
        // Whole pixels, so that there are no seams between the copies.
        var pixelsAcross = (int)MathF.Round(across * width * p.PixelScale);
        var pixelsDown = (int)MathF.Round(down * height * p.PixelScale);
        using var pattern = Pictures.CreatePart(pixelsAcross, pixelsDown, canvas =>
        {
            canvas.Scale(pixelsAcross / (across * width), pixelsDown / (down * height));
            PaintPattern(canvas, across, down);
        });

        using var repeated = pattern.ToShader(SKShaderTileMode.Repeat, SKShaderTileMode.Repeat);
        using var floor = new SKPaint { Shader = repeated };
        var matrix = p.Canvas.TotalMatrix;
        p.Canvas.ResetMatrix();
        p.Canvas.DrawRect(0, 0, Size.X * matrix.ScaleX, Size.Y * matrix.ScaleY, floor);
        p.Canvas.SetMatrix(matrix);
    }

    static void PaintPattern(SKCanvas canvas, int across, int down)
    {
        var width = TileRadius * MathF.Sqrt(3);
        var height = TileRadius * 1.5f;
        using var paint = new SKPaint { IsAntialias = true };
        using var tile = CreateTile();

        for (var y = -1; y <= down; y++)
            for (var x = -1; x <= across; x++)
            {
                var column = (x + across) % across;
                var row = (y + down) % down;
                var isPetal = (column, row) is (2 or 3, 1) or (1 or 3, 2) or (2 or 3, 3);
                var isHeart = (column, row) == (2, 2);
                var strength = isHeart ? 0
                    : isPetal ? .085f
                    : .03f;
                paint.Color = Colours.Fade(Theme.White, strength);

                canvas.Save();
                canvas.Translate(x * width + (row % 2 == 1 ? width : width / 2), y * height + TileRadius);
                canvas.DrawPath(tile, paint);
                canvas.Restore();
            }
    }

    static SKPath CreateTile()
    {
        using var path = new SKPathBuilder();
        for (var i = 0; i < 6; i++)
        {
            var (sin, cos) = MathF.SinCos(MathF.PI / 6 + i * MathF.PI / 3);
            var corner = new SKPoint(cos * (TileRadius - TileMargin), sin * (TileRadius - TileMargin));
            if (i == 0)
                path.MoveTo(corner);
            else
                path.LineTo(corner);
        }
        path.Close();
        return path.Detach();
    }
}
