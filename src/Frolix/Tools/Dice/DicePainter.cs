/*
 * Draws dice as flat meshes, using DiceCamera to project the rounded shape from DieShape.
 * DrawShadow spreads soft rings around a die's footprint on the floor, and DrawDie shades the
 * surface, drops the triangles that face away and lays the pips on the visible faces. Both write
 * into buffers that belong to the painter, so one instance can draw only one die at a time.
 * Outline also fills one of these buffers, and DrawDie relies on that.
 */
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>Draws dice and their shadows as a camera sees them.</summary>
sealed class DicePainter
{
    /// <summary>
    /// In die edges. The outermost pips reach .235 + .088 = .323 from the face's middle, which
    /// keeps them on the flat part that ends at .5 - .12 = .38.
    /// </summary>
    const float PipDistance = .235f, PipRadius = .088f, SinglePipRadius = .165f;

    static readonly SKColor LitColour = Colours.Rgb(0xFFFFFF), UnlitColour = Colours.Rgb(0xC9B793);
    static readonly SKColor RedPipColour = Colours.Rgb(0xE4402E);

    /// <summary>
    /// Points from the dice towards the light, so its dot product with a normal is largest where
    /// the surface faces the light.
    /// </summary>
    static readonly Vector3 LightDirection = Vector3.Normalize(new(-.45f, .2f, 1));

    /// <summary>The shift for each unit of height. It is subtracted, so that shadows fall away from the light.</summary>
    static readonly Vector2 ShadowShift = new(-.2f, .2f);

    /// <summary>
    /// Unit vectors 18 degrees apart, a full turn starting at +x.
    /// </summary>
    static readonly Vector2[] Directions =
    [
        .. Enumerable.Range(0, 20)
            .Select(i => MathF.SinCos(i * MathF.Tau / 20))
            .Select(a => new Vector2(a.Cos, a.Sin)),
    ];

    /// <summary>The shadow's strength at several distances from its core.</summary>
    static readonly (float Out, float Strength)[] ShadowRings = [(0, 1), (.45f, .5f), (1, .13f), (1.6f, 0)];

    /// <summary>
    /// Must stay below Directions and ShadowRings: static fields are initialised in textual order,
    /// and ConnectRings reads both.
    /// </summary>
    static readonly ushort[] ShadowTriangles = ConnectRings();

    /// <summary>
    /// The unscaled projection of the die that Outline handled last.
    /// </summary>
    readonly Vector2[] points = new Vector2[DieShape.Surface.Points.Length];
    /// <summary>
    /// Ring after ring, 20 points each: direction i of a ring is at ring * 20 + i.
    /// </summary>
    readonly Vector2[] shadowPoints = new Vector2[Directions.Length * ShadowRings.Length];
    readonly SKColor[] shadowColours = new SKColor[Directions.Length * ShadowRings.Length];
    readonly Vector2[] vertices = new Vector2[DieShape.Surface.Points.Length];
    readonly SKColor[] colours = new SKColor[DieShape.Surface.Points.Length];
    /// <summary>
    /// Sized for the whole surface. DrawDie fills only the front part with the triangles that face
    /// the camera.
    /// </summary>
    readonly ushort[] triangles = new ushort[DieShape.Surface.Triangles.Length];
    readonly ShadedMesh mesh = new();

    /// <summary>The outline of a die.</summary>
    public Vector2[] Outline(in DiceCamera camera, DiceComponent_Dice die)
    {
        for (var i = 0; i < points.Length; i++)
            points[i] = camera.Project(die.Position + Vector3.Transform(DieShape.Surface.Points[i], die.Orientation));
        // Hands over a copy, so that points keeps the order that the triangle indices refer to.
        return Hull.Around([.. points]);
    }

    /// <summary>Draws a shadow on the floor. The higher the die, the softer and paler its shadow.</summary>
    public void DrawShadow(Painter p, in DiceCamera camera, DiceComponent_Dice die)
    {
        Span<Vector2> corners = stackalloc Vector2[DieShape.Corners.Length];
        for (var i = 0; i < corners.Length; i++)
        {
            var corner = die.Position + Vector3.Transform(DieShape.Corners[i], die.Orientation);
            // A corner at height 1 casts its shadow .2 further right and .2 closer to the viewer.
            corners[i] = new Vector2(corner.X, corner.Y) - ShadowShift * corner.Z;
        }

        // Zero for a die that lies flat, where strength is .5 and softWidth .12. At height 2 they
        // are .25 and .44.
        var height = Math.Max(0, die.Position.Z - DieShape.HalfEdge);
        var strength = .5f / (1 + height * .5f);
        var softWidth = .12f + height * .16f;
        for (var i = 0; i < Directions.Length; i++)
        {
            var direction = Directions[i];
            // Finds the ball centre that lies farthest out in this direction. Moving on from it by
            // the rounding radius gives the edge of the rounded footprint, and neighbouring
            // directions that share a centre form an arc.
            var farthest = corners[0];
            foreach (var corner in corners)
                if (Vector2.Dot(corner, direction) > Vector2.Dot(farthest, direction))
                    farthest = corner;

            for (var ring = 0; ring < ShadowRings.Length; ring++)
            {
                var n = ring * Directions.Length + i;
                shadowPoints[n] = camera.Project(
                    new(farthest + direction * (DieShape.RoundingRadius + softWidth * ShadowRings[ring].Out), 0));
                shadowColours[n] = p.ShownColourOf(Colours.Fade(Theme.Shade, strength * ShadowRings[ring].Strength));
            }
        }
        // Needs no clipping outline, because the outermost ring has strength 0.
        mesh.Draw(p, shadowPoints, shadowColours, ShadowTriangles, null);
    }

