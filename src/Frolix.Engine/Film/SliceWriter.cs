/*
 * Encodes a range of macroblock rows in two passes: ConvertToYuv fills writer.Source and marks
 * unchanged macroblocks, then Write relies on both. Except in key frames, Write offers each
 * macroblock to TryWriteInter first and falls back to WriteIntra. Either one puts a prediction
 * into writer.Reconstructed and, unless it is a plain copy, lets Quantise correct it to what a
 * reader will see. Macroblocks above firstRow count as missing, though motion may point to other
 * rows of the last frame. Vectors and counts are stored on the way for later neighbours, so the
 * order of the loops matters.
 */
using System.Runtime.Intrinsics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>Writes a slice: some rows of a frame's macroblocks, encoded independently of other slices.</summary>
sealed unsafe partial class SliceWriter(H264Writer writer, int firstRow, int endRow)
{
    /// <summary>Up to this difference from the last frame, intra prediction is not tried.</summary>
    const int IntraThreshold = 1024;

    readonly MacroblockGrid macroblocks = writer.Macroblocks;
    /// <summary>
    /// Write sets the quantisers for the methods it calls. Skipped counts the macroblocks left out
    /// since the last written one.
    /// </summary>
    int quantiser, chromaQuantiser, skipped;
    bool isKey;

    public BitWriter Bits { get; } = new();

    /// <summary>Converts the pixels to YUV, except for unchanged macroblocks.</summary>
    /// <param name="lastPixels">The pixels of the last frame. Null for the first frame.</param>
    public void ConvertToYuv(byte* pixels, byte* lastPixels)
    {
        for (var row = firstRow; row < endRow; row++)
            for (var column = 0; column < macroblocks.Columns; column++)
            {
                // An unchanged macroblock isn't converted, so writer.Source must still hold its
                // values in case Write can't copy it.
                var isUnchanged = lastPixels != null && IsUnchanged(pixels, lastPixels, column * 16, row * 16);
                writer.IsUnchanged[row * macroblocks.Columns + column] = isUnchanged;
                if (!isUnchanged)
                    ConvertMacroblock(pixels, column * 16, row * 16);
            }
    }

    bool IsUnchanged(byte* pixels, byte* lastPixels, int x, int y)
    {
        var width = writer.Format.Width;
        var rowBytes = Math.Min(16, width - x) * 4;
        var rows = Math.Min(16, writer.Format.Height - y);
        for (long i = 0, offset = ((long)y * width + x) * 4; i < rows; i++, offset += width * 4)
            if (!new ReadOnlySpan<byte>(pixels + offset, rowBytes)
                .SequenceEqual(new ReadOnlySpan<byte>(lastPixels + offset, rowBytes)))
                return false;
        return true;
    }

    /// <summary>Converts a macroblock to YUV. Beyond the frame's edge, the last pixels are repeated.</summary>
    void ConvertMacroblock(byte* pixels, int left, int top)
    {
        var frame = writer.Source;
        // Coordinates are limited so that a square of 2 × 2 pixels stays inside the frame, which
        // must be at least 2 wide and high. Beyond the edge, the last pair of columns or rows
        // repeats.
        var right = writer.Format.Width - 2;
        var bottom = writer.Format.Height - 2;
        var stride = writer.Format.Width * 4;
        var (red, blue) = writer.Format.PixelFormat == SKColorType.Bgra8888 ? (2, 0) : (0, 2);
        for (var y = top; y < top + 16; y += 2)
        {
            var row = pixels + (long)Math.Min(y, bottom) * stride;
            var luma = frame.Y + frame.LumaOffsetAt(left, y);
            var u = frame.U + frame.ChromaOffsetAt(left, y);
            var v = frame.V + frame.ChromaOffsetAt(left, y);
            for (var x = 0; x < 16; x += 2)
            {
                var a = row + Math.Min(left + x, right) * 4;
                byte* b = a + 4, c = a + stride, d = c + 4;
                luma[x] = LumaOf(a, red, blue);
                luma[x + 1] = LumaOf(b, red, blue);
                luma[x + frame.Stride] = LumaOf(c, red, blue);
                luma[x + 1 + frame.Stride] = LumaOf(d, red, blue);

                var r = a[red] + b[red] + c[red] + d[red];
                var g = a[1] + b[1] + c[1] + d[1];
                var l = a[blue] + b[blue] + c[blue] + d[blue];
                // The sums cover four pixels, so the shift is 18 instead of 16. The weights add up
                // to 0, which gives exactly 128 for grey.
                u[x / 2] = (byte)(-6596 * r - 22189 * g + 28785 * l + (128 << 18) + (1 << 17) >> 18);
                v[x / 2] = (byte)(28784 * r - 26145 * g - 2639 * l + (128 << 18) + (1 << 17) >> 18);
            }
        }

        // Black gives 16 and white 235: the weights sum to 56284, and 56284 * 255 / 65536 is about
        // 219.
        static byte LumaOf(byte* pixel, int red, int blue) =>
            (byte)(11966 * pixel[red] + 40254 * pixel[1] + 4064 * pixel[blue] + (16 << 16) + (1 << 15) >> 16);
    }

