using System.Numerics;

namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>The remainder of a division, with the sign of b.</summary>
    public static float nfmod(float a, float b) => a - MathF.Floor(a / b) * b;

    /// <summary>The nearest whole number. Halves are rounded away from zero.</summary>
    public static float Round(float f) => MathF.Round(f, MidpointRounding.AwayFromZero);

    public static int RoundToInt(float f) => (int)Round(f);

    /// <summary>Interpolates from a to b with a smooth start and end. x goes from 0 to 1.</summary>
    public static float SmoothStep(float a, float b, float x)
    {
        x = Math.Clamp(x, 0, 1);
        return a + (b - a) * x * x * (3 - 2 * x);
    }

    /// <summary>Rotates counter-clockwise.</summary>
    public static Vector2 Rotate(Vector2 v, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * (MathF.PI / 180));
        return new Vector2(v.X * cos - v.Y * sin, v.X * sin + v.Y * cos);
    }

    public static Vector2 RotatePoint(Vector2 center, Vector2 point, float angle) => center + Rotate(point - center, angle);
}
