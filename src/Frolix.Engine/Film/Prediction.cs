using System.Runtime.Intrinsics;

namespace Frolix.Engine;

/// <summary>
/// Predicts a macroblock from its neighbours or from the last frame.
/// Films store only the difference from the prediction.
/// </summary>
static unsafe class Prediction
{
    /// <summary>
    /// Intra prediction modes: how a macroblock is filled from its neighbours. The numbers are those for luma.
    /// </summary>
    public const int FromTop = 0, FromLeft = 1, Average = 2;

    /// <summary>Converts the number of a mode for luma to the number for chroma, and back.</summary>
    public static int ConvertChromaMode(int mode) => mode switch { FromTop => 2, Average => 0, _ => mode };

    /// <summary>Copies a macroblock from the last frame, moved by a motion vector.</summary>
    public static void CopyMacroblock(YuvFrame from, YuvFrame to, int x, int y, int motionX, int motionY)
    {
        var source = from.Y + from.LumaOffsetAt(x + motionX, y + motionY);
        var target = to.Y + to.LumaOffsetAt(x, y);
        for (var i = 0; i < 16; i++, source += from.Stride, target += to.Stride)
            Vector128.Store(Vector128.Load(source), target);

        var offset = to.ChromaOffsetAt(x, y);
        var shift = (motionY >> 1) * (from.Stride / 2) + (motionX >> 1);
        CopyChroma(from.U + offset + shift, to.U + offset, to.Stride / 2, (motionX & 1) != 0, (motionY & 1) != 0);
        CopyChroma(from.V + offset + shift, to.V + offset, to.Stride / 2, (motionX & 1) != 0, (motionY & 1) != 0);
    }

    /// <summary>Copies the chroma of a macroblock. Between two pixels, their average is used.</summary>
    static void CopyChroma(byte* source, byte* target, int stride, bool isHalfX, bool isHalfY)
    {
        for (var i = 0; i < 8; i++, source += stride, target += stride)
        {
            if (!isHalfX && !isHalfY)
            {
                *(ulong*)target = *(ulong*)source;
                continue;
            }
            var below = source + stride;
            for (var j = 0; j < 8; j++)
            {
                target[j] = (byte)(
                    !isHalfX ? source[j] + below[j] + 1 >> 1
                    : !isHalfY ? source[j] + source[j + 1] + 1 >> 1
                    : source[j] + source[j + 1] + below[j] + below[j + 1] + 2 >> 2);
            }
        }
    }

    /// <summary>Fills a macroblock's luma from the neighbouring pixels.</summary>
    public static void FillLuma(byte* block, int stride, int mode, bool hasLeft, bool hasTop)
    {
        var average = 128;
        if (mode == Average && (hasLeft || hasTop))
        {
            var sum = 0;
            for (var i = 0; i < 16; i++)
            {
                if (hasTop)
                    sum += block[i - stride];
                if (hasLeft)
                    sum += block[i * stride - 1];
            }
            average = hasLeft && hasTop ? sum + 16 >> 5 : sum + 8 >> 4;
        }

        for (var i = 0; i < 16; i++)
        {
            var row = new Span<byte>(block + i * stride, 16);
            if (mode == FromTop)
                new ReadOnlySpan<byte>(block - stride, 16).CopyTo(row);
            else
                row.Fill(mode == FromLeft ? block[i * stride - 1] : (byte)average);
        }
    }

    /// <summary>Fills one chroma plane of a macroblock from the neighbouring pixels.</summary>
    public static void FillChroma(byte* block, int stride, int mode, bool hasLeft, bool hasTop)
    {
        if (mode == Average)
        {
            FillChromaAverages(block, stride, hasLeft, hasTop);
            return;
        }
        for (var i = 0; i < 8; i++)
        {
            var row = new Span<byte>(block + i * stride, 8);
            if (mode == FromTop)
                new ReadOnlySpan<byte>(block - stride, 8).CopyTo(row);
            else
                row.Fill(block[i * stride - 1]);
        }
    }

    /// <summary>Fills each quarter with the average of its neighbouring pixels.</summary>
    static void FillChromaAverages(byte* block, int stride, bool hasLeft, bool hasTop)
    {
        int top = 0, topRight = 0, left = 0, leftBelow = 0;
        for (var i = 0; i < 4; i++)
        {
            if (hasTop)
            {
                top += block[i - stride];
                topRight += block[i + 4 - stride];
            }
            if (hasLeft)
            {
                left += block[i * stride - 1];
                leftBelow += block[(i + 4) * stride - 1];
            }
        }

        int first = 128, second = 128, third = 128, fourth = 128;
        if (hasLeft && hasTop)
        {
            first = top + left + 4 >> 3;
            second = topRight + 2 >> 2;
            third = leftBelow + 2 >> 2;
            fourth = topRight + leftBelow + 4 >> 3;
        }
        else if (hasTop)
        {
            first = third = top + 2 >> 2;
            second = fourth = topRight + 2 >> 2;
        }
        else if (hasLeft)
        {
            first = second = left + 2 >> 2;
            third = fourth = leftBelow + 2 >> 2;
        }

        for (var i = 0; i < 8; i++)
        {
            new Span<byte>(block + i * stride, 4).Fill((byte)(i < 4 ? first : third));
            new Span<byte>(block + i * stride + 4, 4).Fill((byte)(i < 4 ? second : fourth));
        }
    }
}
