using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A node of the scene: a name, a switch, a place relative to its parent, components and children. Lengths are interface
/// units (the screen is 1280 high), y points up, angles turn counter-clockwise in degrees. Later children lie over earlier ones.
/// </summary>
public class SceneObject
{
    readonly List<SceneObject> children = [];
    readonly List<Component> components = [];
    Vector2 position;
    Vector2 scale = Vector2.One;
    float rotation;
    float alpha = 1;
    bool activeSelf = true, visible = true;
    Vector2 shift;
    internal SKRect OwnBounds, TreeBounds;

    /// <summary>A second alpha, for what is left in place while the object is carried about.</summary>
    internal float Remains = 1;
    internal bool BoundsDirty = true, LayoutDirty = true, MeasureDirty = true, Touched;

    public string Name { get; set; } = "";

    /// <summary>A mark to find the object by; see <see cref="Scene.FindTag"/>.</summary>
    public string Tag { get; set; } = "";

    public SceneObject? Parent { get; private set; }

    /// <summary>The scene that holds this object; null before it is added and after it is destroyed.</summary>
    public Scene? Scene { get; private set; }

    public bool IsDestroyed { get; private set; }

    /// <summary>In drawing order. Settable while building: adds the given objects.</summary>
    public IReadOnlyList<SceneObject> Children
    {
        get => children;
        init
        {
            foreach (var child in value)
                Add(child);
        }
    }

    public IReadOnlyList<Component> Components
    {
        get => components;
        init
        {
            foreach (var component in value)
                Add(component);
        }
    }

    /// <summary>The object's own switch. Off, it and everything below it is neither drawn, stepped nor touched.</summary>
    public bool Active
    {
        get => activeSelf;
        set
        {
            if (activeSelf == value)
                return;
            if (!value)
                MarkMoved();
            activeSelf = value;
            if (value)
                MarkMoved();
            Relayout();
            ActiveChanged();
        }
    }

