namespace Frolix.Engine;

/// <summary>
/// Writes pictures as H.264 (Constrained Baseline). What doesn't change from one picture to the next costs next to nothing,
/// and drawings hardly change. Bands of a picture are written side by side; they depend only on its height, so that the same
/// pictures give the same film everywhere.
/// </summary>
sealed unsafe class H264Writer : IDisposable
{
    const int MinQuantiser = 16, MaxQuantiser = 44, MaxSlices = 8, MaxTries = 3;

    readonly double bitsPerFrame, frameRate;
    readonly int keyInterval;
    readonly SliceWriter[] slices;

    /// <summary>What a picture costs, told apart from its quantiser; key pictures first, then the others. 0 while unknown.</summary>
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

    /// <summary>The picture to write.</summary>
    internal YuvFrame Source { get; }

    /// <summary>Which of its macroblocks are as they were in the last one.</summary>
    internal bool[] IsUnchanged { get; }

    /// <summary>This picture and the last, as a reader will see them.</summary>
    internal YuvFrame Reconstructed { get; private set; }

    internal YuvFrame LastReconstructed { get; private set; }

    /// <summary>How roughly each macroblock was last written.</summary>
    internal byte[] Quantisers { get; private set; }

    internal byte[] LastQuantisers { get; private set; }

    /// <summary>Counts to 15 from the last key picture on.</summary>
    internal uint FrameNumber { get; private set; }

    /// <summary>Tells a key picture from the one before.</summary>
    internal int KeyFrameNumber { get; private set; }

    /// <summary>
    /// Appends a picture to the output, each band with its length in front.
    /// True for a key picture, at which reading can begin.
    /// </summary>
    /// <param name="lastPixels">The pixels of the last picture, unless it is the first.</param>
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
            // Far too large, as the first picture or a change of scene may be: once more.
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
