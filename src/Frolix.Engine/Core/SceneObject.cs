namespace Frolix.Engine;

/// <summary>
/// A node of the scene's tree, with components and children. Lengths are interface units (the screen is 1280 high),
/// y points up, and angles are counter-clockwise, in degrees. Later children are drawn over earlier ones.
/// </summary>
public partial class SceneObject
{
    readonly List<SceneObject> children = [];
    readonly List<Component> components = [];
    bool activeSelf = true;

    public string Name { get; set; } = "";

    /// <summary>A text by which <see cref="Scene.FindByTag"/> finds the object.</summary>
    public string Tag { get; set; } = "";

    public SceneObject? Parent { get; private set; }

    /// <summary>The scene that contains this object. Null before the object is added and after it is destroyed.</summary>
    public Scene? Scene { get; private set; }

    public bool IsDestroyed { get; private set; }

    /// <summary>The object's number in the order in which objects entered the scene.</summary>
    internal long ArrivalNumber { get; private set; }

    /// <summary>The children in drawing order. An initialiser adds its objects.</summary>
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

    /// <summary>
    /// Whether the object is switched on. If not, the object and its descendants aren't drawn, stepped or touched.
    /// </summary>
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
            UpdateIsActive();
        }
    }

    /// <summary>Whether the object and all its ancestors are switched on, and the object is in a scene.</summary>
    public bool IsActive { get; private set; }

    /// <summary>
    /// Whether the object will be switched on soon.
    /// If so, its motion doesn't jump to the end while the object is still inactive.
    /// </summary>
    public bool WillBeActive { get; set; }

    /// <summary>Whether the object is inactive and won't be active soon. Its motion jumps to the end.</summary>
    public bool StaysInactive
    {
        get
        {
            for (var o = this; o != null; o = o.Parent)
                if (o.IsDestroyed || !o.Active && !o.WillBeActive)
                    return true;
            return false;
        }
    }

    public void Add(SceneObject child) => Insert(children.Count, child);

    /// <summary>Adds a child at this index of the drawing order. If the child has a parent, it is moved.</summary>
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
            child.EnterScene(Scene);
            child.CreateComponents();
        }
        child.MarkMoved();
        child.UpdateIsActive();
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
            component.TearDown();
    }

    /// <summary>The first component of this type. Null if there is none.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found)
                return found;
        return null;
    }

    /// <summary>This object or its nearest ancestor of this type. Null if there is none.</summary>
    public T? FindUp<T>() where T : class
    {
        for (var o = this; o != null; o = o.Parent)
            if (o is T found)
                return found;
        return null;
    }

    /// <summary>This object and all its descendants, in drawing order.</summary>
    public IEnumerable<SceneObject> Tree()
    {
        yield return this;
        foreach (var child in children)
            foreach (var o in child.Tree())
                yield return o;
    }

    /// <summary>
    /// This object and its descendants in drawing order, without inactive objects.
    /// Much faster than <see cref="Tree"/> if most objects are inactive.
    /// </summary>
    public List<SceneObject> ActiveTree()
    {
        List<SceneObject> found = [];
        Collect(this);
        return found;

        void Collect(SceneObject o)
        {
            if (!o.IsActive)
                return;
            found.Add(o);
            foreach (var child in o.children)
                Collect(child);
        }
    }

    /// <summary>Removes the object and its descendants from the scene. They can't be added again.</summary>
    public void Destroy()
    {
        if (IsDestroyed)
            return;
        MarkMoved();
        var parent = Parent;
        TearDown();
        parent?.children.Remove(this);
        parent?.Relayout();
        Parent = null;
    }

    /// <summary>Destroys all children.</summary>
    public void Clear()
    {
        while (children.Count > 0)
            children[^1].Destroy();
    }

    /// <summary>
    /// The object's position in the tree, such as "/Panel/Screens/btn_next".
    /// Objects without a name are listed by their type.
    /// </summary>
    public string Path => $"{Parent?.Path}/{(Name.Length > 0 ? Name : GetType().Name)}";

    public override string ToString() => Name.Length > 0 ? $"{GetType().Name} {Name}" : GetType().Name;

    internal void BecomeRoot(Scene scene)
    {
        EnterScene(scene);
        UpdateIsActive();
    }

    void EnterScene(Scene scene)
    {
        Scene = scene;
        scene.ObjectCount++;
        scene.ArrivalCount++;
        ArrivalNumber = scene.ArrivalCount;
        OnEnteredScene();
        foreach (var child in children)
            child.EnterScene(scene);
    }

    /// <summary>Called when the object enters a scene, before its components are created.</summary>
    private protected virtual void OnEnteredScene() { }

    void CreateComponents()
    {
        for (var i = 0; i < components.Count; i++)
            components[i].Create();
        for (var i = 0; i < children.Count; i++)
            children[i].CreateComponents();
    }

    void UpdateIsActive()
    {
        var active = activeSelf
            && !IsDestroyed
            && Scene != null
            && (Parent == null ? Scene.Root == this : Parent.IsActive);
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
            children[i].UpdateIsActive();
    }

    /// <summary>Called when <see cref="IsActive"/> has changed.</summary>
    private protected virtual void OnActiveChanged(bool active) { }

    void TearDown()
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
            components[i].TearDown();
        for (var i = children.Count - 1; i >= 0; i--)
            children[i].TearDown();

        if (Scene != null)
            Scene.ObjectCount--;
        Scene = null;
    }
}
