namespace Frolix.Engine;

/// <summary>The constants of H.264 for writing and reading. The codes are strings of bits, as in the standard.</summary>
static class H264Tables
{
    public const int MaxQuantiser = 51;

    /// <summary>The order in which the 16 coefficients of a 4 × 4 block are written.</summary>
    public static readonly byte[] ZigZag = [0, 1, 4, 8, 5, 2, 3, 6, 9, 12, 13, 10, 7, 11, 14, 15];

    /// <summary>The positions of the 16 luma blocks in a macroblock, in the order in which they are written.</summary>
    public static readonly byte[]
        BlockX = [0, 1, 0, 1, 2, 3, 2, 3, 0, 1, 0, 1, 2, 3, 2, 3],
        BlockY = [0, 0, 1, 1, 0, 0, 1, 1, 2, 2, 3, 3, 2, 2, 3, 3];

    /// <summary>The quantiser for chroma, by the quantiser for luma.</summary>
    public static readonly byte[] ChromaQuantiser =
        [.. Enumerable.Range(0, 30).Select(static i => (byte)i), 29, 30, 31, 32, 32, 33, 34, 34, 35, 35, 36, 36, 37, 37, 37, 38, 38, 38, 39, 39, 39, 39];

    /// <summary>
    /// The factors for quantising and dequantising a coefficient:
    /// by the quantiser modulo 6, then by the position in the block.
    /// </summary>
    public static readonly int[][]
        QuantiseFactors = ExpandFactors([13107, 5243, 8066], [11916, 4660, 7490], [10082, 4194, 6554], [9362, 3647, 5825], [8192, 3355, 5243], [7282, 2893, 4559]),
        DequantiseFactors = ExpandFactors([10, 16, 13], [11, 18, 14], [13, 20, 16], [14, 23, 18], [16, 25, 20], [18, 29, 23]);

    /// <summary>
    /// The coded block patterns by their number in the file, and the numbers by pattern.
    /// A pattern tells which blocks of an inter macroblock have coefficients.
    /// </summary>
    public static readonly byte[]
        CodedBlockPatterns = [0, 16, 1, 2, 4, 8, 32, 3, 5, 10, 12, 15, 47, 7, 11, 13, 14, 6, 9, 31, 35, 37, 42, 44, 33, 34, 36, 40, 39, 43, 45, 46, 17, 18, 20, 24, 19, 21, 26, 28, 23, 27, 29, 30, 22, 25, 38, 41],
        CodedBlockPatternNumbers =
            [.. Enumerable.Range(0, 48).Select(static pattern => (byte)Array.IndexOf(CodedBlockPatterns!, (byte)pattern))];

    /// <summary>The index in <see cref="CoefficientTokens"/> for the DC coefficients of chroma.</summary>
    public const int ChromaDcTable = 4;

    /// <summary>
    /// The codes for a block's number of coefficients (times 4) plus its number of trailing ones.
    /// A trailing one is a last coefficient of 1 or -1. The neighbouring blocks determine the table.
    /// </summary>
    public static readonly CodeTable[] CoefficientTokens =
    [
        CreateTokenTable(
            "1/000101 01/00000111 000100 001/000000111 00000110 0000101 00011/0000000111 000000110 00000101 000011/00000000111 0000000110 000000101 0000100/" +
            "0000000001111 00000000110 0000000101 00000100/0000000001011 0000000001110 00000000101 000000100/0000000001000 0000000001010 0000000001101 0000000100/" +
            "00000000001111 00000000001110 0000000001001 00000000100/00000000001011 00000000001010 00000000001101 0000000001100/000000000001111 000000000001110 00000000001001 00000000001100/" +
            "000000000001011 000000000001010 000000000001101 00000000001000/0000000000001111 000000000000001 000000000001001 000000000001100/0000000000001011 0000000000001110 0000000000001101 000000000001000/" +
            "0000000000000111 0000000000001010 0000000000001001 0000000000001100/0000000000000100 0000000000000110 0000000000000101 0000000000001000"),
        CreateTokenTable(
            "11/001011 10/000111 00111 011/0000111 001010 001001 0101/00000111 000110 000101 0100/00000100 0000110 0000101 00110/" +
            "000000111 00000110 00000101 001000/00000001111 000000110 000000101 000100/00000001011 00000001110 00000001101 0000100/" +
            "000000001111 00000001010 00000001001 000000100/000000001011 000000001110 000000001101 00000001100/000000001000 000000001010 000000001001 00000001000/" +
            "0000000001111 0000000001110 0000000001101 000000001100/0000000001011 0000000001010 0000000001001 0000000001100/0000000000111 00000000001011 0000000000110 0000000001000/" +
            "00000000001001 00000000001000 00000000001010 0000000000001/00000000000111 00000000000110 00000000000101 00000000000100"),
        CreateTokenTable(
            "1111/001111 1110/001011 01111 1101/001000 01100 01110 1100/0001111 01010 01011 1011/0001011 01000 01001 1010/0001001 001110 001101 1001/0001000 001010 001001 1000/" +
            "00001111 0001110 0001101 01101/00001011 00001110 0001010 001100/000001111 00001010 00001101 0001100/000001011 000001110 00001001 00001100/" +
            "000001000 000001010 000001101 00001000/0000001101 000000111 000001001 000001100/0000001001 0000001100 0000001011 0000001010/" +
            "0000000101 0000001000 0000000111 0000000110/0000000001 0000000100 0000000011 0000000010"),
        new(Enumerable.Range(0, 64)
            .Where(static code => code == 3 || (code & 3) <= (code >> 2) + 1)
            .Select(static code => (Convert.ToString(code, 2).PadLeft(6, '0'), code == 3 ? 0 : ((code >> 2) + 1) * 4 + (code & 3)))),
        CreateTokenTable(
            "01/000111 1/000100 000110 001/000011 0000011 0000010 000101/000010 00000011 00000010 0000000"),
    ];

