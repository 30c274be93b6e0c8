namespace Frolix.Engine;

/// <summary>Reads a band of a picture's macroblocks.</summary>
sealed unsafe class SliceReader(H264Reader film, int firstRow, int endRow)
{
    readonly Surroundings blocks = film.Blocks;

    /// <summary>
    /// A block's values in the order of reading;
    /// and the 24 blocks of a macroblock by place, as they were before they were quantised.
    /// </summary>
    readonly int[] levels = new int[16], restored = new int[24 * 16];

    readonly Planes to = film.Picture;
    BitReader bits;
    int quantiser;

    public void Read(byte[] unit, bool isKey)
    {
        bits = new BitReader(unit);
        bits.Skip(8);
        bits.Unsigned();
        Need(bits.Unsigned() == (isKey ? 7 : 5) && bits.Unsigned() == 0);
        bits.Skip(4);
        if (isKey)
            bits.Unsigned();
        bits.Skip(isKey ? 2 : 3);
        quantiser = 26 + bits.Signed();
        Need(bits.Unsigned() == 1 && quantiser is >= 0 and <= H264Tables.MostQuantiser);

        var skipped = 0;
        var isCounted = isKey;
        for (var row = firstRow; row < endRow; row++)
            for (var column = 0; column < blocks.Columns; column++)
            {
                if (!isCounted)
                {
                    skipped = bits.Unsigned();
                    isCounted = true;
                }
                if (skipped > 0)
                {
                    skipped--;
                    ReadMoved(column, row, isSilent: true);
                    continue;
                }

                isCounted = isKey;
                var type = bits.Unsigned();
                if (!isKey && type == 0)
                {
                    ReadMoved(column, row, isSilent: false);
                    continue;
                }
                type -= isKey ? 1 : 6;
                Need(type is >= 0 and < 24);
                ReadDrawn(column, row, type);
            }
    }

    void ReadMoved(int column, int row, bool isSilent)
    {
        var x = column * 16;
        var y = row * 16;
        var (left, top, corner) = blocks.Around(column, row, firstRow);
        var (byX, byY) = isSilent ? Motion.ExpectSilently(left, top, corner) : Motion.Expect(left, top, corner);
        var pattern = 0;
        Array.Clear(restored);
        if (!isSilent)
        {
            int moreX = bits.Signed(), moreY = bits.Signed();
            var number = bits.Unsigned();
            Need(((moreX | moreY) & 3) == 0 && number < H264Tables.Patterns.Length);
            byX += moreX / 4;
            byY += moreY / 4;
            pattern = H264Tables.Patterns[number];
            if (pattern != 0)
                quantiser += bits.Signed();
        }
        Need(x + byX >= 0 && x + byX <= to.Stride - 16);
        Need(y + byY >= 0 && y + byY <= to.Height - 16);
        Need(quantiser is >= 0 and <= H264Tables.MostQuantiser);

        Prediction.Move(film.LastPicture, to, x, y, byX, byY);
        blocks[column, row] = new Motion((short)byX, (short)byY);
        ReadBrightness(column, row, pattern, 0);
        ReadColours(column, row, pattern >> 4);
    }

    void ReadDrawn(int column, int row, int type)
    {
        var x = column * 16;
        var y = row * 16;
        bool hasLeft = column > 0, hasTop = row > firstRow;
        var way = type & 3;
        var colourWay = Prediction.ForChroma(bits.Unsigned());
        quantiser += bits.Signed();
        Need(Fits(way) && Fits(colourWay) && quantiser is >= 0 and <= H264Tables.MostQuantiser);

        Prediction.Fill(to.Y + to.Luma(x, y), to.Stride, way, hasLeft, hasTop);
        Prediction.FillColour(to.U + to.Chroma(x, y), to.Stride / 2, colourWay, hasLeft, hasTop);
        Prediction.FillColour(to.V + to.Chroma(x, y), to.Stride / 2, colourWay, hasLeft, hasTop);
        blocks[column, row] = Motion.Drawn;

        Array.Clear(restored);
        ReadValues(16, blocks.TableFor(0, column * 4, row * 4, hasLeft, hasTop));
        var mixed = stackalloc int[16];
        for (var i = 0; i < 16; i++)
            mixed[H264Tables.ZigZag[i]] = levels[i];
        Transform.MixAverages(mixed);
        for (var i = 0; i < 16; i++)
            restored[i * 16] = Transform.RestoreAverage(mixed[H264Tables.BlockY[i] * 4 + H264Tables.BlockX[i]], quantiser);
        ReadBrightness(column, row, type >= 12 ? 15 : 0, 1);
        ReadColours(column, row, type / 4 % 3);

        bool Fits(int way) =>
            way == Prediction.Average
            || way == Prediction.FromTop && hasTop
            || way == Prediction.FromLeft && hasLeft;
    }

