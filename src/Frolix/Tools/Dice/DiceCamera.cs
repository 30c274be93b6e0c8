using System.Numerics;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>Looks down into the tray from the near side. Turns places of the tray into places of a widget, y down.</summary>
readonly struct DiceCamera
{
    const float Distance = 17, Lean = .42f;

    static readonly Vector3 Right = Vector3.UnitX;
    static readonly Vector3 Forward = new(0, MathF.Sin(Lean), -MathF.Cos(Lean));
    static readonly Vector3 Down = new(0, -MathF.Cos(Lean), -MathF.Sin(Lean));
    public static readonly Vector3 Eye = -Forward * Distance;

    readonly float zoom;
    readonly Vector2 middle;

    /// <summary>A camera that shows these places as large as the rectangle allows.</summary>
    public DiceCamera(SKRect into, ReadOnlySpan<Vector3> places)
    {
        zoom = 1;
        middle = Vector2.Zero;
        Vector2 least = new(float.MaxValue), most = new(float.MinValue);
        foreach (var place in places)
        {
            var at = Project(place);
            least = Vector2.Min(least, at);
            most = Vector2.Max(most, at);
        }
        zoom = Math.Min(into.Width / (most.X - least.X), into.Height / (most.Y - least.Y));
        middle = new Vector2(into.MidX, into.MidY) - (least + most) / 2 * zoom;
    }

    /// <summary>Units that an edge of a die takes up at this place.</summary>
    public float ScaleAt(Vector3 place) => zoom / Depth(place);

    public static float Depth(Vector3 place) => Vector3.Dot(place - Eye, Forward);

    public Vector2 Project(Vector3 place)
    {
        var from = place - Eye;
        return middle + new Vector2(Vector3.Dot(from, Right), Vector3.Dot(from, Down)) * (zoom / Vector3.Dot(from, Forward));
    }

    /// <summary>The matrix that draws a flat picture, whose (0, 0) lies at a place of the tray, along two directions there.</summary>
    public SKMatrix Plane(Vector3 origin, Vector3 across, Vector3 down)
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
