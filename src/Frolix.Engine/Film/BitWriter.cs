using System.Buffers.Binary;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>Writes bits into a growing buffer, the most significant bit first.</summary>
sealed class BitWriter
{
    byte[] buffer = new byte[1 << 16];
    int freeBits = 64;
    int length;
    ulong pending;

    public int BitCount => length * 8 + 64 - freeBits;

    public void Clear()
    {
        length = 0;
        freeBits = 64;
        pending = 0;
    }

    /// <summary>Makes space for this many bytes. <see cref="Write"/> doesn't check whether there is enough.</summary>
    public void Reserve(int bytes)
    {
        if (length + bytes > buffer.Length)
            Array.Resize(ref buffer, Math.Max(buffer.Length * 2, length + bytes));
    }

    /// <param name="count">At most 32 bits.</param>
    public void Write(uint value, int count)
    {
        if (count < freeBits)
        {
            freeBits -= count;
            pending |= (ulong)value << freeBits;
            return;
        }
        pending |= (ulong)value >> (count - freeBits);
        BinaryPrimitives.WriteUInt64BigEndian(buffer.AsSpan(length), pending);
        length += 8;
        freeBits += 64 - count;
        pending = freeBits == 64 ? 0 : (ulong)value << freeBits;
    }

    /// <summary>Writes an exponential Golomb code, which is short for small numbers. The number must not be negative.</summary>
    public void WriteUnsigned(int value)
    {
        var size = 31 - BitOperations.LeadingZeroCount((uint)value + 1);
        if (size > 15)
        {
            Write(0, size);
            Write((uint)value + 1, size + 1);
        }
        else
        {
            Write((uint)value + 1, 2 * size + 1);
        }
    }

    public void WriteSigned(int value) => WriteUnsigned(ToUnsigned(value));

    public static int LengthOfSigned(int value) => 2 * (31 - BitOperations.LeadingZeroCount((uint)ToUnsigned(value) + 1)) + 1;

    static int ToUnsigned(int value) => value > 0 ? 2 * value - 1 : -2 * value;

    /// <summary>
    /// Ends a NAL unit, and appends its length and its bytes to the output.
    /// Adds emulation prevention bytes where necessary.
    /// </summary>
    public void FinishUnit(List<byte> output)
    {
        Reserve(16);
        Write(1, 1);
        var count = (BitCount + 7) / 8;
        BinaryPrimitives.WriteUInt64BigEndian(buffer.AsSpan(length), pending);

        var start = output.Count;
        output.EnsureCapacity(start + count + count / 64 + 16);
        output.AddRange([0, 0, 0, 0]);
        var zeros = 0;
        foreach (var value in buffer.AsSpan(0, count))
        {
            if (zeros >= 2 && value <= 3)
            {
                output.Add(3);
                zeros = 0;
            }
            output.Add(value);
            zeros = value == 0 ? zeros + 1 : 0;
        }
        BinaryPrimitives.WriteInt32BigEndian(CollectionsMarshal.AsSpan(output)[start..], output.Count - start - 4);
    }
}