    /// <summary>
    /// Builds the indices for the shadow's points: a fan that fills the innermost ring, then two
    /// triangles for each gap between neighbouring rings.
    /// </summary>
    static ushort[] ConnectRings()
    {
        List<ushort> triangles = [];
        for (var i = 0; i < Directions.Length; i++)
        {
            // The modulo closes the ring: for i = 19, b is 0.
            int a = i, b = (i + 1) % Directions.Length;
            // The fan starts at point 0, which works because the footprint is convex. The first
            // and last triangles use that point twice and have no area.
            Add(0, a, b);
            for (var ring = 1; ring < ShadowRings.Length; ring++, a += Directions.Length, b += Directions.Length)
            {
                // For i = 0 and ring = 1 this adds (0, 20, 1) and (1, 20, 21).
                Add(a, a + Directions.Length, b);
                Add(b, a + Directions.Length, b + Directions.Length);
            }
        }
        return [.. triangles];

        void Add(int a, int b, int c) => triangles.AddRange([(ushort)a, (ushort)b, (ushort)c]);
    }

    public void DrawDie(Painter p, in DiceCamera camera, DiceComponent_Dice die)
    {
        var (surface, normals, corners) = DieShape.Surface;
        // Must run before the loops below, because it fills points for this die. A locked die's
        // stroke is drawn before the die, which then covers its inner half.
        using var outline = Hull.Path(Outline(camera, die));
        if (die.locked)
            p.Canvas.DrawPath(outline, p.StrokePaint(Theme.Yolk, 20));

        var middle = camera.Project(die.Position);
        for (var i = 0; i < surface.Length; i++)
        {
            // Slightly larger than the outline, which clips the die.
            vertices[i] = middle + (points[i] - middle) * 1.015f;
            // The normal turns with the die while the light stays fixed. A dot product of -.45
            // maps to 0, the unlit end, and .85 to 1.
            var light = Vector3.Dot(Vector3.Transform(normals[i], die.Orientation), LightDirection);
            colours[i] = p.ShownColourOf(Colours.Mix(UnlitColour, LitColour, (light + .45f) / 1.3f));
        }

        // Keeps only triangles that face the camera. The die is convex, so these don't overlap and
        // need no sorting by depth.
        var used = 0;
        for (var i = 0; i < corners.Length; i += 3)
        {
            // Corners run anticlockwise seen from outside. With y pointing down, a visible
            // triangle therefore has a negative cross product; zero means edge-on.
            var a = points[corners[i]];
            var ab = points[corners[i + 1]] - a;
            var ac = points[corners[i + 2]] - a;
            if (ab.X * ac.Y - ab.Y * ac.X >= 0)
                continue;
            triangles[used++] = corners[i];
            triangles[used++] = corners[i + 1];
            triangles[used++] = corners[i + 2];
        }

        // Only the first used indices belong to this die; the rest may be left from an earlier
        // one.
        mesh.Draw(p, vertices, colours, triangles.AsSpan(0, used), outline);
        foreach (var face in DieShape.Faces)
            DrawPips(p, camera, die, face);
    }

    static void DrawPips(Painter p, in DiceCamera camera, DiceComponent_Dice die, in DieShape.Face face)
    {
        var outward = Vector3.Transform(face.Out, die.Orientation);
        var middle = die.Position + outward * DieShape.HalfEdge;
        // Tests whether the eye is in front of the face's plane. The view direction alone would be
        // wrong for some steep faces, because of the perspective.
        if (Vector3.Dot(outward, DiceCamera.Eye - middle) <= 0)
            return;

        var across = Vector3.Transform(face.Across, die.Orientation);
        var up = Vector3.Transform(face.Up, die.Orientation);
        var count = p.Canvas.Save();
        // From here on, one unit is a die's edge and the origin is the face's middle, so round
        // dots get the right perspective.
        p.Canvas.Concat(camera.CreatePlaneMatrix(middle, across, up));

        var colour = face.Value is 1 or 4 ? RedPipColour : Theme.Ink;
        var radius = face.Value == 1 ? SinglePipRadius : PipRadius;
        // Pips are hollow, so the light reaches their far edge.
        var farEdgeColour = Colours.Mix(colour, LitColour, .42f);
        // Moves the inner dot towards the light, which leaves a bright rim on the far side. With
        // the light straight above the face, the shift is zero.
        var shift = new Vector2(Vector3.Dot(LightDirection, across), Vector3.Dot(LightDirection, up)) * (radius * .2f);
        foreach (var pip in DieShape.Pips[face.Value])
        {
            var position = pip * PipDistance;
            p.Dot(position.X, position.Y, radius, farEdgeColour);
            p.Dot(position.X + shift.X, position.Y + shift.Y, radius * .94f, colour);
        }
        p.Canvas.RestoreToCount(count);
    }
}
