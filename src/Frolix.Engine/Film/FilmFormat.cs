using SkiaSharp;

namespace Frolix.Engine;

/// <summary>What a film's pictures and sound are like.</summary>
/// <param name="Width">In pixels; even, like the height, and from 16 to 4096.</param>
public sealed record FilmFormat(int Width, int Height)
{
    internal const int MinSidePixels = 16, MaxSidePixels = 4096;

    /// <summary>Pictures a second.</summary>
    public double FrameRate { get; init; } = 30;

    /// <summary>What a second takes in the file, at most, in bits. Drawings need far less.</summary>
    public int BitRate { get; init; } = 5_909_760;

    /// <summary>Seconds between pictures at which a player can begin.</summary>
    public double KeyInterval { get; init; } = 3;

    /// <summary>How a pixel's four bytes are ordered: Rgba8888 or Bgra8888.</summary>
    public SKColorType PixelFormat { get; init; } = SKColorType.Rgba8888;

    /// <summary>Samples a second, one of the usual rates from 8000 to 96000; 0 for a silent film.</summary>
    public int SoundRate { get; init; }

    public int Channels { get; init; } = 1;

    /// <summary>Pictures come by the clock: one for which there is no time is left out, instead of holding up its giver.</summary>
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
