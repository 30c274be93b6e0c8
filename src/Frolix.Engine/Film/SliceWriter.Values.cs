/*
 * Takes a macroblock from its prediction to coded bits in two stages. Quantise expects the
 * prediction in writer.Reconstructed, compares it with writer.Source, leaves the levels in three
 * arrays and adds the decoded difference to the prediction. WriteLuma and WriteChroma then read
 * those arrays, so they have to run before the next Quantise overwrites them. Both pass their
 * blocks to WriteCoefficients, which leaves the larger values to WriteLevels. They also store the
 * number of values in each block, on which the code tables of later blocks depend.
 */
namespace Frolix.Engine;

/// <summary>Transforms, quantises and writes the difference between a macroblock and its prediction.</summary>
unsafe partial class SliceWriter
{
    /// <summary>
    /// The quantised coefficients of 24 blocks (16 for Y, 4 for U, 4 for V), 16 for each block in the order of writing.
    /// </summary>
    readonly int[] levels = new int[24 * 16];

    /// <summary>
    /// The quantised DC coefficients: for luma (only of intra macroblocks), and for U and V.
    /// They are written separately.
    /// </summary>
    readonly int[] dcLevels = new int[16], chromaDcLevels = new int[8];

    /// <summary>
    /// Quantises a macroblock's difference from its prediction,
    /// and replaces the prediction by what a reader will decode.
    /// </summary>
    /// <returns>
    /// The coded block pattern. Bits 0 to 3 tell which quarters have luma coefficients.
    /// The bits above are 1 if chroma has only DC coefficients, and 2 if it has others.
    /// </returns>
    int Quantise(int x, int y, bool isIntra)
    {
        // Transform.Forward stores only levels that are not zero, so without this, values of the
        // last macroblock would be written again.
        Array.Clear(levels);
        return QuantiseLuma(x, y, isIntra) | QuantiseChroma(x, y, isIntra) << 4;
    }

    int QuantiseLuma(int x, int y, bool isIntra)
    {
        var from = writer.Source;
        var to = writer.Reconstructed;
        var coefficients = stackalloc int[16 * 16];
        var pattern = 0;
        fixed (int* level = levels)
            for (var i = 0; i < 16; i++)
            {
                var offset = OffsetOf(i);
                // With a separate DC, Forward skips index 0: the pattern doesn't reflect it, and
                // coefficients[i * 16] keeps the unquantised value that QuantiseLumaDc needs.
                var count = Transform.Forward(
                    from.Y + offset, to.Y + offset, to.Stride,
                    coefficients + i * 16, level + i * 16,
                    quantiser, isIntra, hasSeparateDc: isIntra);
                if (count > 0)
                    pattern |= 1 << (i >> 2);
            }

        if (isIntra)
        {
            // The macroblock type written by WriteIntra has one flag for luma detail, not four, so
            // a single quarter with values, such as pattern 4, makes it 15.
            pattern = pattern == 0 ? 0 : 15;
            QuantiseLumaDc(coefficients);
        }

        for (var i = 0; i < 16; i++)
        {
            var hasValues = (pattern >> (i >> 2) & 1) != 0;
            // Blocks left out here have only zero coefficients, so the prediction already is the
            // result. An intra block may have just a DC value, which the pattern doesn't show.
            if (hasValues || isIntra && coefficients[i * 16] != 0)
                Transform.AddInverse(coefficients + i * 16, to.Y + OffsetOf(i), to.Stride);
        }
        return pattern;

        int OffsetOf(int i) => to.LumaOffsetAt(x + H264Tables.BlockX[i] * 4, y + H264Tables.BlockY[i] * 4);
    }

