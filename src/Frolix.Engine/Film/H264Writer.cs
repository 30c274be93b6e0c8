namespace Frolix.Engine;

/// <summary>
/// Encodes frames as H.264 (Constrained Baseline).
/// Unchanged parts of a frame take almost no space, which suits drawings. Several threads encode the slices of a frame.
/// The number of slices depends only on the frame's height, so the same frames give the same film on every computer.
/// </summary>
sealed unsafe class H264Writer : IDisposable
{
    const int MinQuantiser = 16, MaxQuantiser = 44, MaxSlices = 8, MaxTries = 3;

    readonly double bitsPerFrame, frameRate;
    readonly int keyInterval;
    readonly SliceWriter[] slices;

    /// <summary>
    /// How many bits a frame would take with quantiser 0.
    /// The first number is for key frames, the second for others. 0 while unknown.
    /// </summary>
    readonly double[] complexity = [0, 0];

    double excessBits;
    int frameIndex, lastQuantiser;

    public H264Writer(FilmFormat format)
    {
        Format = format;
        frameRate = format.FrameRate;
        bitsPerFrame = format.BitRate / frameRate;
        keyInterval = Math.Max(1, (int)Math.Round(format.KeyInterval * frameRate));

        var columns = (format.Width + 15) / 16;
        var rows = (format.Height + 15) / 16;
        Macroblocks = new MacroblockGrid(columns, rows);
        Source = CreateFrame();
        Reconstructed = CreateFrame();
        LastReconstructed = CreateFrame();
        IsUnchanged = new bool[columns * rows];
        Quantisers = new byte[columns * rows];
        LastQuantisers = new byte[columns * rows];

        var count = Math.Clamp(rows / 8, 1, MaxSlices);
        slices = [.. Enumerable.Range(0, count).Select(i => new SliceWriter(this, rows * i / count, rows * (i + 1) / count))];

        YuvFrame CreateFrame() => new(format.Width, format.Height);
    }

    public FilmFormat Format { get; }

    internal MacroblockGrid Macroblocks { get; }

    /// <summary>The frame to encode.</summary>
    internal YuvFrame Source { get; }

    /// <summary>Which macroblocks are the same as in the last frame.</summary>
    internal bool[] IsUnchanged { get; }

    /// <summary>The frame as a reader will decode it.</summary>
    internal YuvFrame Reconstructed { get; private set; }

    internal YuvFrame LastReconstructed { get; private set; }

    /// <summary>The quantiser with which each macroblock was last encoded.</summary>
    internal byte[] Quantisers { get; private set; }

    internal byte[] LastQuantisers { get; private set; }

    /// <summary>Counts the frames since the last key frame, modulo 16.</summary>
    internal uint FrameNumber { get; private set; }

    /// <summary>Alternates between 0 and 1, so that successive key frames differ.</summary>
    internal int KeyFrameNumber { get; private set; }

    /// <summary>
    /// Encodes a frame and appends its slices to the output, with the length before each slice. True for a key frame.
    /// </summary>
    /// <param name="lastPixels">The pixels of the last frame. Empty for the first frame.</param>
    public bool Write(ReadOnlySpan<byte> pixels, ReadOnlySpan<byte> lastPixels, List<byte> output)
    {
        var isKey = frameIndex % keyInterval == 0;
        if (isKey)
        {
            FrameNumber = 0;
            KeyFrameNumber = KeyFrameNumber + 1 & 1;
        }
        var kind = isKey ? 0 : 1;
        var targetBits = Math.Max(bitsPerFrame * (isKey ? 6 : 1) - excessBits / (frameRate / 2), bitsPerFrame * .2);
        var quantiser = complexity[kind] > 0 ? QuantiserFor(kind, targetBits)
            : complexity[0] > 0 ? lastQuantiser
            : 26;
        if (!isKey && frameIndex > 1)
            quantiser = Math.Clamp(quantiser, lastQuantiser - 4, lastQuantiser + 4);

        fixed (byte* current = pixels, last = lastPixels)
        {
            var currentAddress = (nint)current;
            var lastAddress = (nint)last;
            Parallel.ForEach(slices, slice => slice.ConvertToYuv((byte*)currentAddress, (byte*)lastAddress));
        }

        var bits = 0;
        for (var i = 0; i < MaxTries; i++)
        {
            Parallel.ForEach(slices, slice => slice.Write(isKey, quantiser));
            bits = slices.Sum(static slice => slice.Bits.BitCount);
            complexity[kind] = bits * Math.Pow(2, quantiser / 6.0);
            // If the frame is far too large, such as the first one or one after a change of scene, try again.
            var betterQuantiser = QuantiserFor(kind, targetBits);
            if (bits < targetBits * 2.5 || betterQuantiser <= quantiser || i == MaxTries - 1)
                break;
            quantiser = betterQuantiser;
        }
        excessBits = Math.Clamp(excessBits + bits - bitsPerFrame, -bitsPerFrame * frameRate / 2, bitsPerFrame * frameRate * 2);

        foreach (var slice in slices)
            slice.Bits.FinishUnit(output);
        (Reconstructed, LastReconstructed) = (LastReconstructed, Reconstructed);
        (Quantisers, LastQuantisers) = (LastQuantisers, Quantisers);
        lastQuantiser = quantiser;
        frameIndex++;
        FrameNumber = FrameNumber + 1 & 15;
        return isKey;
    }

    int QuantiserFor(int kind, double bits) =>
        Math.Clamp((int)Math.Round(6 * Math.Log2(complexity[kind] / bits)), MinQuantiser, MaxQuantiser);

    public void Dispose()
    {
        foreach (var yuvFrame in (YuvFrame[])[Source, Reconstructed, LastReconstructed])
            yuvFrame.Dispose();
    }
}
