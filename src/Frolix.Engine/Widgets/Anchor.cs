using System.Numerics;

namespace Frolix.Engine;

/// <summary>
/// The point or side of its parent to which a widget is attached.
/// Fill also stretches the widget to the size of the parent, minus its margin.
/// FillTop, FillMiddle and FillBottom stretch only its width, FillLeft, FillCentre and FillRight only its height.
/// </summary>
public enum Anchor
{
    Centre, Left, Right, Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight,
    Fill, FillTop, FillMiddle, FillBottom, FillLeft, FillCentre, FillRight,
}

/// <summary>Distances from the four sides, in interface units.</summary>
public readonly record struct Edges(float Left, float Top, float Right, float Bottom)
{
    public Edges(float all) : this(all, all, all, all)
    {
    }

    public Edges(float horizontal, float vertical) : this(horizontal, vertical, horizontal, vertical)
    {
    }

    public static implicit operator Edges(float all) => new(all);

    public static Edges operator *(Edges edges, float factor) =>
        new(edges.Left * factor, edges.Top * factor, edges.Right * factor, edges.Bottom * factor);

    public float TotalHorizontal => Left + Right;
    public float TotalVertical => Top + Bottom;
}

static class Anchors
{
    /// <summary>The anchor as a point: x from -1 (left) to 1, y from -1 (bottom) to 1.</summary>
    public static Vector2 Point(this Anchor anchor) => anchor switch
    {
        Anchor.Left or Anchor.FillLeft => new(-1, 0),
        Anchor.Right or Anchor.FillRight => new(1, 0),
        Anchor.Top or Anchor.FillTop => new(0, 1),
        Anchor.Bottom or Anchor.FillBottom => new(0, -1),
        Anchor.TopLeft => new(-1, 1),
        Anchor.TopRight => new(1, 1),
        Anchor.BottomLeft => new(-1, -1),
        Anchor.BottomRight => new(1, -1),
        _ => Vector2.Zero,
    };

    public static bool FillsWidth(this Anchor anchor) =>
        anchor is Anchor.Fill or Anchor.FillTop or Anchor.FillMiddle or Anchor.FillBottom;

    public static bool FillsHeight(this Anchor anchor) =>
        anchor is Anchor.Fill or Anchor.FillLeft or Anchor.FillCentre or Anchor.FillRight;
}
