using System.Runtime.Intrinsics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>Writes a band of a picture's macroblocks, on its own.</summary>
sealed unsafe partial class SliceWriter(H264Writer film, int firstRow, int endRow)
{
    /// <summary>A difference below which no macroblock is drawn anew.</summary>
    const int GoodEnough = 1024;

    readonly Surroundings blocks = film.Blocks;
    int quantiser, chromaQuantiser, skipped;
    bool isKey;

    public BitWriter Bits { get; } = new();

    /// <summary>Turns the pixels into brightness and colours, but for the macroblocks that are as they were.</summary>
    /// <param name="before">The pixels of the last picture; null for the first.</param>
    public void Take(byte* pixels, byte* before)
    {
        for (var row = firstRow; row < endRow; row++)
            for (var column = 0; column < blocks.Columns; column++)
            {
                var isSame = before != null && IsSame(pixels, before, column * 16, row * 16);
                film.IsSame[row * blocks.Columns + column] = isSame;
                if (!isSame)
                    Convert(pixels, column * 16, row * 16);
            }
    }

    bool IsSame(byte* pixels, byte* before, int x, int y)
    {
        var width = film.Format.Width;
        var size = Math.Min(16, width - x) * 4;
        var rows = Math.Min(16, film.Format.Height - y);
        for (long i = 0, at = ((long)y * width + x) * 4; i < rows; i++, at += width * 4)
            if (!new ReadOnlySpan<byte>(pixels + at, size).SequenceEqual(new ReadOnlySpan<byte>(before + at, size)))
                return false;
        return true;
    }

    /// <summary>Beyond the picture's edge its last pixels go on.</summary>
    void Convert(byte* pixels, int left, int top)
    {
        var to = film.Source;
        var right = film.Format.Width - 2;
        var bottom = film.Format.Height - 2;
        var stride = film.Format.Width * 4;
        var (red, blue) = film.Format.Colours == SKColorType.Bgra8888 ? (2, 0) : (0, 2);
        for (var y = top; y < top + 16; y += 2)
        {
            var row = pixels + (long)Math.Min(y, bottom) * stride;
            var brightness = to.Y + to.Luma(left, y);
            var u = to.U + to.Chroma(left, y);
            var v = to.V + to.Chroma(left, y);
            for (var x = 0; x < 16; x += 2)
            {
                var a = row + Math.Min(left + x, right) * 4;
                byte* b = a + 4, c = a + stride, d = c + 4;
                brightness[x] = Brightness(a, red, blue);
                brightness[x + 1] = Brightness(b, red, blue);
                brightness[x + to.Stride] = Brightness(c, red, blue);
                brightness[x + 1 + to.Stride] = Brightness(d, red, blue);

                var r = a[red] + b[red] + c[red] + d[red];
                var g = a[1] + b[1] + c[1] + d[1];
                var l = a[blue] + b[blue] + c[blue] + d[blue];
                u[x / 2] = (byte)(-6596 * r - 22189 * g + 28785 * l + (128 << 18) + (1 << 17) >> 18);
                v[x / 2] = (byte)(28784 * r - 26145 * g - 2639 * l + (128 << 18) + (1 << 17) >> 18);
            }
        }

        static byte Brightness(byte* pixel, int red, int blue) =>
            (byte)(11966 * pixel[red] + 40254 * pixel[1] + 4064 * pixel[blue] + (16 << 16) + (1 << 15) >> 16);
    }

    public void Write(bool isKey, int quantiser)
    {
        this.isKey = isKey;
        this.quantiser = quantiser;
        chromaQuantiser = H264Tables.ChromaQuantiser[quantiser];
        skipped = 0;

        Bits.Clear();
        Bits.Reserve(64);
        Bits.Put(isKey ? 0x65u : 0x61, 8);
        Bits.Unsigned(firstRow * blocks.Columns);
        Bits.Unsigned(isKey ? 7 : 5);
        Bits.Unsigned(0);
        Bits.Put(film.Number, 4);
        if (isKey)
            Bits.Unsigned(film.KeyNumber);
        Bits.Put(0, isKey ? 2 : 3);
        Bits.Signed(quantiser - 26);
        Bits.Unsigned(1); // no filter across blocks

        for (var row = firstRow; row < endRow; row++)
        {
            for (var column = 0; column < blocks.Columns; column++)
            {
                Bits.Reserve(8192);
                if (isKey || !WriteMoved(column, row))
                    WriteDrawn(column, row);
            }
        }
        if (skipped > 0)
            Bits.Unsigned(skipped);
    }

