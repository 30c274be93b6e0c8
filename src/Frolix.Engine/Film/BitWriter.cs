using System.Buffers.Binary;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>Writes bits, most significant first, into a buffer that grows.</summary>
sealed class BitWriter
{
    byte[] buffer = new byte[1 << 16];
    int free = 64;
    int length;
    ulong pending;

    public int Bits => length * 8 + 64 - free;

    public void Clear()
    {
        length = 0;
        free = 64;
        pending = 0;
    }

    /// <summary>Makes room: no other method looks for it.</summary>
    public void Reserve(int bytes)
    {
        if (length + bytes > buffer.Length)
            Array.Resize(ref buffer, Math.Max(buffer.Length * 2, length + bytes));
    }

    /// <param name="count">Up to 32.</param>
    public void Put(uint value, int count)
    {
        if (count < free)
        {
            free -= count;
            pending |= (ulong)value << free;
            return;
        }
        pending |= (ulong)value >> (count - free);
        BinaryPrimitives.WriteUInt64BigEndian(buffer.AsSpan(length), pending);
        length += 8;
        free += 64 - count;
        pending = free == 64 ? 0 : (ulong)value << free;
    }

    /// <summary>A number from 0, in the short form that favours small ones.</summary>
    public void Unsigned(int value)
    {
        var size = 31 - BitOperations.LeadingZeroCount((uint)value + 1);
        if (size > 15)
        {
            Put(0, size);
            Put((uint)value + 1, size + 1);
        }
        else
        {
            Put((uint)value + 1, 2 * size + 1);
        }
    }

    public void Signed(int value) => Unsigned(Fold(value));

    public static int LengthOfSigned(int value) => 2 * (31 - BitOperations.LeadingZeroCount((uint)Fold(value) + 1)) + 1;

    static int Fold(int value) => value > 0 ? 2 * value - 1 : -2 * value;

    /// <summary>
    /// Closes a unit of the stream, and appends it with its length in front.
    /// Bytes that would look like a unit's start are told apart.
    /// </summary>
    public void Finish(List<byte> to)
    {
        Reserve(16);
        Put(1, 1);
        var count = (Bits + 7) / 8;
        BinaryPrimitives.WriteUInt64BigEndian(buffer.AsSpan(length), pending);

        var start = to.Count;
        to.EnsureCapacity(start + count + count / 64 + 16);
        to.AddRange([0, 0, 0, 0]);
        var zeros = 0;
        foreach (var value in buffer.AsSpan(0, count))
        {
            if (zeros >= 2 && value <= 3)
            {
                to.Add(3);
                zeros = 0;
            }
            to.Add(value);
            zeros = value == 0 ? zeros + 1 : 0;
        }
        BinaryPrimitives.WriteInt32BigEndian(CollectionsMarshal.AsSpan(to)[start..], to.Count - start - 4);
    }
}
