namespace Frolix.Engine;

/// <summary>The values of a macroblock: what is left of the picture after the prediction.</summary>
unsafe partial class SliceWriter
{
    /// <summary>For each 4 × 4 block (16 of brightness, 4 of blue, 4 of red) its 16 values in the order of writing.</summary>
    readonly int[] levels = new int[24 * 16];

    /// <summary>The average of each block of a drawn macroblock, and of each of its colours' blocks. They are written apart.</summary>
    readonly int[] averages = new int[16], colourAverages = new int[8];

    /// <summary>Quantises a macroblock's difference to its prediction, which becomes what a reader will see.</summary>
    /// <returns>Which quarters hold anything (4 bits), and above them whether the colours hold averages (1) or more (2).</returns>
    int Quantise(int x, int y, bool isDrawn)
    {
        Array.Clear(levels);
        return QuantiseBrightness(x, y, isDrawn) | QuantiseColours(x, y, isDrawn) << 4;
    }

    int QuantiseBrightness(int x, int y, bool isDrawn)
    {
        var from = film.Source;
        var to = film.Result;
        var restored = stackalloc int[16 * 16];
        var pattern = 0;
        fixed (int* level = levels)
            for (var i = 0; i < 16; i++)
            {
                var at = BlockAt(i);
                var count = Transform.Forward(
                    from.Y + at, to.Y + at, to.Stride,
                    restored + i * 16, level + i * 16,
                    quantiser, isDrawn, hasAverageApart: isDrawn);
                if (count > 0)
                    pattern |= 1 << (i >> 2);
            }

        if (isDrawn)
        {
            pattern = pattern == 0 ? 0 : 15;
            QuantiseAverages(restored);
        }

        for (var i = 0; i < 16; i++)
        {
            var hasValues = (pattern >> (i >> 2) & 1) != 0;
            if (hasValues || isDrawn && restored[i * 16] != 0)
                Transform.AddBack(restored + i * 16, to.Y + BlockAt(i), to.Stride);
        }
        return pattern;

        int BlockAt(int i) => to.Luma(x + H264Tables.BlockX[i] * 4, y + H264Tables.BlockY[i] * 4);
    }

    void QuantiseAverages(int* restored)
    {
        var mixed = stackalloc int[16];
        for (var i = 0; i < 16; i++)
            mixed[H264Tables.BlockY[i] * 4 + H264Tables.BlockX[i]] = restored[i * 16];
        Transform.MixAverages(mixed);
        for (var i = 0; i < 16; i++)
            mixed[i] = Transform.QuantiseAverage(mixed[i] + (mixed[i] >= 0 ? 1 : 0) >> 1, quantiser, isDrawn: true);
        for (var i = 0; i < 16; i++)
            averages[i] = mixed[H264Tables.ZigZag[i]];
        Transform.MixAverages(mixed);
        for (var i = 0; i < 16; i++)
            restored[i * 16] = Transform.RestoreAverage(mixed[H264Tables.BlockY[i] * 4 + H264Tables.BlockX[i]], quantiser);
    }

    int QuantiseColours(int x, int y, bool isDrawn)
    {
        var from = film.Source;
        var to = film.Result;
        var stride = to.Stride / 2;
        var restored = stackalloc int[8 * 16];
        var mixed = stackalloc int[4];
        var content = 0;
        for (var colour = 0; colour < 2; colour++)
        {
            var source = colour == 0 ? from.U : from.V;
            var target = colour == 0 ? to.U : to.V;
            fixed (int* level = levels)
                for (var i = 0; i < 4; i++)
                {
                    var at = to.Chroma(x, y) + BlockAt(i);
                    var block = colour * 4 + i;
                    var count = Transform.Forward(
                        source + at, target + at, stride,
                        restored + block * 16, level + (16 + block) * 16,
                        chromaQuantiser, isDrawn, hasAverageApart: true);
                    if (count > 0)
                        content = 2;
                    mixed[i] = restored[block * 16];
                }

            Transform.MixColour(mixed);
            for (var i = 0; i < 4; i++)
            {
                mixed[i] = Transform.QuantiseAverage(mixed[i], chromaQuantiser, isDrawn);
                colourAverages[colour * 4 + i] = mixed[i];
                if (mixed[i] != 0)
                    content = Math.Max(content, 1);
            }

            Transform.MixColour(mixed);
            for (var i = 0; i < 4; i++)
                restored[(colour * 4 + i) * 16] = Transform.RestoreColour(mixed[i], chromaQuantiser);
        }

        if (content == 0)
            return 0;
        for (var i = 0; i < 8; i++)
        {
            var target = i < 4 ? to.U : to.V;
            Transform.AddBack(restored + i * 16, target + to.Chroma(x, y) + BlockAt(i & 3), stride);
        }
        return content;

        int BlockAt(int i) => (i >> 1) * 4 * stride + (i & 1) * 4;
    }

