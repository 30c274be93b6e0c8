using SkiaSharp;

namespace Frolix.Engine;

/// <summary>The format of a film's frames and sound.</summary>
/// <param name="Width">Pixels. Width and height must be even and between 16 and 4096.</param>
public sealed record FilmFormat(int Width, int Height)
{
    internal const int MinSidePixels = 16, MaxSidePixels = 4096;

    /// <summary>Frames per second.</summary>
    public double FrameRate { get; init; } = 30;

    /// <summary>The bits per second that the frames may take on average. Drawings need far less.</summary>
    public int BitRate { get; init; } = 5_909_760;

    /// <summary>Seconds between key frames. A video player can start only at a key frame.</summary>
    public double KeyInterval { get; init; } = 3;

    /// <summary>The order of a pixel's four bytes: Rgba8888 or Bgra8888.</summary>
    public SKColorType PixelFormat { get; init; } = SKColorType.Rgba8888;

    /// <summary>Samples per second, one of the usual rates from 8000 to 96000. 0 for a silent film.</summary>
    public int SoundRate { get; init; }

    public int Channels { get; init; } = 1;

    /// <summary>
    /// Whether frames are dropped if the encoder is too slow. Otherwise <see cref="FilmWriter.AddFrame"/> waits.
    /// </summary>
    public bool IsLive { get; init; }

    internal bool HasSound => SoundRate > 0;

    internal int FrameBytes => Width * Height * 4;

    internal void Check()
    {
        if ((Width | Height) % 2 != 0 || Math.Min(Width, Height) < MinSidePixels || Math.Max(Width, Height) > MaxSidePixels)
            throw new ArgumentException($"A film can't be {Width} × {Height}.");
        if (HasSound && (!AacWriter.SampleRates.Contains(SoundRate) || Channels is < 1 or > 2))
            throw new ArgumentException($"A film can't have {Channels} × {SoundRate} samples a second.");
    }
}