    /// <summary>
    /// Clears Bits, so the result of the last call must be taken before. The header fields have a
    /// fixed order, as a reader knows them only by position.
    /// </summary>
    public void Write(bool isKey, int quantiser)
    {
        this.isKey = isKey;
        this.quantiser = quantiser;
        chromaQuantiser = H264Tables.ChromaQuantiser[quantiser];
        skipped = 0;

        Bits.Clear();
        Bits.Reserve(64);
        Bits.Write(isKey ? 0x65u : 0x61, 8);
        Bits.WriteUnsigned(firstRow * macroblocks.Columns);
        Bits.WriteUnsigned(isKey ? 7 : 5);
        Bits.WriteUnsigned(0);
        Bits.Write(writer.FrameNumber, 4);
        if (isKey)
            Bits.WriteUnsigned(writer.KeyFrameNumber);
        Bits.Write(0, isKey ? 2 : 3);
        Bits.WriteSigned(quantiser - 26);
        Bits.WriteUnsigned(1); // no deblocking filter

        for (var row = firstRow; row < endRow; row++)
        {
            for (var column = 0; column < macroblocks.Columns; column++)
            {
                Bits.Reserve(8192);
                // TryWriteInter returns false before it writes any bits, so WriteIntra can start
                // the macroblock afresh.
                if (isKey || !TryWriteInter(column, row))
                    WriteIntra(column, row);
            }
        }
        // Skipped macroblocks at the end have no written one after them to carry their count.
        if (skipped > 0)
            Bits.WriteUnsigned(skipped);
    }

    /// <summary>Writes a macroblock as a moved part of the last frame. False if intra prediction is better.</summary>
    bool TryWriteInter(int column, int row)
    {
        var x = column * 16;
        var y = row * 16;
        var (left, top, corner) = macroblocks.NeighboursOf(column, row, firstRow);
        var predicted = MotionVector.Predict(left, top, corner);
        var index = row * macroblocks.Columns + column;
        // Unchanged pixels are copied unless their quantiser was more than 3 higher: at 24, a
        // macroblock from 27 is kept and one from 28 is encoded again.
        var canCopy = writer.IsUnchanged[index] && writer.LastQuantisers[index] <= quantiser + 3;
        // A copy keeps the old quantiser, as its quality stays the same. With the new one, a
        // coarse macroblock would pass for a finer one in later frames.
        writer.Quantisers[index] = canCopy ? writer.LastQuantisers[index] : (byte)quantiser;

        int motionX = 0, motionY = 0;
        if (!canCopy)
        {
            // The entry is set only further down, so it still holds an earlier vector, which is a
            // likely start for the search.
            var lastMotion = macroblocks[column, row];
            (motionX, motionY, var difference) = FindMotion(
                x, y, predicted,
                [new(left.X, left.Y), new(top.X, top.Y), new(lastMotion.X, lastMotion.Y)]);
            // FindIntraMode uses writer.Reconstructed as scratch space, so it has to run before
            // the prediction is copied there.
            if (difference > IntraThreshold && FindIntraMode(column, row, difference) >= 0)
                return false;
        }

        Prediction.CopyMacroblock(writer.LastReconstructed, writer.Reconstructed, x, y, motionX, motionY);
        var pattern = canCopy ? 0 : Quantise(x, y, isIntra: false);
        macroblocks[column, row] = new MotionVector((short)motionX, (short)motionY);
        if (pattern == 0)
        {
            macroblocks.ClearCounts(column, row);
            // A macroblock without coefficients can be skipped only if the reader will derive the
            // same vector. Otherwise it is written with an empty pattern.
            if ((motionX, motionY) == MotionVector.PredictSkipped(left, top, corner))
            {
                skipped++;
                return true;
            }
        }

        WriteSkipCount();
        Bits.WriteUnsigned(0);
        // Vectors are stored in quarter pixels: 3 with a prediction of 1 gives 8.
        Bits.WriteSigned(4 * (motionX - predicted.X));
        Bits.WriteSigned(4 * (motionY - predicted.Y));
        Bits.WriteUnsigned(H264Tables.CodedBlockPatternNumbers[pattern]);
        if (pattern == 0)
            return true;
        Bits.WriteSigned(0);
        WriteLuma(column, row, pattern, 0);
        WriteChroma(column, row, pattern >> 4);
        return true;
    }