    void WriteBrightness(int column, int row, int pattern, int first)
    {
        for (var i = 0; i < 16; i++)
        {
            var x = column * 4 + H264Tables.BlockX[i];
            var y = row * 4 + H264Tables.BlockY[i];
            byte count = 0;
            if ((pattern >> (i >> 2) & 1) != 0)
                count = WriteValues(levels.AsSpan(i * 16 + first, 16 - first), blocks.TableFor(0, x, y, x > 0, y > firstRow * 4));
            blocks.Count(0, x, y) = count;
        }
    }

    void WriteColours(int column, int row, int content)
    {
        if (content > 0)
        {
            WriteValues(colourAverages.AsSpan(0, 4), H264Tables.ChromaAverages);
            WriteValues(colourAverages.AsSpan(4, 4), H264Tables.ChromaAverages);
        }
        for (var block = 0; block < 8; block++)
        {
            var plane = 1 + block / 4;
            var x = column * 2 + (block & 1);
            var y = row * 2 + (block >> 1 & 1);
            byte count = 0;
            if (content == 2)
                count = WriteValues(levels.AsSpan((16 + block) * 16 + 1, 15), blocks.TableFor(plane, x, y, x > 0, y > firstRow * 2));
            blocks.Count(plane, x, y) = count;
        }
    }

    /// <summary>Writes a block's values, the last first, and returns how many are not zero.</summary>
    byte WriteValues(ReadOnlySpan<int> all, int table)
    {
        Span<int> values = stackalloc int[16], zerosBefore = stackalloc int[16];
        int count = 0, zeros = 0, ones = 0;
        for (var i = all.Length - 1; i >= 0; i--)
        {
            if (all[i] != 0)
            {
                values[count++] = all[i];
            }
            else if (count > 0)
            {
                zerosBefore[count - 1]++;
                zeros++;
            }
        }

        while (ones < Math.Min(3, count) && Math.Abs(values[ones]) == 1)
            ones++;
        H264Tables.ValueCounts[table].Write(Bits, count * 4 + ones);
        if (count == 0)
            return 0;

        for (var i = 0; i < ones; i++)
            Bits.Put(values[i] < 0 ? 1u : 0, 1);
        WriteLevels(values[..count], ones);
        if (count < all.Length)
            H264Tables.ZerosFor(table)[count].Write(Bits, zeros);
        for (var i = 0; i < count - 1 && zeros > 0; i++)
        {
            H264Tables.ZerosBefore[Math.Min(zeros, 7)].Write(Bits, zerosBefore[i]);
            zeros -= zerosBefore[i];
        }
        return (byte)count;
    }

    /// <summary>Writes all values after the first ones. The larger they were, the more room the next one gets.</summary>
    void WriteLevels(ReadOnlySpan<int> values, int ones)
    {
        var room = values.Length > 10 && ones < 3 ? 1 : 0;
        for (var i = ones; i < values.Length; i++)
        {
            var size = Math.Abs(values[i]);
            var code = 2 * size - 2 + (values[i] < 0 ? 1 : 0);
            if (i == ones && ones < 3)
                code -= 2;
            if (room == 0 && code < 14)
            {
                Bits.Put(1, code + 1);
            }
            else if (room == 0 && code < 30)
            {
                Bits.Put(1, 15);
                Bits.Put((uint)(code - 14), 4);
            }
            else if (room > 0 && code < 15 << room)
            {
                Bits.Put(1, (code >> room) + 1);
                Bits.Put((uint)(code & (1 << room) - 1), room);
            }
            else
            {
                Bits.Put(1, 16);
                Bits.Put((uint)(code - (room == 0 ? 30 : 15 << room)), 12);
            }

            if (room == 0)
                room = 1;
            if (size > 3 << room - 1 && room < 6)
                room++;
        }
    }
}
