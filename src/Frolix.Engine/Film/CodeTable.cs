/*
 * Holds each code twice: by value for Write, and for Read in an array indexed by the next
 * maxLength bits. Reading therefore takes one lookup instead of a bit-by-bit search.
 */
namespace Frolix.Engine;

/// <summary>A table of variable-length codes, for writing and reading.</summary>
sealed class CodeTable
{
    readonly byte[] lengths;
    readonly ushort[] codes;
    readonly (byte Value, byte Length)[] values;
    readonly int maxLength;

    /// <param name="entries">The codes as strings of 0 and 1, and their values.</param>
    public CodeTable(IEnumerable<(string Code, int Value)> entries)
    {
        (string Code, int Value)[] table = [.. entries];
        var count = table.Max(entry => entry.Value) + 1;
        lengths = new byte[count];
        codes = new ushort[count];
        maxLength = table.Max(entry => entry.Code.Length);
        values = new (byte, byte)[1 << maxLength];

        foreach (var (code, value) in table)
        {
            lengths[value] = (byte)code.Length;
            codes[value] = Convert.ToUInt16(code, 2);
            var unusedBits = maxLength - code.Length;
            // Fills each index that starts with this code. With a maxLength of 4, the code 01
            // takes the indexes 4 to 7. This works only if no code is the start of another, since
            // a later entry would overwrite an earlier one.
            values.AsSpan(codes[value] << unusedBits, 1 << unusedBits).Fill(((byte)value, (byte)code.Length));
        }
    }

    /// <param name="codes">The codes of the values 0, 1, 2 and so on.</param>
    public CodeTable(string codes) : this(codes.Split(' ').Select(static (code, value) => (code, value))) { }

    public void Write(BitWriter bits, int value) => bits.Write(codes[value], lengths[value]);

    public int Read(ref BitReader bits)
    {
        var (value, length) = values[bits.Peek(maxLength)];
        // A length of 0 marks bits that no code starts with.
        if (length == 0)
            throw new InvalidDataException("The film holds an unknown code.");
        bits.Skip(length);
        return value;
    }
}
