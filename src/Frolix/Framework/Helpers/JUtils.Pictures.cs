using QRCoder;
using SkiaSharp;

namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>Draws a QR code, black on white, with a margin. The caller disposes the image.</summary>
    public static SKImage GenerateBarcode(string data, int width = 1024, int height = 1024)
    {
        using var code = QRCodeGenerator.GenerateQrCode(data, QRCodeGenerator.ECCLevel.L);
        var modules = code.ModuleMatrix;
        var count = modules.Count;
        width = Math.Max(width, count);
        height = Math.Max(height, count);
        var moduleSize = Math.Min(width, height) / count;
        var left = (width - moduleSize * count) / 2;
        var top = (height - moduleSize * count) / 2;

        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        using var black = new SKPaint { Color = SKColors.Black };
        surface.Canvas.Clear(SKColors.White);
        for (var row = 0; row < count; row++)
            for (var column = 0; column < count; column++)
                if (modules[row][column])
                    surface.Canvas.DrawRect(left + column * moduleSize, top + row * moduleSize, moduleSize, moduleSize, black);
        return surface.Snapshot();
    }

    /// <summary>
    /// Cuts the largest part with the target's proportions out of the picture's middle
    /// and scales it to the target's size. The caller disposes the image.
    /// </summary>
    /// <param name="offsetX">
    /// If the picture is too wide, moves the part to the right, by a fraction of the picture's width.
    /// </param>
    /// <param name="offsetY">If the picture is too high, moves the part up, by a fraction of the picture's height.</param>
    public static SKImage ResampleAndCrop(SKImage source, int targetWidth, int targetHeight, float offsetX = 0, float offsetY = 0)
    {
        float w = source.Width, h = source.Height;
        var aspect = (float)targetWidth / targetHeight;
        var isWider = w / h > aspect;
        var scale = isWider ? targetHeight / h : targetWidth / w;
        var x = isWider ? (int)((w - aspect * h) / 2) + (int)(w * offsetX) : 0;
        var y = isWider ? 0 : (int)((h - w / aspect) / 2) - (int)(h * offsetY);

        var matrix = SKMatrix.CreateTranslation(-x, -y).PostConcat(SKMatrix.CreateScale(scale, scale));
        var sampling = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
        // Beyond the picture's edge, the pixels of the edge are repeated.
        using var pixels = source.ToShader(SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, sampling, matrix);
        using var paint = new SKPaint { Shader = pixels };
        using var surface = SKSurface.Create(new SKImageInfo(targetWidth, targetHeight));
        surface.Canvas.Clear(SKColors.Transparent);
        surface.Canvas.DrawPaint(paint);
        return surface.Snapshot();
    }

    /// <summary>
    /// Cuts and scales a frame of the camera in the same way as an image. The frame can be reused afterwards.
    /// </summary>
    public static SKImage ResampleAndCrop(SKBitmap source, int targetWidth, int targetHeight, float offsetX = 0, float offsetY = 0)
    {
        using var pixels = source.PeekPixels();
        using var image = SKImage.FromPixels(pixels);
        return ResampleAndCrop(image, targetWidth, targetHeight, offsetX, offsetY);
    }
}
