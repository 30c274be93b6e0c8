using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>Draws dice and their shadows as a camera sees them.</summary>
sealed class DicePainter
{
    const float PipSpread = .235f, PipRadius = .088f, SinglePip = .165f;

    static readonly SKColor Lit = Colours.Rgb(0xFFFFFF), Dim = Colours.Rgb(0xC9B793), RedPip = Colours.Rgb(0xE4402E);

    static readonly Vector3 Light = Vector3.Normalize(new(-.45f, .2f, 1));

    /// <summary>How far a shadow moves against its light for each unit of height.</summary>
    static readonly Vector2 Above = new(-.2f, .2f);

    static readonly Vector2[] Ways =
    [
        .. Enumerable.Range(0, 20)
            .Select(i => MathF.SinCos(i * MathF.Tau / 20))
            .Select(a => new Vector2(a.Cos, a.Sin)),
    ];

    /// <summary>A shadow's strength on its way out, from inside its edge.</summary>
    static readonly (float Out, float Strength)[] Rings = [(0, 1), (.45f, .5f), (1, .13f), (1.6f, 0)];

    static readonly ushort[] ShadowTriangles = ConnectRings();

    readonly Vector2[] points = new Vector2[DieShape.Surface.Points.Length];
    readonly Vector2[] shadow = new Vector2[Ways.Length * Rings.Length];
    readonly SKColor[] shades = new SKColor[Ways.Length * Rings.Length];
    readonly Vector2[] places = new Vector2[DieShape.Surface.Points.Length];
    readonly SKColor[] colours = new SKColor[DieShape.Surface.Points.Length];
    readonly ushort[] triangles = new ushort[DieShape.Surface.Triangles.Length];
    readonly ShadedMesh mesh = new();

    /// <summary>The outline of a die.</summary>
    public Vector2[] Outline(in DiceCamera camera, DiceComponent_Dice die)
    {
        for (var i = 0; i < points.Length; i++)
            points[i] = camera.Project(die.Position + Vector3.Transform(DieShape.Surface.Points[i], die.Orientation));
        return Hull.Around([.. points]);
    }

    /// <summary>A shadow on the floor, softer and paler the higher the die is.</summary>
    public void Shadow(Painter p, in DiceCamera camera, DiceComponent_Dice die)
    {
        Span<Vector2> balls = stackalloc Vector2[DieShape.Corners.Length];
        for (var i = 0; i < balls.Length; i++)
        {
            var ball = die.Position + Vector3.Transform(DieShape.Corners[i], die.Orientation);
            balls[i] = new Vector2(ball.X, ball.Y) - Above * ball.Z;
        }

        var height = Math.Max(0, die.Position.Z - DieShape.Half);
        var strength = .5f / (1 + height * .5f);
        var soft = .12f + height * .16f;
        for (var i = 0; i < Ways.Length; i++)
        {
            var way = Ways[i];
            var edge = balls[0];
            foreach (var ball in balls)
                if (Vector2.Dot(ball, way) > Vector2.Dot(edge, way))
                    edge = ball;

            for (var ring = 0; ring < Rings.Length; ring++)
            {
                var n = ring * Ways.Length + i;
                shadow[n] = camera.Project(new(edge + way * (DieShape.Round + soft * Rings[ring].Out), 0));
                shades[n] = p.Shown(Colours.Fade(Theme.Shade, strength * Rings[ring].Strength));
            }
        }
        mesh.Draw(p, shadow, shades, ShadowTriangles, null);
    }

    static ushort[] ConnectRings()
    {
        List<ushort> triangles = [];
        for (var i = 0; i < Ways.Length; i++)
        {
            int a = i, b = (i + 1) % Ways.Length;
            Add(0, a, b);
            for (var ring = 1; ring < Rings.Length; ring++, a += Ways.Length, b += Ways.Length)
            {
                Add(a, a + Ways.Length, b);
                Add(b, a + Ways.Length, b + Ways.Length);
            }
        }
        return [.. triangles];

        void Add(int a, int b, int c) => triangles.AddRange([(ushort)a, (ushort)b, (ushort)c]);
    }

    public void Die(Painter p, in DiceCamera camera, DiceComponent_Dice die)
    {
        var (surface, normals, corners) = DieShape.Surface;
        using var outline = Hull.Path(Outline(camera, die));
        if (die.locked)
            p.Canvas.DrawPath(outline, p.Line(Theme.Yolk, 20));

        var middle = camera.Project(die.Position);
        for (var i = 0; i < surface.Length; i++)
        {
            // A little larger than the outline, which cuts it.
            places[i] = middle + (points[i] - middle) * 1.015f;
            var light = Vector3.Dot(Vector3.Transform(normals[i], die.Orientation), Light);
            colours[i] = p.Shown(Colours.Mix(Dim, Lit, (light + .45f) / 1.3f));
        }

        var used = 0;
        for (var i = 0; i < corners.Length; i += 3)
        {
            var a = points[corners[i]];
            var ab = points[corners[i + 1]] - a;
            var ac = points[corners[i + 2]] - a;
            if (ab.X * ac.Y - ab.Y * ac.X >= 0)
                continue;
            triangles[used++] = corners[i];
            triangles[used++] = corners[i + 1];
            triangles[used++] = corners[i + 2];
        }

        mesh.Draw(p, places, colours, triangles.AsSpan(0, used), outline);
        foreach (var face in DieShape.Faces)
            Pips(p, camera, die, face);
    }

    static void Pips(Painter p, in DiceCamera camera, DiceComponent_Dice die, in DieShape.Face face)
    {
        var outward = Vector3.Transform(face.Out, die.Orientation);
        var middle = die.Position + outward * DieShape.Half;
        if (Vector3.Dot(outward, DiceCamera.Eye - middle) <= 0)
            return;

        var across = Vector3.Transform(face.Across, die.Orientation);
        var up = Vector3.Transform(face.Up, die.Orientation);
        var count = p.Canvas.Save();
        p.Canvas.Concat(camera.Plane(middle, across, up));

        var colour = face.Value is 1 or 4 ? RedPip : Theme.Ink;
        var radius = face.Value == 1 ? SinglePip : PipRadius;
        // Pips are hollows: the light catches their far edge.
        var edge = Colours.Mix(colour, Lit, .42f);
        var shade = new Vector2(Vector3.Dot(Light, across), Vector3.Dot(Light, up)) * (radius * .2f);
        foreach (var pip in DieShape.Pips[face.Value])
        {
            var at = pip * PipSpread;
            p.Dot(at.X, at.Y, radius, edge);
            p.Dot(at.X + shade.X, at.Y + shade.Y, radius * .94f, colour);
        }
        p.Canvas.RestoreToCount(count);
    }
}