    void QuantiseLumaDc(int* coefficients)
    {
        var dc = stackalloc int[16];
        // Blocks are numbered in coding order, but the transform needs them by their place in the
        // macroblock.
        for (var i = 0; i < 16; i++)
            dc[H264Tables.BlockY[i] * 4 + H264Tables.BlockX[i]] = coefficients[i * 16];
        Transform.Hadamard4x4(dc);
        // Halves the value, rounding away from zero for both signs: 5 gives 6 >> 1 = 3, and -5 >>
        // 1 is -3.
        for (var i = 0; i < 16; i++)
            dc[i] = Transform.QuantiseDc(dc[i] + (dc[i] >= 0 ? 1 : 0) >> 1, quantiser, isIntra: true);
        // Has to happen before the second transform, which overwrites dc.
        for (var i = 0; i < 16; i++)
            dcLevels[i] = dc[H264Tables.ZigZag[i]];
        Transform.Hadamard4x4(dc);
        for (var i = 0; i < 16; i++)
            coefficients[i * 16] = Transform.DequantiseLumaDc(dc[H264Tables.BlockY[i] * 4 + H264Tables.BlockX[i]], quantiser);
    }

    int QuantiseChroma(int x, int y, bool isIntra)
    {
        var from = writer.Source;
        var to = writer.Reconstructed;
        var stride = to.Stride / 2;
        var coefficients = stackalloc int[8 * 16];
        var dc = stackalloc int[4];
        var content = 0;
        for (var colour = 0; colour < 2; colour++)
        {
            var source = colour == 0 ? from.U : from.V;
            var target = colour == 0 ? to.U : to.V;
            fixed (int* level = levels)
                for (var i = 0; i < 4; i++)
                {
                    var offset = to.ChromaOffsetAt(x, y) + OffsetOf(i);
                    var block = colour * 4 + i;
                    var count = Transform.Forward(
                        source + offset, target + offset, stride,
                        coefficients + block * 16, level + (16 + block) * 16,
                        chromaQuantiser, isIntra, hasSeparateDc: true);
                    if (count > 0)
                        content = 2;
                    dc[i] = coefficients[block * 16];
                }

            Transform.Hadamard2x2(dc);
            for (var i = 0; i < 4; i++)
            {
                dc[i] = Transform.QuantiseDc(dc[i], chromaQuantiser, isIntra);
                chromaDcLevels[colour * 4 + i] = dc[i];
                // Math.Max keeps a 2 that was found before, even in the other plane, since one
                // result covers U and V.
                if (dc[i] != 0)
                    content = Math.Max(content, 1);
            }

            Transform.Hadamard2x2(dc);
            for (var i = 0; i < 4; i++)
                coefficients[(colour * 4 + i) * 16] = Transform.DequantiseChromaDc(dc[i], chromaQuantiser);
        }

        if (content == 0)
            return 0;
        for (var i = 0; i < 8; i++)
        {
            var target = i < 4 ? to.U : to.V;
            Transform.AddInverse(coefficients + i * 16, target + to.ChromaOffsetAt(x, y) + OffsetOf(i & 3), stride);
        }
        return content;

        int OffsetOf(int i) => (i >> 1) * 4 * stride + (i & 1) * 4;
    }

    /// <summary>
    /// Column and row count macroblocks, x and y count blocks. An intra macroblock starts at
    /// coefficient 1, because its DC values are written from dcLevels, which leaves 15 values per
    /// block.
    /// </summary>
    void WriteLuma(int column, int row, int pattern, int firstCoefficient)
    {
        for (var i = 0; i < 16; i++)
        {
            var x = column * 4 + H264Tables.BlockX[i];
            var y = row * 4 + H264Tables.BlockY[i];
            byte count = 0;
            if ((pattern >> (i >> 2) & 1) != 0)
            {
                count = WriteCoefficients(
                    levels.AsSpan(i * 16 + firstCoefficient, 16 - firstCoefficient),
                    macroblocks.TokenTableFor(0, x, y, x > 0, y > firstRow * 4));
            }
            // Zero is stored as well, otherwise a later block would choose its table by an old
            // count.
            macroblocks.CoefficientCount(0, x, y) = count;
        }
    }

    void WriteChroma(int column, int row, int content)
    {
        if (content > 0)
        {
            // The DC values of both planes come before all other chroma values, and no count is
            // stored for them.
            WriteCoefficients(chromaDcLevels.AsSpan(0, 4), H264Tables.ChromaDcTable);
            WriteCoefficients(chromaDcLevels.AsSpan(4, 4), H264Tables.ChromaDcTable);
        }
        for (var block = 0; block < 8; block++)
        {
            var plane = 1 + block / 4;
            var x = column * 2 + (block & 1);
            var y = row * 2 + (block >> 1 & 1);
            byte count = 0;
            if (content == 2)
            {
                count = WriteCoefficients(
                    levels.AsSpan((16 + block) * 16 + 1, 15),
                    macroblocks.TokenTableFor(plane, x, y, x > 0, y > firstRow * 2));
            }
            macroblocks.CoefficientCount(plane, x, y) = count;
        }
    }

