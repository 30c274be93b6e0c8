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

    /// <summary>The place of the object's middle in its parent, from the parent's middle.</summary>
    public virtual Vector2 Position
    {
        get => position;
        set => SetPosition(value);
    }

    /// <summary>A displacement on top of the place that the layout gave; for motion, so that a new layout does not disturb it.</summary>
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

    /// <summary>One factor for both axes.</summary>
    public float Zoom
    {
        get => scale.X;
        set => Scale = new Vector2(value);
    }

    /// <summary>0 is invisible, 1 opaque; multiplies down the tree.</summary>
    public float Alpha
    {
        get => alpha;
        set => SetAndRedraw(ref alpha, Math.Clamp(value, 0, 1));
    }

    /// <summary>
    /// A second alpha, for those who don't own the first: what is left in place while the object is carried about,
    /// or of a screen while it changes places with another.
    /// </summary>
    public float TemporaryAlpha
    {
        get => temporaryAlpha;
        set => SetAndRedraw(ref temporaryAlpha, Math.Clamp(value, 0, 1));
    }

    /// <summary>Off, the object and everything below it is neither drawn nor touched, but keeps its place and goes on stepping.</summary>
    public bool Visible
    {
        get => visible;
        set => SetAndRedraw(ref visible, value);
    }

    /// <summary>The transform from this object's space to its parent's; y down, as it is drawn.</summary>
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

    /// <summary>Takes a point of the parent's drawing space into this object's. False when the object has no extent.</summary>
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

    /// <summary>A point of this object's space (y up, from its middle) in the scene's.</summary>
    public Vector2 ToWorld(Vector2 point)
    {
        var worldPoint = Vector2.Transform(new Vector2(point.X, -point.Y), WorldMatrix);
        return new Vector2(worldPoint.X, -worldPoint.Y);
    }

    /// <summary>A point of the scene in this object's space.</summary>
    public Vector2 FromWorld(Vector2 point)
    {
        if (!Matrix3x2.Invert(WorldMatrix, out var inverse))
            return Vector2.Zero;
        var localPoint = Vector2.Transform(new Vector2(point.X, -point.Y), inverse);
        return new Vector2(localPoint.X, -localPoint.Y);
    }

    /// <summary>The middle in the scene's space.</summary>
    public Vector2 WorldPosition
    {
        get => ToWorld(Vector2.Zero);
        set => Position = Parent?.FromWorld(value) ?? value;
    }

    internal void SetPosition(Vector2 value) => SetAndRedraw(ref position, value);

    /// <summary>Sets a field that changes only the picture.</summary>
    protected void SetAndRedraw<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        MarkMoved();
        field = value;
    }

    /// <summary>
    /// Says that this object is about to be drawn differently, with everything below it.
    /// Call it before the change: the scene notes the area that the old picture covers.
    /// </summary>
    protected internal void MarkMoved()
    {
        Scene?.RecordChange(this);
        BoundsDirty = true;
        for (var o = Parent; o is { BoundsDirty: false }; o = o.Parent)
            o.BoundsDirty = true;
    }

    /// <summary>Says that sizes or places of this object or below it must be worked out again, before the next picture.</summary>
    protected internal void Relayout()
    {
        LayoutDirty = MeasureDirty = true;
        for (var o = Parent; o != null && !(o.LayoutDirty && o.MeasureDirty); o = o.Parent)
            o.LayoutDirty = o.MeasureDirty = true;
    }

    /// <summary>Gives the object its size and place inside an area of this size, then does the same for what it holds.</summary>
    internal virtual void Place(Vector2 area)
    {
        LayoutDirty = false;
        foreach (var child in children)
            if (child.activeSelf)
                child.Place(area);
    }

    /// <summary>The area that the object itself draws on, in its own space, y down, from its middle; empty when it draws nothing.</summary>
    internal virtual SKRect DrawnArea => SKRect.Empty;

    /// <summary>The area of everything in this subtree, in this object's own space.</summary>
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