    /// <summary>
    /// The codes for the number of zeros before a block's last coefficient, by the number of coefficients.
    /// Index 0 is unused.
    /// </summary>
    public static readonly CodeTable[]
        TotalZeros =
        [
            new("1"),
            new("1 011 010 0011 0010 00011 00010 000011 000010 0000011 0000010 00000011 00000010 000000011 000000010 000000001"),
            new("111 110 101 100 011 0101 0100 0011 0010 00011 00010 000011 000010 000001 000000"),
            new("0101 111 110 101 0100 0011 100 011 0010 00011 00010 000001 00001 000000"),
            new("00011 111 0101 0100 110 101 100 0011 011 0010 00010 00001 00000"),
            new("0101 0100 0011 111 110 101 100 011 0010 00001 0001 00000"),
            new("000001 00001 111 110 101 100 011 010 0001 001 000000"),
            new("000001 00001 101 100 011 11 010 0001 001 000000"),
            new("000001 0001 00001 011 11 10 010 001 000000"),
            new("000001 000000 0001 11 10 001 01 00001"),
            new("00001 00000 001 11 10 01 0001"),
            new("0000 0001 001 010 1 011"),
            new("0000 0001 01 1 001"),
            new("000 001 1 01"),
            new("00 01 1"),
            new("0 1"),
        ],
        ChromaTotalZeros = [new("1"), new("1 01 001 000"), new("1 01 00"), new("1 0")];

    /// <summary>
    /// The codes for the number of zeros directly before a coefficient, by the number of remaining zeros.
    /// Index 7 is for 7 or more.
    /// </summary>
    public static readonly CodeTable[] ZerosBefore =
    [
        new("1"),
        new("1 0"),
        new("1 01 00"),
        new("11 10 01 00"),
        new("11 10 01 001 000"),
        new("11 10 011 010 001 000"),
        new("11 000 001 011 010 101 100"),
        new("111 110 101 100 011 010 001 0001 00001 000001 0000001 00000001 000000001 0000000001 00000000001"),
    ];

    static int[][] ExpandFactors(params int[][] rows)
    {
        return [.. rows.Select(static row => Enumerable.Range(0, 16).Select(i => FactorAt(i, row)).ToArray())];

        static int FactorAt(int i, int[] row) => (i & 1, i >> 2 & 1) switch
        {
            (0, 0) => row[0],
            (1, 1) => row[1],
            _ => row[2],
        };
    }

    /// <summary>The tables for the number of zeros that belong to a table of <see cref="CoefficientTokens"/>.</summary>
    public static CodeTable[] TotalZerosFor(int table) => table == ChromaDcTable ? ChromaTotalZeros : TotalZeros;

    /// <param name="codes">One group for each number of coefficients, with one code for each number of trailing ones.</param>
    static CodeTable CreateTokenTable(string codes) =>
        new(codes.Split('/').SelectMany(static (row, count) => row.Split(' ').Select((code, ones) => (code, count * 4 + ones))));
}