    /// <summary>Writes a block's coefficients, the last one first, and returns how many are not zero.</summary>
    byte WriteCoefficients(ReadOnlySpan<int> coefficients, int table)
    {
        // Scanning starts at the end, and zerosBefore[k] counts the zeros directly before
        // values[k] in the block. Zeros after the last value aren't counted. For 5, 0, -1, 0 the
        // values are -1 and 5, and zerosBefore[0] and zeros are 1.
        Span<int> values = stackalloc int[16], zerosBefore = stackalloc int[16];
        int count = 0, zeros = 0, trailingOnes = 0;
        for (var i = coefficients.Length - 1; i >= 0; i--)
        {
            if (coefficients[i] != 0)
            {
                values[count++] = coefficients[i];
            }
            else if (count > 0)
            {
                zerosBefore[count - 1]++;
                zeros++;
            }
        }

        while (trailingOnes < Math.Min(3, count) && Math.Abs(values[trailingOnes]) == 1)
            trailingOnes++;
        H264Tables.CoefficientTokens[table].Write(Bits, count * 4 + trailingOnes);
        if (count == 0)
            return 0;

        // These values need only a sign, as the token already tells how many there are.
        for (var i = 0; i < trailingOnes; i++)
            Bits.Write(values[i] < 0 ? 1u : 0, 1);
        WriteLevels(values[..count], trailingOnes);
        if (count < coefficients.Length)
            H264Tables.TotalZerosFor(table)[count].Write(Bits, zeros);
        // The block's first value gets no run, as its zeros are those that remain. Nothing more is
        // needed once all zeros are placed.
        for (var i = 0; i < count - 1 && zeros > 0; i++)
        {
            H264Tables.ZerosBefore[Math.Min(zeros, 7)].Write(Bits, zerosBefore[i]);
            zeros -= zerosBefore[i];
        }
        return (byte)count;
    }

    /// <summary>Writes all levels after the trailing ones. The suffix of a code is longer after a large level.</summary>
    void WriteLevels(ReadOnlySpan<int> values, int trailingOnes)
    {
        var suffixLength = values.Length > 10 && trailingOnes < 3 ? 1 : 0;
        for (var i = trailingOnes; i < values.Length; i++)
        {
            var size = Math.Abs(values[i]);
            var code = 2 * size - 2 + (values[i] < 0 ? 1 : 0);
            // With fewer than three trailing ones, this value can't be 1 or -1, or it would be one
            // of them. The smallest code is therefore 2, for the value 2, and becomes 0.
            if (i == trailingOnes && trailingOnes < 3)
                code -= 2;
            if (suffixLength == 0 && code < 14)
            {
                Bits.Write(1, code + 1);
            }
            else if (suffixLength == 0 && code < 30)
            {
                Bits.Write(1, 15);
                Bits.Write((uint)(code - 14), 4);
            }
            else if (suffixLength > 0 && code < 15 << suffixLength)
            {
                // The high part is a run of zeros ended by a one, the low part plain bits: with
                // suffix length 2, code 13 gives 0001 and 01.
                Bits.Write(1, (code >> suffixLength) + 1);
                Bits.Write((uint)(code & (1 << suffixLength) - 1), suffixLength);
            }
            else
            {
                Bits.Write(1, 16);
                Bits.Write((uint)(code - (suffixLength == 0 ? 30 : 15 << suffixLength)), 12);
            }

            if (suffixLength == 0)
                suffixLength = 1;
            // The limit doubles with the length: 3, 6, 12 and so on. A first size of 4 takes the
            // length from 0 through 1 to 2 at once.
            if (size > 3 << suffixLength - 1 && suffixLength < 6)
                suffixLength++;
        }
    }
}