    /// <summary>Writes a macroblock without using the last frame.</summary>
    void WriteIntra(int column, int row)
    {
        if (!isKey)
            WriteSkipCount();
        writer.Quantisers[row * macroblocks.Columns + column] = (byte)quantiser;
        macroblocks[column, row] = MotionVector.Intra;

        var x = column * 16;
        var y = row * 16;
        var frame = writer.Reconstructed;
        bool hasLeft = column > 0, hasTop = row > firstRow;
        // The average is tried even without neighbours, and its difference is below int.MaxValue,
        // so the mode is never -1 here.
        var mode = FindIntraMode(column, row, int.MaxValue);
        // The search leaves the last mode it tried in the frame, which may not be the best, so
        // luma is filled again.
        Prediction.FillLuma(frame.Y + frame.LumaOffsetAt(x, y), frame.Stride, mode, hasLeft, hasTop);
        Prediction.FillChroma(frame.U + frame.ChromaOffsetAt(x, y), frame.Stride / 2, mode, hasLeft, hasTop);
        Prediction.FillChroma(frame.V + frame.ChromaOffsetAt(x, y), frame.Stride / 2, mode, hasLeft, hasTop);

        var pattern = Quantise(x, y, isIntra: true);
        // WriteLuma isn't called without detail, so the luma counts must already be zero.
        macroblocks.ClearCounts(column, row);
        var hasDetail = (pattern & 15) != 0;
        // Mode 2 with chroma 1 and detail gives 2 + 4 + 12 = 18. Other types come first, one in
        // key frames and six elsewhere, so 19 or 24 is written.
        var type = mode + 4 * (pattern >> 4) + (hasDetail ? 12 : 0);
        Bits.WriteUnsigned(type + (isKey ? 1 : 6));
        Bits.WriteUnsigned(Prediction.ConvertChromaMode(mode));
        Bits.WriteSigned(0);
        WriteCoefficients(dcLevels, macroblocks.TokenTableFor(0, column * 4, row * 4, hasLeft, hasTop));
        if (hasDetail)
            WriteLuma(column, row, 15, 1);
        WriteChroma(column, row, pattern >> 4);
    }

    void WriteSkipCount()
    {
        Bits.WriteUnsigned(skipped);
        skipped = 0;
    }

