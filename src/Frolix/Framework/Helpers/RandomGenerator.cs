using System.Buffers.Binary;
using System.Security.Cryptography;

namespace Frolix.Framework;

/// <summary>
/// A sequence of chance that is the same for a seed on every device and runtime.
/// The state moves on by a fixed step and is then mixed (SplitMix64).
/// </summary>
public sealed class RandomGenerator(ulong seed)
{
    ulong state = seed;

    /// <summary>Starts from the system's entropy.</summary>
    public RandomGenerator() : this(ReadEntropy())
    {
    }

    public void Seed(ulong seed) => state = seed;

    /// <summary>Starts again from the system's entropy.</summary>
    public void Seed() => state = ReadEntropy();

    /// <summary>A whole number from min up to, but not including, max; each as likely as the others.</summary>
    public int Next(int min, int max)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual(min, max);
        var range = (ulong)((long)max - min);
        // Draws from the incomplete last round of the range would favour the lower numbers.
        var surplus = (ulong.MaxValue % range + 1) % range;
        ulong number;
        do
            number = Next();
        while (number > ulong.MaxValue - surplus);
        return (int)(min + (long)(number % range));
    }

    /// <summary>A number from min to max, both included.</summary>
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
