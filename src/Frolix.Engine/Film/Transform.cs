namespace Frolix.Engine;

/// <summary>Transforms the differences of a 4 × 4 block into coefficients, most of which are small or zero, and back.</summary>
static unsafe class Transform
{
    /// <summary>Transforms and quantises the difference between a block and its prediction.</summary>
    /// <param name="coefficients">Receives the dequantised coefficients by position, as a reader will have them.</param>
    /// <param name="levels">
    /// Receives the quantised coefficients in the order of <see cref="H264Tables.ZigZag"/>.
    /// All values must be zero before the call.
    /// </param>
    /// <param name="hasSeparateDc">Whether the DC coefficient is quantised elsewhere. It is then only transformed.</param>
    /// <returns>The number of levels that are not zero.</returns>
    public static int Forward(
        byte* source, byte* predicted, int stride,
        int* coefficients, int* levels,
        int quantiser, bool isIntra, bool hasSeparateDc)
    {
        for (var i = 0; i < 4; i++, source += stride, predicted += stride)
        {
            var a = source[0] - predicted[0];
            var b = source[1] - predicted[1];
            var c = source[2] - predicted[2];
            var d = source[3] - predicted[3];
            Transform1D(coefficients + i * 4, 1, a, b, c, d);
        }
        for (var i = 0; i < 4; i++)
            Transform1D(coefficients + i, 4, coefficients[i], coefficients[i + 4], coefficients[i + 8], coefficients[i + 12]);

        var quantiserShift = quantiser / 6;
        var shift = 15 + quantiserShift;
        var rounding = (1 << shift) / (isIntra ? 3 : 6);
        var count = 0;
        var quantiseFactors = H264Tables.QuantiseFactors[quantiser % 6];
        var dequantiseFactors = H264Tables.DequantiseFactors[quantiser % 6];
        for (var i = hasSeparateDc ? 1 : 0; i < 16; i++)
        {
            var position = H264Tables.ZigZag[i];
            var level = Math.Abs(coefficients[position]) * quantiseFactors[position] + rounding >> shift;
            if (level > 0)
            {
                levels[i] = coefficients[position] < 0 ? -level : level;
                count++;
            }
            coefficients[position] = level == 0 ? 0 : levels[i] * dequantiseFactors[position] << quantiserShift;
        }
        return count;

        static void Transform1D(int* to, int step, int a, int b, int c, int d)
        {
            int outer = a + d, inner = b + c, innerDifference = b - c, outerDifference = a - d;
            to[0] = outer + inner;
            to[step] = 2 * outerDifference + innerDifference;
            to[2 * step] = outer - inner;
            to[3 * step] = outerDifference - 2 * innerDifference;
        }
    }

    /// <summary>Transforms the coefficients back into differences, and adds them to the prediction.</summary>
    public static void AddInverse(int* coefficients, byte* block, int stride)
    {
        for (var i = 0; i < 4; i++)
            Transform1D(coefficients + i * 4, 1);
        for (var i = 0; i < 4; i++)
        {
            Transform1D(coefficients + i, 4);
            for (var j = 0; j < 4; j++)
            {
                ref var pixel = ref block[j * stride + i];
                pixel = (byte)Math.Clamp(pixel + (coefficients[i + 4 * j] + 32 >> 6), 0, 255);
            }
        }

        static void Transform1D(int* values, int step)
        {
            int a = values[0], b = values[step], c = values[2 * step], d = values[3 * step];
            int outer = a + c, inner = a - c, innerOdd = (b >> 1) - d, outerOdd = b + (d >> 1);
            values[0] = outer + outerOdd;
            values[step] = inner + innerOdd;
            values[2 * step] = inner - innerOdd;
            values[3 * step] = outer - outerOdd;
        }
    }

    /// <summary>
    /// Transforms the DC coefficients of a macroblock's 16 luma blocks. A second call restores them, multiplied by 16.
    /// </summary>
    public static void Hadamard4x4(int* values)
    {
        for (var i = 0; i < 4; i++)
            Transform1D(values + i * 4, 1);
        for (var i = 0; i < 4; i++)
            Transform1D(values + i, 4);

        static void Transform1D(int* values, int step)
        {
            var a = values[0] + values[3 * step];
            var b = values[step] + values[2 * step];
            var c = values[step] - values[2 * step];
            var d = values[0] - values[3 * step];
            values[0] = a + b;
            values[step] = d + c;
            values[2 * step] = a - b;
            values[3 * step] = d - c;
        }
    }

    /// <summary>Quantises a DC coefficient after its second transform.</summary>
    public static int QuantiseDc(int value, int quantiser, bool isIntra)
    {
        var shift = 16 + quantiser / 6;
        var level = (int)((long)Math.Abs(value) * H264Tables.QuantiseFactors[quantiser % 6][0] + (1 << shift) / (isIntra ? 3 : 6) >> shift);
        return value < 0 ? -level : level;
    }

    public static int DequantiseLumaDc(int value, int quantiser)
    {
        var scaled = value * H264Tables.DequantiseFactors[quantiser % 6][0];
        return quantiser >= 12 ? scaled << quantiser / 6 - 2 : scaled + (1 << 1 - quantiser / 6) >> 2 - quantiser / 6;
    }

    /// <summary>Transforms the four DC coefficients of a chroma plane. A second call restores them, multiplied by 4.</summary>
    public static void Hadamard2x2(int* values)
    {
        int a = values[0], b = values[1], c = values[2], d = values[3];
        values[0] = a + b + c + d;
        values[1] = a - b + c - d;
        values[2] = a + b - c - d;
        values[3] = a - b - c + d;
    }

    public static int DequantiseChromaDc(int value, int quantiser) =>
        value * H264Tables.DequantiseFactors[quantiser % 6][0] << quantiser / 6 >> 1;
}
