/*
 * Decodes a range of macroblock rows from an H.264 slice into the reader's current frame. Read
 * checks the slice header, then passes each macroblock to ReadInter or ReadIntra. These predict
 * the pixels first, and ReadLuma and ReadChroma then add the transformed differences on top. The
 * bit position, the quantiser and the coefficient buffers are shared fields, so the methods must
 * read in exactly the order of the stream. Rows above firstRow count as missing neighbours, and
 * values that fail a check end the reading with an InvalidDataException.
 */
namespace Frolix.Engine;

/// <summary>Reads a slice: some rows of a frame's macroblocks.</summary>
sealed unsafe class SliceReader(H264Reader reader, int firstRow, int endRow)
{
    readonly MacroblockGrid macroblocks = reader.Macroblocks;

    /// <summary>
    /// The levels of one block in the order of reading, and the dequantised coefficients of a macroblock's 24 blocks.
    /// </summary>
    readonly int[] levels = new int[16], coefficients = new int[24 * 16];

    readonly YuvFrame frame = reader.Frame;
    BitReader bits;
    /// <summary>
    /// Carries over from one macroblock to the next, because the stream stores only differences. A
    /// misread one spoils all that follow in the slice.
    /// </summary>
    int quantiser;

    public void Read(byte[] unit, bool isKey)
    {
        bits = new BitReader(unit);
        bits.Skip(8);
        // The number of the first macroblock is read only to get past it; firstRow decides where
        // the pixels go.
        bits.ReadUnsigned();
        // Slice type 7 has only intra macroblocks, 5 allows prediction from the last frame. The
        // picture parameters must be number 0.
        Require(bits.ReadUnsigned() == (isKey ? 7 : 5) && bits.ReadUnsigned() == 0);
        bits.Skip(4);
        if (isKey)
            bits.ReadUnsigned();
        bits.Skip(isKey ? 2 : 3);
        quantiser = 26 + bits.ReadSigned();
        // The value 1 turns the deblocking filter off. It is required because nothing here smooths
        // block edges.
        Require(bits.ReadUnsigned() == 1 && quantiser is >= 0 and <= H264Tables.MaxQuantiser);

        var skipped = 0;
        // Key frames have no skip counts, so this stays true for them. Otherwise a count precedes
        // each coded macroblock: after a 2, two macroblocks are skipped and the third is read
        // without another count. A run may continue into the next row.
        var hasSkipCount = isKey;
        for (var row = firstRow; row < endRow; row++)
            for (var column = 0; column < macroblocks.Columns; column++)
            {
                if (!hasSkipCount)
                {
                    skipped = bits.ReadUnsigned();
                    hasSkipCount = true;
                }
                if (skipped > 0)
                {
                    skipped--;
                    ReadInter(column, row, isSkipped: true);
                    continue;
                }

                hasSkipCount = isKey;
                var type = bits.ReadUnsigned();
                if (!isKey && type == 0)
                {
                    ReadInter(column, row, isSkipped: false);
                    continue;
                }
                // Intra types start at 1 in key frames and at 6 in others, after the inter types
                // and the type with separately predicted blocks, which is refused. Both become 0
                // to 23.
                type -= isKey ? 1 : 6;
                Require(type is >= 0 and < 24);
                ReadIntra(column, row, type);
            }
    }

    void ReadInter(int column, int row, bool isSkipped)
    {
        var x = column * 16;
        var y = row * 16;
        var (left, top, corner) = macroblocks.NeighboursOf(column, row, firstRow);
        var (motionX, motionY) = isSkipped
            ? MotionVector.PredictSkipped(left, top, corner)
            : MotionVector.Predict(left, top, corner);
        var pattern = 0;
        // ReadLuma and ReadChroma look at the first coefficient of blocks that have no data, so
        // values left from the last macroblock would be added to the picture.
        Array.Clear(coefficients);
        if (!isSkipped)
        {
            int differenceX = bits.ReadSigned(), differenceY = bits.ReadSigned();
            var number = bits.ReadUnsigned();
            // Differences are in quarter pixels, but only whole pixels are accepted. A difference
            // of 8 moves by 2, while 6 is refused.
            Require(((differenceX | differenceY) & 3) == 0 && number < H264Tables.CodedBlockPatterns.Length);
            motionX += differenceX / 4;
            motionY += differenceY / 4;
            pattern = H264Tables.CodedBlockPatterns[number];
            if (pattern != 0)
                quantiser += bits.ReadSigned();
        }
        // CopyMacroblock reads through raw pointers without checks, so the whole source block must
        // lie inside the stored frame. Sideways the limit is the stride.
        Require(x + motionX >= 0 && x + motionX <= frame.Stride - 16);
        Require(y + motionY >= 0 && y + motionY <= frame.Height - 16);
        Require(quantiser is >= 0 and <= H264Tables.MaxQuantiser);

        Prediction.CopyMacroblock(reader.LastFrame, frame, x, y, motionX, motionY);
        macroblocks[column, row] = new MotionVector((short)motionX, (short)motionY);
        // Needed even when the pattern is 0, as for skipped macroblocks: the calls also reset the
        // coefficient counts that belong to these blocks.
        ReadLuma(column, row, pattern, 0);
        ReadChroma(column, row, pattern >> 4);
    }