    /// <summary>Active itself, as are all its ancestors, and in a scene.</summary>
    public bool IsActive { get; private set; }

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
        set
        {
            if (shift == value)
                return;
            MarkMoved();
            shift = value;
        }
    }

    public float Rotation
    {
        get => rotation;
        set
        {
            if (rotation == value)
                return;
            MarkMoved();
            rotation = value;
        }
    }

    public Vector2 Scale
    {
        get => scale;
        set
        {
            if (scale == value)
                return;
            MarkMoved();
            scale = value;
        }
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
        set
        {
            value = Math.Clamp(value, 0, 1);
            if (alpha == value)
                return;
            MarkMoved();
            alpha = value;
        }
    }

    /// <summary>Off, the object and everything below it is neither drawn nor touched, but keeps its place and goes on stepping.</summary>
    public bool Visible
    {
        get => visible;
        set
        {
            if (visible == value)
                return;
            MarkMoved();
            visible = value;
        }
    }

    /// <summary>The transform from this object's space to its parent's; y down, as it is drawn.</summary>
    internal Matrix3x2 LocalMatrix
    {
        get
        {
            var at = position + shift;
            if (rotation == 0)
                return new Matrix3x2(scale.X, 0, 0, scale.Y, at.X, -at.Y);
            var (sin, cos) = MathF.SinCos(-rotation * MathF.PI / 180);
            return new Matrix3x2(scale.X * cos, scale.X * sin, -scale.Y * sin, scale.Y * cos, at.X, -at.Y);
        }
    }

    /// <summary>Takes a point of the parent's drawing space into this object's. False when the object has no extent.</summary>
    internal bool ToLocal(ref Vector2 point)
    {
        if (rotation == 0)
        {
            var at = position + shift;
            point = new Vector2(point.X - at.X, point.Y + at.Y) / scale;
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
        var at = Vector2.Transform(new Vector2(point.X, -point.Y), WorldMatrix);
        return new Vector2(at.X, -at.Y);
    }

    /// <summary>A point of the scene in this object's space.</summary>
    public Vector2 FromWorld(Vector2 point)
    {
        if (!Matrix3x2.Invert(WorldMatrix, out var inverse))
            return Vector2.Zero;
        var at = Vector2.Transform(new Vector2(point.X, -point.Y), inverse);
        return new Vector2(at.X, -at.Y);
    }

    /// <summary>The middle in the scene's space.</summary>
    public Vector2 WorldPosition
    {
        get => ToWorld(Vector2.Zero);
        set => Position = Parent?.FromWorld(value) ?? value;
    }

    public void Add(SceneObject child) => Insert(children.Count, child);

    /// <summary>Takes a child in at this place of the drawing order; one that sits elsewhere is moved here.</summary>
    public void Insert(int index, SceneObject child)
    {
        if (child.Scene != null && Scene == null)
            throw new InvalidOperationException($"{child} is in the scene and can't join an object that is not.");
        if (child.IsDestroyed)
            throw new InvalidOperationException($"{child} was destroyed.");
        for (var o = this; o != null; o = o.Parent)
            if (o == child)
                throw new InvalidOperationException($"{child} can't hold itself.");
        if (child.Parent != null)
        {
            if (child.Parent == this && children.IndexOf(child) < index)
                index--;
            child.MarkMoved();
            child.Parent.children.Remove(child);
            child.Parent.Relayout();
        }
        children.Insert(Math.Clamp(index, 0, children.Count), child);
        child.Parent = this;
        Relayout();
        if (Scene != null && child.Scene == null)
        {
            child.Enter(Scene);
            child.CreateComponents();
        }
        child.MarkMoved();
        child.ActiveChanged();
    }

    public T Add<T>(T component) where T : Component
    {
        component.Object = this;
        components.Add(component);
        if (Scene != null)
        {
            component.Create();
            component.UpdateLive();
        }
        return component;
    }

    public void Remove(Component component)
    {
        if (components.Remove(component))
            component.End();
    }

    /// <summary>The first component of this type; null when there is none.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found)
                return found;
        return null;
    }

    /// <summary>This object, when it is a T, else the nearest ancestor that is one.</summary>
    public T? FindUp<T>() where T : class
    {
        for (var o = this; o != null; o = o.Parent)
            if (o is T found)
                return found;
        return null;
    }

    /// <summary>This object and everything below it, in drawing order.</summary>
    public IEnumerable<SceneObject> Tree()
    {
        yield return this;
        foreach (var child in children)
            foreach (var o in child.Tree())
                yield return o;
    }

    /// <summary>Takes the object and everything below it out of the scene for good.</summary>
    public void Destroy()
    {
        if (IsDestroyed)
            return;
        MarkMoved();
        var parent = Parent;
        End();
        parent?.children.Remove(this);
        parent?.Relayout();
        Parent = null;
    }

    /// <summary>Destroys every child.</summary>
    public void Clear()
    {
        while (children.Count > 0)
            children[^1].Destroy();
    }

    /// <summary>Sorts the children; equal ones keep their order.</summary>
    public void SortChildren(Comparison<SceneObject> comparison)
    {
        var sorted = children.Order(Comparer<SceneObject>.Create(comparison)).ToArray();
        children.Clear();
        children.AddRange(sorted);
        MarkMoved();
        Relayout();
    }

    public override string ToString() => Name.Length > 0 ? $"{GetType().Name} {Name}" : GetType().Name;

    internal void SetPosition(Vector2 value)
    {
        if (position == value)
            return;
        MarkMoved();
        position = value;
    }

    /// <summary>
    /// Says that this object is about to be drawn differently, with everything below it. Call it before the change: the scene
    /// notes the area that the old picture covers.
    /// </summary>
    protected internal void MarkMoved()
    {
        Scene?.Touch(this);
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
        var area = OwnBounds = DrawnArea;
        foreach (var child in children)
        {
            if (!child.activeSelf)
                continue;
            var inner = child.Bounds();
            if (!inner.IsEmpty)
                area = Geometry.Union(area, Geometry.Transform(inner, child.LocalMatrix));
        }
        return TreeBounds = ClipBounds(area);
    }

    internal virtual SKRect ClipBounds(SKRect area) => area;

    internal void BecomeRoot(Scene scene)
    {
        Enter(scene);
        ActiveChanged();
    }

    void Enter(Scene scene)
    {
        Scene = scene;
        scene.ObjectCount++;
        EnteredScene();
        foreach (var child in children)
            child.Enter(scene);
    }

    /// <summary>Called when the object joins a scene, before its components are created.</summary>
    private protected virtual void EnteredScene() { }

    void CreateComponents()
    {
        for (var i = 0; i < components.Count; i++)
            components[i].Create();
        for (var i = 0; i < children.Count; i++)
            children[i].CreateComponents();
    }

    void ActiveChanged()
    {
        var active = activeSelf && !IsDestroyed && Scene != null && (Parent == null ? Scene.Root == this : Parent.IsActive);
        if (active == IsActive)
        {
            if (active)
                for (var i = 0; i < components.Count; i++)
                    components[i].UpdateLive();
            return;
        }
        IsActive = active;
        OnActiveChanged(active);
        for (var i = 0; i < components.Count; i++)
            components[i].UpdateLive();
        for (var i = 0; i < children.Count; i++)
            children[i].ActiveChanged();
    }

    /// <summary>Called when the object begins or ceases to be active in the scene.</summary>
    private protected virtual void OnActiveChanged(bool active) { }

    void End()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        if (IsActive)
        {
            IsActive = false;
            OnActiveChanged(false);
        }
        for (var i = components.Count - 1; i >= 0; i--)
            components[i].End();
        for (var i = children.Count - 1; i >= 0; i--)
            children[i].End();
        if (Scene != null)
            Scene.ObjectCount--;
        Scene = null;
    }
}
