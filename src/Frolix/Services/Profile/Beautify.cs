using SkiaSharp;

namespace Frolix.Services;

/// <summary>
/// Makes skin a little softer and lighter, as a kind mirror does, and leaves eyes, lips and hair sharp. A veil smaller
/// than the camera's picture is laid over the picture: where skin is and no edge, it shows a blurred copy.
/// </summary>
sealed class Beautify
{
    /// <summary>The veil's width at most: that of larger cameras is coarser, or a frame would take too long.</summary>
    const int MostWidth = 480;

    /// <summary>The middle of what counts as skin, as differences from grey to blue and to red.</summary>
    const int Blueness = -32, Redness = 38;

    byte[] sharp = [], blurred = [], rows = [];

    /// <summary>How far the blur reaches, in pixels of the veil.</summary>
    public int Softness { get; set; } = 3;

    /// <summary>How much of the veil is seen, 0 to 1.</summary>
    public float Strength { get; set; } = .7f;

    /// <summary>By how much a colour may differ from the usual skin.</summary>
    public float Skin { get; set; } = 44;

    /// <summary>What is added to the veil's brightness, of 255.</summary>
    public int Light { get; set; } = 8;

    /// <summary>Lays the veil over a picture that was drawn at the canvas's origin.</summary>
    public unsafe void Apply(SKCanvas canvas, SKImage picture)
    {
        var width = Math.Min(MostWidth, picture.Width / 2);
        var height = picture.Height * width / Math.Max(1, picture.Width);
        if (width <= 2 * Softness || height <= 2 * Softness || Strength <= 0)
            return;

        var info = new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Premul);
        if (sharp.Length != info.BytesSize)
        {
            sharp = new byte[info.BytesSize];
            blurred = new byte[info.BytesSize];
            rows = new byte[info.BytesSize];
        }

        fixed (byte* pixels = sharp)
        {
            using (var small = new SKPixmap(info, (nint)pixels))
                if (!picture.ScalePixels(small, new SKSamplingOptions(SKFilterMode.Linear)))
                    return;
            Blur(sharp, rows, width, height, 4, width * 4);
            Blur(rows, blurred, height, width, width * 4, 4);
            Weave();
            using var veil = SKImage.FromPixelCopy(info, (nint)pixels);
            canvas.DrawImage(veil, SKRect.Create(picture.Width, picture.Height), new SKSamplingOptions(SKFilterMode.Linear));
        }
    }

    /// <summary>The mean of each pixel's neighbours along a line, for all lines.</summary>
    /// <param name="step">Bytes from one pixel of a line to the next.</param>
    /// <param name="line">Bytes from one line to the next.</param>
    void Blur(byte[] from, byte[] to, int length, int lines, int step, int line)
    {
        var reach = 2 * Softness + 1;
        for (var l = 0; l < lines; l++)
            for (var channel = 0; channel < 3; channel++)
            {
                var start = l * line + channel;
                var end = start + (length - 1) * step;
                var sum = from[start] * (Softness + 1);
                for (var i = 1; i <= Softness; i++)
                    sum += from[start + i * step];
                for (var at = start; at <= end; at += step)
                {
                    to[at] = (byte)(sum / reach);
                    sum += from[Math.Min(end, at + (Softness + 1) * step)] - from[Math.Max(start, at - Softness * step)];
                }
            }
    }

    /// <summary>Turns the small picture into the veil.</summary>
    void Weave()
    {
        for (var i = 0; i < sharp.Length; i += 4)
        {
            int b = blurred[i], g = blurred[i + 1], r = blurred[i + 2];
            var grey = (r + 2 * g + b) / 4;
            var off = Math.Abs(b - grey - Blueness) + Math.Abs(r - grey - Redness);
            // What differs much from its surroundings has to stay: lashes, the corner of a mouth.
            var edge = Math.Abs((sharp[i + 2] + 2 * sharp[i + 1] + sharp[i]) / 4 - grey);

            var share = Math.Clamp(2 - 2 * off / Skin, 0, 1) * Math.Clamp(2 - edge / 12f, 0, 1) * Strength;
            sharp[i] = (byte)(Math.Min(255, b + Light) * share);
            sharp[i + 1] = (byte)(Math.Min(255, g + Light) * share);
            sharp[i + 2] = (byte)(Math.Min(255, r + Light) * share);
            sharp[i + 3] = (byte)(255 * share);
        }
    }
}
