using System.Numerics;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>
/// A camera that looks down into the tray from the front.
/// Converts points in the tray to points in a widget, with y pointing down.
/// </summary>
readonly struct DiceCamera
{
    const float Distance = 17, TiltAngle = .42f;

    static readonly Vector3 Right = Vector3.UnitX;
    static readonly Vector3 Forward = new(0, MathF.Sin(TiltAngle), -MathF.Cos(TiltAngle));
    static readonly Vector3 Down = new(0, -MathF.Cos(TiltAngle), -MathF.Sin(TiltAngle));
    public static readonly Vector3 Eye = -Forward * Distance;

    readonly float zoom;
    readonly Vector2 middle;

    /// <summary>Creates a camera that shows these points as large as the area allows.</summary>
    public DiceCamera(SKRect area, ReadOnlySpan<Vector3> points)
    {
        zoom = 1;
        middle = Vector2.Zero;
        Vector2 min = new(float.MaxValue), max = new(float.MinValue);
        foreach (var point in points)
        {
            var projected = Project(point);
            min = Vector2.Min(min, projected);
            max = Vector2.Max(max, projected);
        }
        zoom = Math.Min(area.Width / (max.X - min.X), area.Height / (max.Y - min.Y));
        middle = new Vector2(area.MidX, area.MidY) - (min + max) / 2 * zoom;
    }

    /// <summary>The length of a die's edge at this point, in units.</summary>
    public float ScaleAt(Vector3 point) => zoom / DepthOf(point);

    public static float DepthOf(Vector3 point) => Vector3.Dot(point - Eye, Forward);

    public Vector2 Project(Vector3 point)
    {
        var from = point - Eye;
        return middle + new Vector2(Vector3.Dot(from, Right), Vector3.Dot(from, Down)) * (zoom / Vector3.Dot(from, Forward));
    }

    /// <summary>
    /// The matrix for drawing a flat picture in the tray. The origin and the two axes are in the tray's space.
    /// </summary>
    public SKMatrix CreatePlaneMatrix(Vector3 origin, Vector3 across, Vector3 down)
    {
        var from = origin - Eye;
        var wx = Vector3.Dot(across, Forward);
        var wy = Vector3.Dot(down, Forward);
        var w = Vector3.Dot(from, Forward);
        return new SKMatrix(
            zoom * Vector3.Dot(across, Right) + middle.X * wx, zoom * Vector3.Dot(down, Right) + middle.X * wy, zoom * Vector3.Dot(from, Right) + middle.X * w,
            zoom * Vector3.Dot(across, Down) + middle.Y * wx, zoom * Vector3.Dot(down, Down) + middle.Y * wy, zoom * Vector3.Dot(from, Down) + middle.Y * w,
            wx, wy, w);
    }
}