    /// <summary>Searches the last frame for the most similar macroblock, starting from likely motion vectors.</summary>
    (int X, int Y, int Difference) FindMotion(int x, int y, (int X, int Y) predicted, ReadOnlySpan<SKPointI> candidates)
    {
        const int MaxDistance = 120;
        var lastFrame = writer.LastReconstructed;
        var source = writer.Source.Y + lastFrame.LumaOffsetAt(x, y);
        // The price of one bit in units of difference: 3 at quantiser 20, and 9 at 40.
        var bitCost = 1 + quantiser * quantiser / 200;

        int bestX = 0, bestY = 0;
        // Standing still gets a bonus of two bits, and is accepted at once if at most 256 remains,
        // which is one per pixel.
        var bestDifference = SumOfDifferences(source, lastFrame.Y + lastFrame.LumaOffsetAt(x, y), lastFrame.Stride) - 2 * bitCost;
        if (bestDifference <= 256)
            return (bestX, bestY, bestDifference);

        Try(predicted.X, predicted.Y);
        foreach (var candidate in candidates)
            Try(candidate.X, candidate.Y);
        // Steps of 4, 2 and 1 with up to 8 rounds each move at most 32 + 16 + 8 = 56 pixels from
        // the best start.
        for (var step = 4; step > 0; step /= 2)
        {
            for (var i = 0; i < 8; i++)
            {
                var (middleX, middleY) = (bestX, bestY);
                Try(middleX + step, middleY);
                Try(middleX - step, middleY);
                Try(middleX, middleY + step);
                Try(middleX, middleY - step);
                if ((bestX, bestY) == (middleX, middleY))
                    break;
            }
        }
        return (bestX, bestY, bestDifference);

        void Try(int motionX, int motionY)
        {
            if ((motionX, motionY) == (bestX, bestY))
                return;
            if (x + motionX < 0 || y + motionY < 0 || x + motionX > lastFrame.Stride - 16 || y + motionY > lastFrame.Height - 16)
                return;
            if (Math.Abs(motionX) > MaxDistance || Math.Abs(motionY) > MaxDistance)
                return;

            // The price of writing the vector is added, so a vector far from the prediction must
            // save more than its bits cost.
            var difference = SumOfDifferences(source, lastFrame.Y + lastFrame.LumaOffsetAt(x + motionX, y + motionY), lastFrame.Stride)
                + bitCost * (BitWriter.LengthOfSigned(4 * (motionX - predicted.X))
                    + BitWriter.LengthOfSigned(4 * (motionY - predicted.Y)));
            if (difference < bestDifference)
            {
                bestX = motionX;
                bestY = motionY;
                bestDifference = difference;
            }
        }
    }

    /// <summary>Finds the best intra prediction mode. -1 if none is better than the given difference.</summary>
    int FindIntraMode(int column, int row, int difference)
    {
        var frame = writer.Reconstructed;
        var offset = frame.LumaOffsetAt(column * 16, row * 16);
        bool hasLeft = column > 0, hasTop = row > firstRow;
        var bestMode = -1;
        // The average comes first and only a smaller difference replaces it, so it wins ties.
        for (var mode = Prediction.Average; mode >= Prediction.FromTop; mode--)
        {
            if (mode == Prediction.FromTop && !hasTop || mode == Prediction.FromLeft && !hasLeft)
                continue;
            Prediction.FillLuma(frame.Y + offset, frame.Stride, mode, hasLeft, hasTop);
            // The surcharge is the same for each mode, so it only matters against the difference
            // found by motion search, which it favours.
            var modeDifference = SumOfDifferences(writer.Source.Y + offset, frame.Y + offset, frame.Stride) + 4 * quantiser;
            if (modeDifference < difference)
            {
                bestMode = mode;
                difference = modeDifference;
            }
        }
        return bestMode;
    }

    /// <summary>The sum of absolute differences between the luma of two macroblocks.</summary>
    static int SumOfDifferences(byte* a, byte* b, int stride)
    {
        // Each of the 8 lanes receives two differences per row, at most 16 * 2 * 255 = 8160 in
        // total, so 16 bits suffice.
        var sum = Vector128<ushort>.Zero;
        for (var i = 0; i < 16; i++, a += stride, b += stride)
        {
            var p = Vector128.Load(a);
            var q = Vector128.Load(b);
            var difference = Vector128.Max(p, q) - Vector128.Min(p, q);
            sum += Vector128.WidenLower(difference) + Vector128.WidenUpper(difference);
        }
        return (int)Vector128.Sum(Vector128.WidenLower(sum) + Vector128.WidenUpper(sum));
    }
}