    void ReadBrightness(int column, int row, int pattern, int first)
    {
        var restore = H264Tables.Restore[quantiser % 6];
        fixed (int* all = restored)
            for (var i = 0; i < 16; i++)
            {
                var x = column * 4 + H264Tables.BlockX[i];
                var y = row * 4 + H264Tables.BlockY[i];
                var count = 0;
                var block = all + i * 16;
                if ((pattern >> (i >> 2) & 1) != 0)
                {
                    count = ReadValues(16 - first, blocks.TableFor(0, x, y, x > 0, y > firstRow * 4));
                    for (var j = first; j < 16; j++)
                        block[H264Tables.ZigZag[j]] = levels[j - first] * restore[H264Tables.ZigZag[j]] << quantiser / 6;
                }
                blocks.Count(0, x, y) = (byte)count;
                if (count > 0 || block[0] != 0)
                    Transform.AddBack(block, to.Y + to.Luma(x * 4, y * 4), to.Stride);
            }
    }

    /// <param name="content">0 nothing, 1 averages, 2 more.</param>
    void ReadColours(int column, int row, int content)
    {
        Need(content < 3);
        int chroma = H264Tables.ChromaQuantiser[quantiser];
        var stride = to.Stride / 2;
        var restore = H264Tables.Restore[chroma % 6];
        var mixed = stackalloc int[4];
        fixed (int* all = restored)
        {
            for (var colour = 0; colour < 2 && content > 0; colour++)
            {
                ReadValues(4, H264Tables.ChromaAverages);
                for (var i = 0; i < 4; i++)
                    mixed[i] = levels[i];
                Transform.MixColour(mixed);
                for (var i = 0; i < 4; i++)
                    all[(16 + colour * 4 + i) * 16] = Transform.RestoreColour(mixed[i], chroma);
            }

            for (var i = 0; i < 8; i++)
            {
                var plane = 1 + i / 4;
                var x = column * 2 + (i & 1);
                var y = row * 2 + (i >> 1 & 1);
                var count = 0;
                var block = all + (16 + i) * 16;
                if (content == 2)
                {
                    count = ReadValues(15, blocks.TableFor(plane, x, y, x > 0, y > firstRow * 2));
                    for (var j = 1; j < 16; j++)
                        block[H264Tables.ZigZag[j]] = levels[j - 1] * restore[H264Tables.ZigZag[j]] << chroma / 6;
                }
                blocks.Count(plane, x, y) = (byte)count;
                if (count > 0 || block[0] != 0)
                    Transform.AddBack(block, (i < 4 ? to.U : to.V) + y * 4 * stride + x * 4, stride);
            }
        }
    }

    /// <summary>Reads a block's values, and returns how many are not zero.</summary>
    int ReadValues(int size, int table)
    {
        Array.Clear(levels);
        var counts = H264Tables.ValueCounts[table].Read(ref bits);
        int count = counts >> 2, ones = counts & 3;
        Need(count <= size);
        if (count == 0)
            return 0;

        Span<int> values = stackalloc int[count];
        ReadLevels(values, ones);
        var zeros = count < size ? H264Tables.ZerosFor(table)[count].Read(ref bits) : 0;

        var at = zeros + count - 1;
        Need(at < size);
        for (var i = 0; i < count; i++)
        {
            levels[at] = values[i];
            var before = i < count - 1 && zeros > 0 ? H264Tables.ZerosBefore[Math.Min(zeros, 7)].Read(ref bits) : 0;
            zeros -= before;
            at -= 1 + before;
            Need(zeros >= 0);
        }
        return count;
    }

    void ReadLevels(Span<int> values, int ones)
    {
        var room = values.Length > 10 && ones < 3 ? 1 : 0;
        for (var i = 0; i < values.Length; i++)
        {
            if (i < ones)
            {
                values[i] = bits.Take(1) == 1 ? -1 : 1;
                continue;
            }

            var prefix = 0;
            while (bits.Take(1) == 0)
                Need(++prefix <= 15);
            var more = prefix == 15 ? 12
                : prefix == 14 && room == 0 ? 4
                : room;
            var code = (prefix << room) + (int)bits.Take(more);
            if (prefix == 15 && room == 0)
                code += 15;
            if (i == ones && ones < 3)
                code += 2;
            values[i] = (code & 1) == 0 ? code + 2 >> 1 : -(code + 1) >> 1;

            if (room == 0)
                room = 1;
            if (Math.Abs(values[i]) > 3 << room - 1 && room < 6)
                room++;
        }
    }

    static void Need(bool isRight)
    {
        if (!isRight)
            throw new InvalidDataException("The film is damaged.");
    }
}
