/*
 * Removes the emulation prevention bytes once, in the constructor, and then reads from that copy,
 * most significant bit first. The other reads build on Peek, which looks ahead, and Skip, which
 * moves on and checks for the end. As a mutable struct it must be passed by reference, or the
 * caller's position stays behind.
 */
using System.Buffers.Binary;
using System.Numerics;

namespace Frolix.Engine;

/// <summary>Reads the bits of an H.264 NAL unit. Throws an exception at the end of the unit.</summary>
struct BitReader
{
    /// <summary>
    /// Lets Peek load eight bytes at once even near the end. Skip checks against the real length,
    /// so padding never counts as data.
    /// </summary>
    const int PaddingBytes = 8;

    readonly byte[] data;
    readonly int length;
    int position;

    /// <param name="unit">The bytes from the file, including emulation prevention bytes.</param>
    public BitReader(ReadOnlySpan<byte> unit)
    {
        data = new byte[unit.Length + PaddingBytes];
        var zeros = 0;
        foreach (var value in unit)
        {
            // The bytes 0 0 3 1 become 0 0 1.
            if (zeros >= 2 && value == 3)
            {
                zeros = 0;
                continue;
            }
            data[length++] = value;
            zeros = value == 0 ? zeros + 1 : 0;
        }
    }

    public readonly uint Peek(int count)
    {
        var firstByte = position >> 3;
        var nextBits = firstByte + 8 <= data.Length ? BinaryPrimitives.ReadUInt64BigEndian(data.AsSpan(firstByte)) : 0;
        // A shift by 64 would leave the value unchanged in C#, so a count of 0 is handled
        // separately.
        return count == 0 ? 0 : (uint)(nextBits << (position & 7) >> (64 - count));
    }

    public void Skip(int count)
    {
        position += count;
        if (position > length * 8)
            throw new InvalidDataException("A unit of the film ends too early.");
    }

    public uint Read(int count)
    {
        var value = Peek(count);
        Skip(count);
        return value;
    }

    public int ReadUnsigned()
    {
        // For the bits 00101 there are two zeros, then 101 is read as 5, which gives 4.
        var zeros = BitOperations.LeadingZeroCount(Peek(32));
        if (zeros > 24)
            throw new InvalidDataException("A number in the film is too large.");
        Skip(zeros);
        return (int)Read(zeros + 1) - 1;
    }

    public int ReadSigned()
    {
        var value = ReadUnsigned();
        // The numbers 1, 2, 3, 4 become 1, -1, 2, -2.
        return (value & 1) != 0 ? (value + 1) / 2 : -value / 2;
    }
}