    /// <summary>Writes a macroblock as a part of the last picture. False when it resembles none.</summary>
    bool WriteMoved(int column, int row)
    {
        var x = column * 16;
        var y = row * 16;
        var (left, top, corner) = blocks.Around(column, row, firstRow);
        var expected = Motion.Expect(left, top, corner);
        var index = row * blocks.Columns + column;
        var isSame = film.IsSame[index] && film.LastQuantisers[index] <= quantiser + 3;
        film.Quantisers[index] = isSame ? film.LastQuantisers[index] : (byte)quantiser;

        int byX = 0, byY = 0;
        if (!isSame)
        {
            var last = blocks[column, row];
            (byX, byY, var difference) = Search(x, y, expected, [new(left.X, left.Y), new(top.X, top.Y), new(last.X, last.Y)]);
            if (difference > GoodEnough && BestWay(column, row, difference) >= 0)
                return false;
        }

        Prediction.Move(film.LastResult, film.Result, x, y, byX, byY);
        var pattern = isSame ? 0 : Quantise(x, y, isDrawn: false);
        blocks[column, row] = new Motion((short)byX, (short)byY);
        if (pattern == 0)
        {
            blocks.Clear(column, row);
            if ((byX, byY) == Motion.ExpectSilently(left, top, corner))
            {
                skipped++;
                return true;
            }
        }

        EndSkipping();
        Bits.Unsigned(0);
        Bits.Signed(4 * (byX - expected.X));
        Bits.Signed(4 * (byY - expected.Y));
        Bits.Unsigned(H264Tables.PatternNumbers[pattern]);
        if (pattern == 0)
            return true;
        Bits.Signed(0);
        WriteBrightness(column, row, pattern, 0);
        WriteColours(column, row, pattern >> 4);
        return true;
    }

    /// <summary>Writes a macroblock without the last picture.</summary>
    void WriteDrawn(int column, int row)
    {
        if (!isKey)
            EndSkipping();
        film.Quantisers[row * blocks.Columns + column] = (byte)quantiser;
        blocks[column, row] = Motion.Drawn;

        var x = column * 16;
        var y = row * 16;
        var to = film.Result;
        bool hasLeft = column > 0, hasTop = row > firstRow;
        var way = BestWay(column, row, int.MaxValue);
        Prediction.Fill(to.Y + to.Luma(x, y), to.Stride, way, hasLeft, hasTop);
        Prediction.FillColour(to.U + to.Chroma(x, y), to.Stride / 2, way, hasLeft, hasTop);
        Prediction.FillColour(to.V + to.Chroma(x, y), to.Stride / 2, way, hasLeft, hasTop);

        var pattern = Quantise(x, y, isDrawn: true);
        blocks.Clear(column, row);
        var hasDetail = (pattern & 15) != 0;
        var type = way + 4 * (pattern >> 4) + (hasDetail ? 12 : 0);
        Bits.Unsigned(type + (isKey ? 1 : 6));
        Bits.Unsigned(Prediction.ForChroma(way));
        Bits.Signed(0);
        WriteValues(averages, blocks.TableFor(0, column * 4, row * 4, hasLeft, hasTop));
        if (hasDetail)
            WriteBrightness(column, row, 15, 1);
        WriteColours(column, row, pattern >> 4);
    }

    void EndSkipping()
    {
        Bits.Unsigned(skipped);
        skipped = 0;
    }

    /// <summary>Looks for a macroblock in the last picture, around the places where it is likely.</summary>
    (int X, int Y, int Difference) Search(int x, int y, (int X, int Y) expected, ReadOnlySpan<SKPointI> likely)
    {
        const int Farthest = 120;
        var from = film.LastResult;
        var source = film.Source.Y + from.Luma(x, y);
        var weight = 1 + quantiser * quantiser / 200;

        int bestX = 0, bestY = 0;
        var best = Difference(source, from.Y + from.Luma(x, y), from.Stride) - 2 * weight;
        if (best <= 256)
            return (bestX, bestY, best);

        Try(expected.X, expected.Y);
        foreach (var place in likely)
            Try(place.X, place.Y);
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
        return (bestX, bestY, best);

        void Try(int byX, int byY)
        {
            if ((byX, byY) == (bestX, bestY))
                return;
            if (x + byX < 0 || y + byY < 0 || x + byX > from.Stride - 16 || y + byY > from.Height - 16)
                return;
            if (Math.Abs(byX) > Farthest || Math.Abs(byY) > Farthest)
                return;

            var difference = Difference(source, from.Y + from.Luma(x + byX, y + byY), from.Stride)
                + weight * (BitWriter.LengthOfSigned(4 * (byX - expected.X)) + BitWriter.LengthOfSigned(4 * (byY - expected.Y)));
            if (difference < best)
            {
                bestX = byX;
                bestY = byY;
                best = difference;
            }
        }
    }

    /// <summary>How to fill a macroblock from those around it; -1 when nothing comes below the difference.</summary>
    int BestWay(int column, int row, int difference)
    {
        var to = film.Result;
        var at = to.Luma(column * 16, row * 16);
        bool hasLeft = column > 0, hasTop = row > firstRow;
        var best = -1;
        for (var way = Prediction.Average; way >= Prediction.FromTop; way--)
        {
            if (way == Prediction.FromTop && !hasTop || way == Prediction.FromLeft && !hasLeft)
                continue;
            Prediction.Fill(to.Y + at, to.Stride, way, hasLeft, hasTop);
            var now = Difference(film.Source.Y + at, to.Y + at, to.Stride) + 4 * quantiser;
            if (now < difference)
            {
                best = way;
                difference = now;
            }
        }
        return best;
    }

    /// <summary>The sum over a macroblock's brightness.</summary>
    static int Difference(byte* a, byte* b, int stride)
    {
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
