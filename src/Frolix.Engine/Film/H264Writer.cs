namespace Frolix.Engine;

/// <summary>
/// Writes pictures as H.264 (Constrained Baseline). What doesn't change from one picture to the next costs next to nothing,
/// and drawings hardly change. Bands of a picture are written side by side; they depend only on its height, so that the same
/// pictures give the same film everywhere.
/// </summary>
sealed unsafe class H264Writer : IDisposable
{
    const int LeastQuantiser = 16, RoughestQuantiser = 44, MostBands = 8, Tries = 3;

    readonly double frameBits, rate;
    readonly int keyInterval;
    readonly SliceWriter[] bands;

    /// <summary>What a picture costs, told apart from its quantiser; key pictures first, then the others. 0 while unknown.</summary>
    readonly double[] effort = [0, 0];

    double debt;
    int frame, lastQuantiser;

    public H264Writer(FilmFormat format)
    {
        Format = format;
        rate = format.Rate;
        frameBits = format.BitRate / rate;
        keyInterval = Math.Max(1, (int)Math.Round(format.KeyInterval * rate));

        var columns = (format.Width + 15) / 16;
        var rows = (format.Height + 15) / 16;
        Blocks = new Surroundings(columns, rows);
        Source = NewPlanes();
        Result = NewPlanes();
        LastResult = NewPlanes();
        IsSame = new bool[columns * rows];
        Quantisers = new byte[columns * rows];
        LastQuantisers = new byte[columns * rows];

        var count = Math.Clamp(rows / 8, 1, MostBands);
        bands = [.. Enumerable.Range(0, count).Select(i => new SliceWriter(this, rows * i / count, rows * (i + 1) / count))];

        Planes NewPlanes() => new(format.Width, format.Height);
    }

    public FilmFormat Format { get; }

    internal Surroundings Blocks { get; }

    /// <summary>The picture to write.</summary>
    internal Planes Source { get; }

    /// <summary>Which of its macroblocks are as they were in the last one.</summary>
    internal bool[] IsSame { get; }

    /// <summary>This picture and the last, as a reader will see them.</summary>
    internal Planes Result { get; private set; }

    internal Planes LastResult { get; private set; }

    /// <summary>How roughly each macroblock was last written.</summary>
    internal byte[] Quantisers { get; private set; }

    internal byte[] LastQuantisers { get; private set; }

    /// <summary>Counts to 15 from the last key picture on.</summary>
    internal uint Number { get; private set; }

    /// <summary>Tells a key picture from the one before.</summary>
    internal int KeyNumber { get; private set; }

    /// <summary>
    /// Appends a picture to the output, each band with its length in front.
    /// True for a key picture, at which reading can begin.
    /// </summary>
    /// <param name="before">The pixels of the last picture, unless it is the first.</param>
    public bool Write(ReadOnlySpan<byte> pixels, ReadOnlySpan<byte> before, List<byte> output)
    {
        var isKey = frame % keyInterval == 0;
        if (isKey)
        {
            Number = 0;
            KeyNumber = KeyNumber + 1 & 1;
        }
        var kind = isKey ? 0 : 1;
        var target = Math.Max(frameBits * (isKey ? 6 : 1) - debt / (rate / 2), frameBits * .2);
        var quantiser = effort[kind] > 0 ? QuantiserFor(kind, target)
            : effort[0] > 0 ? lastQuantiser
            : 26;
        if (!isKey && frame > 1)
            quantiser = Math.Clamp(quantiser, lastQuantiser - 4, lastQuantiser + 4);

        fixed (byte* now = pixels, last = before)
        {
            var from = (nint)now;
            var lastFrom = (nint)last;
            Parallel.ForEach(bands, band => band.Take((byte*)from, (byte*)lastFrom));
        }

        var bits = 0;
        for (var i = 0; i < Tries; i++)
        {
            Parallel.ForEach(bands, band => band.Write(isKey, quantiser));
            bits = bands.Sum(static band => band.Bits.Bits);
            effort[kind] = bits * Math.Pow(2, quantiser / 6.0);
            // Far too large, as the first picture or a change of scene may be: once more.
            var better = QuantiserFor(kind, target);
            if (bits < target * 2.5 || better <= quantiser || i == Tries - 1)
                break;
            quantiser = better;
        }
        debt = Math.Clamp(debt + bits - frameBits, -frameBits * rate / 2, frameBits * rate * 2);

        foreach (var band in bands)
            band.Bits.Finish(output);
        (Result, LastResult) = (LastResult, Result);
        (Quantisers, LastQuantisers) = (LastQuantisers, Quantisers);
        lastQuantiser = quantiser;
        frame++;
        Number = Number + 1 & 15;
        return isKey;
    }

    int QuantiserFor(int kind, double bits) =>
        Math.Clamp((int)Math.Round(6 * Math.Log2(effort[kind] / bits)), LeastQuantiser, RoughestQuantiser);

    public void Dispose()
    {
        foreach (var planes in (Planes[])[Source, Result, LastResult])
            planes.Dispose();
    }
}