    void ReadIntra(int column, int row, int type)
    {
        var x = column * 16;
        var y = row * 16;
        bool hasLeft = column > 0, hasTop = row > firstRow;
        // The type packs three choices. 17 gives mode 17 & 3 = 1, chroma content 17 / 4 % 3 = 1,
        // and, being at least 12, luma coefficients in all blocks.
        var mode = type & 3;
        var chromaMode = Prediction.ConvertChromaMode(bits.ReadUnsigned());
        quantiser += bits.ReadSigned();
        // Must come before the filling, which would otherwise read neighbours outside the slice or
        // the plane. Mode 3 is refused as well.
        Require(IsPossible(mode) && IsPossible(chromaMode) && quantiser is >= 0 and <= H264Tables.MaxQuantiser);

        Prediction.FillLuma(frame.Y + frame.LumaOffsetAt(x, y), frame.Stride, mode, hasLeft, hasTop);
        Prediction.FillChroma(frame.U + frame.ChromaOffsetAt(x, y), frame.Stride / 2, chromaMode, hasLeft, hasTop);
        Prediction.FillChroma(frame.V + frame.ChromaOffsetAt(x, y), frame.Stride / 2, chromaMode, hasLeft, hasTop);
        macroblocks[column, row] = MotionVector.Intra;

        Array.Clear(coefficients);
        // The DC values of the 16 luma blocks come first, as a block of their own. They are put in
        // rows and columns for the transform, then handed out in the order in which the blocks are
        // read.
        ReadCoefficients(16, macroblocks.TokenTableFor(0, column * 4, row * 4, hasLeft, hasTop));
        var dc = stackalloc int[16];
        for (var i = 0; i < 16; i++)
            dc[H264Tables.ZigZag[i]] = levels[i];
        Transform.Hadamard4x4(dc);
        for (var i = 0; i < 16; i++)
            coefficients[i * 16] = Transform.DequantiseLumaDc(dc[H264Tables.BlockY[i] * 4 + H264Tables.BlockX[i]], quantiser);
        ReadLuma(column, row, type >= 12 ? 15 : 0, 1);
        ReadChroma(column, row, type / 4 % 3);

        bool IsPossible(int mode) =>
            mode == Prediction.Average
            || mode == Prediction.FromTop && hasTop
            || mode == Prediction.FromLeft && hasLeft;
    }

    void ReadLuma(int column, int row, int pattern, int firstCoefficient)
    {
        var factors = H264Tables.DequantiseFactors[quantiser % 6];
        fixed (int* all = coefficients)
            for (var i = 0; i < 16; i++)
            {
                var x = column * 4 + H264Tables.BlockX[i];
                var y = row * 4 + H264Tables.BlockY[i];
                var count = 0;
                var block = all + i * 16;
                // Each pattern bit covers a quarter of four blocks: pattern 2 means that only
                // blocks 4 to 7 have data.
                if ((pattern >> (i >> 2) & 1) != 0)
                {
                    count = ReadCoefficients(16 - firstCoefficient, macroblocks.TokenTableFor(0, x, y, x > 0, y > firstRow * 4));
                    // With firstCoefficient 1, levels[0] belongs to coefficient 1, as the DC value
                    // is already in place. The scale doubles every six quantiser steps: 28 uses
                    // factor row 4 and a shift by 4.
                    for (var j = firstCoefficient; j < 16; j++)
                        block[H264Tables.ZigZag[j]] = levels[j - firstCoefficient] * factors[H264Tables.ZigZag[j]] << quantiser / 6;
                }
                macroblocks.CoefficientCount(0, x, y) = (byte)count;
                // A block without coefficients of its own can still have a DC value from
                // ReadIntra.
                if (count > 0 || block[0] != 0)
                    Transform.AddInverse(block, frame.Y + frame.LumaOffsetAt(x * 4, y * 4), frame.Stride);
            }
    }

