using System.Buffers.Binary;
using System.Security.Cryptography;

namespace Frolix.Framework;

/// <summary>
/// Random numbers that are the same for the same seed on every device and .NET version. The algorithm is SplitMix64.
/// </summary>
public sealed class RandomGenerator(ulong seed)
{
    ulong state = seed;

    /// <summary>Takes a random seed from the system.</summary>
    public RandomGenerator() : this(ReadEntropy())
    {
    }

    public void Seed(ulong seed) => state = seed;

    /// <summary>Takes a new random seed from the system.</summary>
    public void Seed() => state = ReadEntropy();

    /// <summary>A random whole number from min to max - 1. All numbers are equally likely.</summary>
    public int Next(int min, int max)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual(min, max);
        var range = (ulong)((long)max - min);
        // The possible values aren't a multiple of the range. Without discarding the rest, lower numbers would be more likely.
        var surplus = (ulong.MaxValue % range + 1) % range;
        ulong number;
        do
            number = Next();
        while (number > ulong.MaxValue - surplus);
        return (int)(min + (long)(number % range));
    }

    /// <summary>A random number from min to max, both included.</summary>
    public float Next(float min, float max) => min + (max - min) * ((Next() >> 40) / (float)0xFFFFFF);

    ulong Next()
    {
        state += 0x9E3779B97F4A7C15;
        var mixed = state;
        mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EB;
        return mixed ^ (mixed >> 31);
    }

    static ulong ReadEntropy() => BinaryPrimitives.ReadUInt64LittleEndian(RandomNumberGenerator.GetBytes(8));
}
