using System.Numerics;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>The convex hull of points.</summary>
static class Hull
{
    /// <summary>The corners of the hull in order. Sorts the points that are passed in.</summary>
    public static Vector2[] Around(Span<Vector2> points)
    {
        points.Sort(static (a, b) => a.X != b.X ? a.X.CompareTo(b.X) : a.Y.CompareTo(b.Y));
        var hull = new Vector2[points.Length * 2];
        var count = 0;
        foreach (var p in points)
            Add(p, 2);
        var lower = count + 1;
        for (var i = points.Length - 2; i >= 0; i--)
            Add(points[i], lower);
        return hull[..(count - 1)];

        void Add(Vector2 p, int minCount)
        {
            while (count >= minCount && Turn(hull[count - 2], hull[count - 1], p) <= 0)
                count--;
            hull[count++] = p;
        }
    }

    static float Turn(Vector2 a, Vector2 b, Vector2 c) => (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);

    /// <summary>Whether a point is inside the hull, or outside by no more than the margin.</summary>
    public static bool Contains(ReadOnlySpan<Vector2> hull, Vector2 point, float margin)
    {
        for (var i = 0; i < hull.Length; i++)
        {
            var a = hull[i];
            var b = hull[(i + 1) % hull.Length];
            if (Turn(a, b, point) < -margin * Vector2.Distance(a, b))
                return false;
        }
        return hull.Length > 2;
    }

    public static SKPath Path(ReadOnlySpan<Vector2> hull)
    {
        using var path = new SKPathBuilder();
        path.MoveTo(hull[0].X, hull[0].Y);
        foreach (var p in hull[1..])
            path.LineTo(p.X, p.Y);
        path.Close();
        return path.Detach();
    }
}