    /// <param name="content">0: no coefficients. 1: only DC coefficients. 2: all coefficients.</param>
    void ReadChroma(int column, int row, int content)
    {
        Require(content < 3);
        int chromaQuantiser = H264Tables.ChromaQuantiser[quantiser];
        var stride = frame.Stride / 2;
        var factors = H264Tables.DequantiseFactors[chromaQuantiser % 6];
        var dc = stackalloc int[4];
        fixed (int* all = coefficients)
        {
            // The DC values of both colours precede all other chroma coefficients, hence two
            // separate loops. Blocks 16 to 19 are U and 20 to 23 are V.
            for (var colour = 0; colour < 2 && content > 0; colour++)
            {
                ReadCoefficients(4, H264Tables.ChromaDcTable);
                for (var i = 0; i < 4; i++)
                    dc[i] = levels[i];
                Transform.Hadamard2x2(dc);
                for (var i = 0; i < 4; i++)
                    all[(16 + colour * 4 + i) * 16] = Transform.DequantiseChromaDc(dc[i], chromaQuantiser);
            }

            for (var i = 0; i < 8; i++)
            {
                // Block 6, for example, is in plane 2, in the left column and the lower row.
                var plane = 1 + i / 4;
                var x = column * 2 + (i & 1);
                var y = row * 2 + (i >> 1 & 1);
                var count = 0;
                var block = all + (16 + i) * 16;
                if (content == 2)
                {
                    count = ReadCoefficients(15, macroblocks.TokenTableFor(plane, x, y, x > 0, y > firstRow * 2));
                    for (var j = 1; j < 16; j++)
                        block[H264Tables.ZigZag[j]] = levels[j - 1] * factors[H264Tables.ZigZag[j]] << chromaQuantiser / 6;
                }
                macroblocks.CoefficientCount(plane, x, y) = (byte)count;
                if (count > 0 || block[0] != 0)
                    Transform.AddInverse(block, (i < 4 ? frame.U : frame.V) + y * 4 * stride + x * 4, stride);
            }
        }
    }

    /// <summary>Reads a block's coefficients into <see cref="levels"/>, and returns how many are not zero.</summary>
    int ReadCoefficients(int maxCount, int table)
    {
        Array.Clear(levels);
        var token = H264Tables.CoefficientTokens[table].Read(ref bits);
        int count = token >> 2, trailingOnes = token & 3;
        // The count sizes the buffer below and must fit the block.
        Require(count <= maxCount);
        if (count == 0)
            return 0;

        Span<int> values = stackalloc int[count];
        ReadLevels(values, trailingOnes);
        // A full block has no room for zeros, so the stream leaves their number out.
        var zeros = count < maxCount ? H264Tables.TotalZerosFor(table)[count].Read(ref bits) : 0;

        // Values come from the highest frequency down. Three values with two zeros start at
        // position 4; if one zero precedes the first value and none the second, they land at 4, 2
        // and 1. As long as zeros isn't negative, the position of the next value isn't either.
        var position = zeros + count - 1;
        Require(position < maxCount);
        for (var i = 0; i < count; i++)
        {
            levels[position] = values[i];
            var zerosBefore = i < count - 1 && zeros > 0 ? H264Tables.ZerosBefore[Math.Min(zeros, 7)].Read(ref bits) : 0;
            zeros -= zerosBefore;
            position -= 1 + zerosBefore;
            Require(zeros >= 0);
        }
        return count;
    }

    void ReadLevels(Span<int> values, int trailingOnes)
    {
        var suffixLength = values.Length > 10 && trailingOnes < 3 ? 1 : 0;
        for (var i = 0; i < values.Length; i++)
        {
            if (i < trailingOnes)
            {
                values[i] = bits.Read(1) == 1 ? -1 : 1;
                continue;
            }

            var prefix = 0;
            while (bits.Read(1) == 0)
                Require(++prefix <= 15);
            // Long prefixes are escapes with wider suffixes. At suffix length 0, prefix 14 covers
            // codes 14 to 29, and prefix 15 begins at 30 thanks to the 15 added below.
            var suffixBits = prefix == 15 ? 12
                : prefix == 14 && suffixLength == 0 ? 4
                : suffixLength;
            var code = (prefix << suffixLength) + (int)bits.Read(suffixBits);
            if (prefix == 15 && suffixLength == 0)
                code += 15;
            // With fewer than three trailing ones, the next value can't be 1 or -1, or it would
            // have been counted among them. The code therefore starts two higher.
            if (i == trailingOnes && trailingOnes < 3)
                code += 2;
            // Even codes are positive and odd ones negative: 0, 1, 2, 3 stand for 1, -1, 2, -2.
            values[i] = (code & 1) == 0 ? code + 2 >> 1 : -(code + 1) >> 1;

            if (suffixLength == 0)
                suffixLength = 1;
            // Suffixes grow with the values, above 3, 6, 12 and so on. A first value of 4 raises
            // the length from 0 to 1 and at once to 2.
            if (Math.Abs(values[i]) > 3 << suffixLength - 1 && suffixLength < 6)
                suffixLength++;
        }
    }

    static void Require(bool isValid)
    {
        // Rows decoded before the failure stay in the frame.
        if (!isValid)
            throw new InvalidDataException("The film is damaged.");
    }
}
