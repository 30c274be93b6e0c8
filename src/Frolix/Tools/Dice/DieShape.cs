using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Frolix.Tools;

/// <summary>
/// The shape of a die with rounded edges, for the simulation and for drawing. The unit of length is its edge.
/// </summary>
static class DieShape
{
    public const float HalfEdge = .5f, RoundingRadius = .12f;

    /// <summary>The centres of the eight balls that round the corners.</summary>
    public static readonly Vector3[] Corners =
    [
        .. Enumerable.Range(0, 8)
            .Select(i => new Vector3((i & 1) * 2 - 1, (i >> 1 & 1) * 2 - 1, (i >> 2) * 2 - 1) * (HalfEdge - RoundingRadius)),
    ];

    public static readonly VertexSupportMap CollisionPoints = new([.. Corners.SelectMany(corner =>
    {
        var out3 = Vector3.Normalize(corner);
        var x = new Vector3(MathF.Sign(corner.X), 0, 0);
        var y = new Vector3(0, MathF.Sign(corner.Y), 0);
        var z = new Vector3(0, 0, MathF.Sign(corner.Z));
        return new[] { x, y, z, Vector3.Normalize(x + y), Vector3.Normalize(y + z), Vector3.Normalize(z + x), out3 }
            .Select(direction => (JVector)((corner + direction * RoundingRadius) * DiceTray.EdgeLength));
    })]);

    /// <summary>A face: its outward direction, and two directions along it. Across × Up = Out.</summary>
    public readonly record struct Face(int Value, Vector3 Out, Vector3 Across, Vector3 Up);

    /// <summary>Opposite faces add up to 7. 1, 2 and 3 run clockwise, as on dice from East Asia.</summary>
    public static readonly Face[] Faces =
    [
        new(1, Vector3.UnitZ, Vector3.UnitX, Vector3.UnitY), new(6, -Vector3.UnitZ, Vector3.UnitY, Vector3.UnitX),
        new(2, Vector3.UnitY, Vector3.UnitZ, Vector3.UnitX), new(5, -Vector3.UnitY, Vector3.UnitX, Vector3.UnitZ),
        new(3, Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ), new(4, -Vector3.UnitX, Vector3.UnitZ, Vector3.UnitY),
    ];

    /// <summary>The positions of the pips for each value.</summary>
    public static readonly Vector2[][] Pips =
    [
        [],
        [new(0, 0)],
        [new(-1, -1), new(1, 1)],
        [new(-1, -1), new(0, 0), new(1, 1)],
        [new(-1, -1), new(1, 1), new(-1, 1), new(1, -1)],
        [new(-1, -1), new(1, 1), new(-1, 1), new(1, -1), new(0, 0)],
        [new(-1, -1), new(1, 1), new(-1, 1), new(1, -1), new(-1, 0), new(1, 0)],
    ];

    /// <summary>The rounded surface as triangles: points, normals, and three indices for each triangle.</summary>
    public static readonly (Vector3[] Points, Vector3[] Normals, ushort[] Triangles) Surface = CreateSurface();

    static (Vector3[], Vector3[], ushort[]) CreateSurface()
    {
        // The points on a face, along both directions: half of the rounded edge, the flat part, and half of the opposite edge.
        float half = MathF.Tan(MathF.PI / 8);
        (float Side, float Lean)[] lines = [(-1, -1), (-1, -half), (-1, 0), (1, 0), (1, half), (1, 1)];
        List<Vector3> points = [], normals = [];
        List<ushort> triangles = [];
        foreach (var (_, o, across, up) in Faces)
        {
            var start = points.Count;
            foreach (var v in lines)
                foreach (var u in lines)
                {
                    var normal = Vector3.Normalize(o + across * u.Lean + up * v.Lean);
                    normals.Add(normal);
                    points.Add((o + across * u.Side + up * v.Side) * (HalfEdge - RoundingRadius) + normal * RoundingRadius);
                }

            for (var v = 0; v < lines.Length - 1; v++)
                for (var u = 0; u < lines.Length - 1; u++)
                {
                    var a = start + v * lines.Length + u;
                    int b = a + 1, c = a + lines.Length, d = c + 1;
                    foreach (var i in (ReadOnlySpan<int>)[a, b, d, a, d, c])
                        triangles.Add((ushort)i);
                }
        }
        return ([.. points], [.. normals], [.. triangles]);
    }
}
