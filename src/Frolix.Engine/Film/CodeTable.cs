namespace Frolix.Engine;

/// <summary>A table of codes of different lengths, for both directions.</summary>
sealed class CodeTable
{
    readonly byte[] lengths;
    readonly ushort[] codes;
    readonly (byte Value, byte Length)[] values;
    readonly int longest;

    /// <param name="all">Codes as strings of 0 and 1, with what they mean.</param>
    public CodeTable(IEnumerable<(string Code, int Value)> all)
    {
        (string Code, int Value)[] table = [.. all];
        var count = table.Max(entry => entry.Value) + 1;
        lengths = new byte[count];
        codes = new ushort[count];
        longest = table.Max(entry => entry.Code.Length);
        values = new (byte, byte)[1 << longest];

        foreach (var (code, value) in table)
        {
            lengths[value] = (byte)code.Length;
            codes[value] = Convert.ToUInt16(code, 2);
            var rest = longest - code.Length;
            values.AsSpan(codes[value] << rest, 1 << rest).Fill(((byte)value, (byte)code.Length));
        }
    }

    /// <param name="codes">Those of 0, 1, 2 and so on.</param>
    public CodeTable(string codes) : this(codes.Split(' ').Select(static (code, value) => (code, value))) { }

    public void Write(BitWriter bits, int value) => bits.Put(codes[value], lengths[value]);

    public int Read(ref BitReader bits)
    {
        var (value, length) = values[bits.Peek(longest)];
        if (length == 0)
            throw new InvalidDataException("The film holds an unknown code.");
        bits.Skip(length);
        return value;
    }
}
