using System.Numerics;

namespace Frolix.Framework;

/// <summary>A range of numbers, and the last number that was drawn from it.</summary>
public sealed class Range_Float(float from, float to)
{
    public float from = from, to = to;
    public float current;

    public Range_Float() : this(0, 0)
    {
    }

    /// <summary>Draws a random number from the range and saves it in <see cref="current"/>.</summary>
    public float Randomize() => current = JUtils.Random.Next(from, to);

    public float Clamp(float i) => Math.Clamp(i, from, to);

    /// <summary>Interpolates between the ends. f is limited to 0 to 1.</summary>
    public float Lerp(float f) => float.Lerp(from, to, Math.Clamp(f, 0, 1));

    public bool IsBetween(float i) => from <= i && i <= to;

    /// <summary>
    /// The position of a value in the range: 0 at the start, 1 at the end.
    /// Values outside the range give less than 0 or more than 1.
    /// </summary>
    public float Map(float f) => (f - from) / (to - from);
}

/// <summary>A range of whole numbers. Both ends are included.</summary>
public sealed class Range_Int(int from_inclusive, int to_inclusive)
{
    public int from = from_inclusive, to = to_inclusive;
    public int current;

    public Range_Int() : this(0, 0)
    {
    }

    public int Randomize() => current = JUtils.Random.Next(from, to + 1);

    public int Clamp(int i) => Math.Clamp(i, from, to);

    public bool IsBetween(int i) => from <= i && i <= to;
}

/// <summary>A range of vectors. Each axis has a separate range.</summary>
public sealed class Range_Vector3(Vector3 from, Vector3 to)
{
    public Vector3 from = from, to = to;
    public Vector3 current;

    public Range_Vector3() : this(default, default)
    {
    }

    public Vector3 Randomize()
    {
        var x = JUtils.Random.Next(from.X, to.X);
        var y = JUtils.Random.Next(from.Y, to.Y);
        var z = JUtils.Random.Next(from.Z, to.Z);
        current = new Vector3(x, y, z);
        return current;
    }

    public Vector3 Clamp(Vector3 v) => Vector3.Clamp(v, from, to);

    public Vector3 Lerp(float f) => Vector3.Lerp(from, to, Math.Clamp(f, 0, 1));
}
