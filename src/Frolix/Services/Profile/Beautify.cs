using SkiaSharp;

namespace Frolix.Services;

/// <summary>
/// Makes skin softer and lighter, and keeps eyes, lips and hair sharp.
/// For this, a blurred copy (the veil) is drawn over the camera's picture. It is only visible on skin without edges.
/// </summary>
sealed class Beautify
{
    /// <summary>The veil's maximum width. A larger one would take too long in each frame.</summary>
    const int MaxWidth = 480;

    /// <summary>The average colour of skin: how much its blue and its red differ from grey.</summary>
    const int SkinBlueDifference = -32, SkinRedDifference = 38;

    byte[] sharp = [], blurred = [], blurredRows = [];

    /// <summary>The radius of the blur, in pixels of the veil.</summary>
    public int Softness { get; set; } = 3;

    /// <summary>The veil's opacity, from 0 to 1.</summary>
    public float Strength { get; set; } = .7f;

    /// <summary>How much a colour may differ from the average colour of skin.</summary>
    public float SkinTolerance { get; set; } = 44;

    /// <summary>How much brighter the veil is than the picture, from 0 to 255.</summary>
    public int AddedBrightness { get; set; } = 8;

    /// <summary>Draws the veil over a picture that was drawn at the canvas's origin.</summary>
    public unsafe void Apply(SKCanvas canvas, SKImage picture)
    {
        var width = Math.Min(MaxWidth, picture.Width / 2);
        var height = picture.Height * width / Math.Max(1, picture.Width);
        if (width <= 2 * Softness || height <= 2 * Softness || Strength <= 0)
            return;

        var info = new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Premul);
        if (sharp.Length != info.BytesSize)
        {
            sharp = new byte[info.BytesSize];
            blurred = new byte[info.BytesSize];
            blurredRows = new byte[info.BytesSize];
        }

        fixed (byte* pixels = sharp)
        {
            using (var small = new SKPixmap(info, (nint)pixels))
                if (!picture.ScalePixels(small, new SKSamplingOptions(SKFilterMode.Linear)))
                    return;
            Blur(sharp, blurredRows, width, height, 4, width * 4);
            Blur(blurredRows, blurred, height, width, width * 4, 4);
            CreateVeil();
            using var veil = SKImage.FromPixelCopy(info, (nint)pixels);
            canvas.DrawImage(veil, SKRect.Create(picture.Width, picture.Height), new SKSamplingOptions(SKFilterMode.Linear));
        }
    }

    /// <summary>Replaces each pixel with the average of its neighbours on the same line.</summary>
    /// <param name="pixelStep">Bytes from one pixel of a line to the next.</param>
    /// <param name="lineStep">Bytes from one line to the next.</param>
    void Blur(byte[] from, byte[] to, int length, int lines, int pixelStep, int lineStep)
    {
        var pixelCount = 2 * Softness + 1;
        for (var line = 0; line < lines; line++)
            for (var channel = 0; channel < 3; channel++)
            {
                var start = line * lineStep + channel;
                var end = start + (length - 1) * pixelStep;
                var sum = from[start] * (Softness + 1);
                for (var i = 1; i <= Softness; i++)
                    sum += from[start + i * pixelStep];
                for (var position = start; position <= end; position += pixelStep)
                {
                    to[position] = (byte)(sum / pixelCount);
                    sum += from[Math.Min(end, position + (Softness + 1) * pixelStep)]
                        - from[Math.Max(start, position - Softness * pixelStep)];
                }
            }
    }

    /// <summary>Turns the small picture into the veil: blurred and lighter on skin, and transparent everywhere else.</summary>
    void CreateVeil()
    {
        for (var i = 0; i < sharp.Length; i += 4)
        {
            int b = blurred[i], g = blurred[i + 1], r = blurred[i + 2];
            var grey = (r + 2 * g + b) / 4;
            var skinDifference = Math.Abs(b - grey - SkinBlueDifference) + Math.Abs(r - grey - SkinRedDifference);
            // Pixels that differ much from their surroundings must stay sharp, for example eyelashes.
            var edge = Math.Abs((sharp[i + 2] + 2 * sharp[i + 1] + sharp[i]) / 4 - grey);

            var opacity = Math.Clamp(2 - 2 * skinDifference / SkinTolerance, 0, 1) * Math.Clamp(2 - edge / 12f, 0, 1) * Strength;
            sharp[i] = (byte)(Math.Min(255, b + AddedBrightness) * opacity);
            sharp[i + 1] = (byte)(Math.Min(255, g + AddedBrightness) * opacity);
            sharp[i + 2] = (byte)(Math.Min(255, r + AddedBrightness) * opacity);
            sharp[i + 3] = (byte)(255 * opacity);
        }
    }
}
