using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

public partial class SceneObject
{
    Vector2 position, shift;
    Vector2 scale = Vector2.One;
    float rotation;
    float alpha = 1;
    internal float temporaryAlpha = 1;
    bool visible = true;
    internal SKRect OwnBounds, TreeBounds;
    internal bool BoundsDirty = true, LayoutDirty = true, MeasureDirty = true;
    internal bool IsChangeRecorded;

    /// <summary>The position of the object's middle, from the middle of its parent.</summary>
    public virtual Vector2 Position
    {
        get => position;
        set => SetPosition(value);
    }

    /// <summary>
    /// An offset from the position in the layout. Use it for motion, so that a new layout doesn't interrupt the motion.
    /// </summary>
    public Vector2 Shift
    {
        get => shift;
        set => SetAndRedraw(ref shift, value);
    }

    public float Rotation
    {
        get => rotation;
        set => SetAndRedraw(ref rotation, value);
    }

    public Vector2 Scale
    {
        get => scale;
        set => SetAndRedraw(ref scale, value);
    }

    /// <summary>The scale of both axes.</summary>
    public float Zoom
    {
        get => scale.X;
        set => Scale = new Vector2(value);
    }

    /// <summary>From 0 (invisible) to 1 (opaque). It is multiplied by the alpha of the parent.</summary>
    public float Alpha
    {
        get => alpha;
        set => SetAndRedraw(ref alpha, Math.Clamp(value, 0, 1));
    }

    /// <summary>
    /// A second alpha for temporary effects, for example while the object is dragged or its screen fades.
    /// <see cref="Alpha"/> keeps its value meanwhile.
    /// </summary>
    public float TemporaryAlpha
    {
        get => temporaryAlpha;
        set => SetAndRedraw(ref temporaryAlpha, Math.Clamp(value, 0, 1));
    }

    /// <summary>
    /// Whether the object and its descendants are drawn and can be touched.
    /// A hidden object keeps its place in the layout and is still stepped.
    /// </summary>
    public bool Visible
    {
        get => visible;
        set => SetAndRedraw(ref visible, value);
    }

    /// <summary>The transform from this object's space to its parent's, y down, for drawing.</summary>
    internal Matrix3x2 LocalMatrix
    {
        get
        {
            var shiftedPosition = position + shift;
            if (rotation == 0)
                return new Matrix3x2(scale.X, 0, 0, scale.Y, shiftedPosition.X, -shiftedPosition.Y);
            var (sin, cos) = MathF.SinCos(-rotation * MathF.PI / 180);
            return new Matrix3x2(scale.X * cos, scale.X * sin, -scale.Y * sin, scale.Y * cos, shiftedPosition.X, -shiftedPosition.Y);
        }
    }

    /// <summary>Converts a point from the parent's drawing space to this object's. False if the object's scale is 0.</summary>
    internal bool ToLocal(ref Vector2 point)
    {
        if (rotation == 0)
        {
            var shiftedPosition = position + shift;
            point = new Vector2(point.X - shiftedPosition.X, point.Y + shiftedPosition.Y) / scale;
            return scale.X != 0 && scale.Y != 0;
        }
        if (!Matrix3x2.Invert(LocalMatrix, out var inverse))
            return false;
        point = Vector2.Transform(point, inverse);
        return true;
    }

    internal Matrix3x2 WorldMatrix => Parent == null ? LocalMatrix : LocalMatrix * Parent.WorldMatrix;

    /// <summary>Converts a point from this object's space (y up, from its middle) to the scene's.</summary>
    public Vector2 ToWorld(Vector2 point)
    {
        var worldPoint = Vector2.Transform(new Vector2(point.X, -point.Y), WorldMatrix);
        return new Vector2(worldPoint.X, -worldPoint.Y);
    }

    /// <summary>Converts a point from the scene's space to this object's.</summary>
    public Vector2 FromWorld(Vector2 point)
    {
        if (!Matrix3x2.Invert(WorldMatrix, out var inverse))
            return Vector2.Zero;
        var localPoint = Vector2.Transform(new Vector2(point.X, -point.Y), inverse);
        return new Vector2(localPoint.X, -localPoint.Y);
    }

    /// <summary>The object's middle in the scene's space.</summary>
    public Vector2 WorldPosition
    {
        get => ToWorld(Vector2.Zero);
        set => Position = Parent?.FromWorld(value) ?? value;
    }

    internal void SetPosition(Vector2 value) => SetAndRedraw(ref position, value);

    /// <summary>Sets a field that changes the picture, but not the layout.</summary>
    protected void SetAndRedraw<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        MarkMoved();
        field = value;
    }

    /// <summary>
    /// Causes this object and its descendants to be drawn again.
    /// Call this before the change, because the scene records the area of the old picture.
    /// </summary>
    protected internal void MarkMoved()
    {
        Scene?.RecordChange(this);
        BoundsDirty = true;
        for (var o = Parent; o is { BoundsDirty: false }; o = o.Parent)
            o.BoundsDirty = true;
    }

    /// <summary>Requests a new layout of this object and its ancestors before the next picture.</summary>
    protected internal void Relayout()
    {
        LayoutDirty = MeasureDirty = true;
        for (var o = Parent; o != null && !(o.LayoutDirty && o.MeasureDirty); o = o.Parent)
            o.LayoutDirty = o.MeasureDirty = true;
    }

    /// <summary>Sets the size and position of the object, and of its children, within an area of this size.</summary>
    internal virtual void Place(Vector2 area)
    {
        LayoutDirty = false;
        foreach (var child in children)
            if (child.activeSelf)
                child.Place(area);
    }

    /// <summary>
    /// The area that the object itself draws on, in its own space, y down, from its middle. Empty if it draws nothing.
    /// </summary>
    internal virtual SKRect DrawnArea => SKRect.Empty;

    /// <summary>The area of this object and all its descendants, in this object's own space.</summary>
    internal SKRect Bounds()
    {
        if (!BoundsDirty)
            return TreeBounds;
        BoundsDirty = false;
        OwnBounds = DrawnArea;
        var area = OwnBounds;
        foreach (var child in children)
        {
            if (!child.activeSelf)
                continue;
            var inner = child.Bounds();
            if (!inner.IsEmpty)
                area = Geometry.Union(area, Geometry.Transform(inner, child.LocalMatrix));
        }
        TreeBounds = ClipBounds(area);
        return TreeBounds;
    }

    internal virtual SKRect ClipBounds(SKRect area) => area;
}
