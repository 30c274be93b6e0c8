using SkiaSharp;

namespace Frolix.Engine;

/// <summary>Opens pictures that come from outside, such as photos and downloads.</summary>
public static class PictureFile
{
    /// <summary>
    /// The picture from a file (PNG, JPEG, WebP …), upright, and shrunk if one side is longer than allowed.
    /// Null if the file isn't a picture or has too many pixels. The pixels are counted before the picture is read,
    /// because a small file can contain a picture that fills the memory. The caller disposes the picture.
    /// </summary>
    public static SKImage? Decode(byte[] bytes, int maxSide, int maxPixels = 64_000_000)
    {
        using var data = SKData.CreateCopy(bytes);
        using var codec = SKCodec.Create(data);
        if (codec == null || (long)codec.Info.Width * codec.Info.Height > maxPixels)
            return null;

        var size = codec.GetScaledDimensions(Math.Min(1, (float)maxSide / Math.Max(codec.Info.Width, codec.Info.Height)));
        using var pixels = new SKBitmap(new SKImageInfo(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        if (codec.GetPixels(pixels.Info, pixels.GetPixels()) is not (SKCodecResult.Success or SKCodecResult.IncompleteInput))
            return null;

        pixels.SetImmutable();
        var image = SKImage.FromBitmap(pixels);
        var scale = Math.Min(1, (float)maxSide / Math.Max(size.Width, size.Height));
        return codec.EncodedOrigin == SKEncodedOrigin.TopLeft && scale == 1
            ? image
            : ApplyOrientation(image, codec.EncodedOrigin, scale);
    }

    /// <summary>Rotates or mirrors a photo. Cameras only store how they were held.</summary>
    static SKImage ApplyOrientation(SKImage image, SKEncodedOrigin origin, float scale)
    {
        using var _ = image;
        float w = image.Width * scale, h = image.Height * scale;
        var isSideways = origin >= SKEncodedOrigin.LeftTop;
        var (width, height) = isSideways ? (h, w) : (w, h);
        using var surface = SKSurface.Create(new SKImageInfo(Math.Max(1, (int)width), Math.Max(1, (int)height)));
        surface.Canvas.Concat(origin switch
        {
            SKEncodedOrigin.TopRight => new SKMatrix(-1, 0, w, 0, 1, 0, 0, 0, 1),
            SKEncodedOrigin.BottomRight => new SKMatrix(-1, 0, w, 0, -1, h, 0, 0, 1),
            SKEncodedOrigin.BottomLeft => new SKMatrix(1, 0, 0, 0, -1, h, 0, 0, 1),
            SKEncodedOrigin.LeftTop => new SKMatrix(0, 1, 0, 1, 0, 0, 0, 0, 1),
            SKEncodedOrigin.RightTop => new SKMatrix(0, -1, h, 1, 0, 0, 0, 0, 1),
            SKEncodedOrigin.RightBottom => new SKMatrix(0, -1, h, -1, 0, w, 0, 0, 1),
            SKEncodedOrigin.LeftBottom => new SKMatrix(0, 1, 0, -1, 0, w, 0, 0, 1),
            _ => SKMatrix.Identity,
        });
        surface.Canvas.DrawImage(image, SKRect.Create(w, h), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        return surface.Snapshot();
    }
}
