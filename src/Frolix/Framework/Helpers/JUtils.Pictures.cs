using QRCoder;
using SkiaSharp;

namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>A QR code, black on white with its free margin, upright. The caller disposes it.</summary>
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

    /// <summary>The middle of a picture, as much as fills the target, at the target's size. The caller disposes it.</summary>
    /// <param name="offsetX">Moves the cut to the right in a picture that is too wide, as a fraction of its width.</param>
    /// <param name="offsetY">Moves it up in one that is too high, as a fraction of its height.</param>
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
        // Beyond the picture's edge its last pixels go on.
        using var pixels = source.ToShader(SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, sampling, matrix);
        using var paint = new SKPaint { Shader = pixels };
        using var surface = SKSurface.Create(new SKImageInfo(targetWidth, targetHeight));
        surface.Canvas.Clear(SKColors.Transparent);
        surface.Canvas.DrawPaint(paint);
        return surface.Snapshot();
    }

    /// <summary>The same for a frame of the camera, which may be reused afterwards.</summary>
    public static SKImage ResampleAndCrop(SKBitmap source, int targetWidth, int targetHeight, float offsetX = 0, float offsetY = 0)
    {
        using var pixels = source.PeekPixels();
        using var image = SKImage.FromPixels(pixels);
        return ResampleAndCrop(image, targetWidth, targetHeight, offsetX, offsetY);
    }
}
