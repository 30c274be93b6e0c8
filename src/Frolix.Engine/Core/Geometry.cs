using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

static class Geometry
{
    public static SKRect Union(SKRect a, SKRect b) =>
        a.IsEmpty ? b
        : b.IsEmpty ? a
        : SKRect.Union(a, b);

    /// <summary>The smallest upright rectangle that contains the transformed rectangle.</summary>
    public static SKRect Transform(SKRect r, in Matrix3x2 m)
    {
        if (m.M12 == 0 && m.M21 == 0)
        {
            var x1 = r.Left * m.M11 + m.M31;
            var x2 = r.Right * m.M11 + m.M31;
            var y1 = r.Top * m.M22 + m.M32;
            var y2 = r.Bottom * m.M22 + m.M32;
            return new SKRect(Math.Min(x1, x2), Math.Min(y1, y2), Math.Max(x1, x2), Math.Max(y1, y2));
        }

        var topLeft = Vector2.Transform(new(r.Left, r.Top), m);
        var topRight = Vector2.Transform(new(r.Right, r.Top), m);
        var bottomLeft = Vector2.Transform(new(r.Left, r.Bottom), m);
        var bottomRight = Vector2.Transform(new(r.Right, r.Bottom), m);
        var min = Vector2.Min(Vector2.Min(topLeft, topRight), Vector2.Min(bottomLeft, bottomRight));
        var max = Vector2.Max(Vector2.Max(topLeft, topRight), Vector2.Max(bottomLeft, bottomRight));
        return new SKRect(min.X, min.Y, max.X, max.Y);
    }

    /// <summary>The larger of a transform's two scales.</summary>
    public static float ScaleOf(in Matrix3x2 m) =>
        MathF.Sqrt(Math.Max(m.M11 * m.M11 + m.M12 * m.M12, m.M21 * m.M21 + m.M22 * m.M22));

    public static bool Overlaps(in SKRect a, in SKRect b) =>
        a.Left < b.Right && b.Left < a.Right
        && a.Top < b.Bottom && b.Top < a.Bottom;
}
