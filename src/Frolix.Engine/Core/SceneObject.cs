namespace Frolix.Engine;

/// <summary>
/// A node of the scene: a name, a switch, a place relative to its parent, components and children. Lengths are interface
/// units (the screen is 1280 high), y points up, angles turn counter-clockwise in degrees. Later children lie over earlier ones.
/// </summary>
public partial class SceneObject
{
    readonly List<SceneObject> children = [];
    readonly List<Component> components = [];
    bool activeSelf = true;

    public string Name { get; set; } = "";

    /// <summary>A mark to find the object by; see <see cref="Scene.FindByTag"/>.</summary>
    public string Tag { get; set; } = "";

    public SceneObject? Parent { get; private set; }

    /// <summary>The scene that holds this object; null before it is added and after it is destroyed.</summary>
    public Scene? Scene { get; private set; }

    public bool IsDestroyed { get; private set; }

    /// <summary>Its number in the order in which objects came into the scene.</summary>
    internal long ArrivalNumber { get; private set; }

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
            UpdateIsActive();
        }
    }

    /// <summary>Active itself, as are all its ancestors, and in a scene.</summary>
    public bool IsActive { get; private set; }

    /// <summary>It will be switched on in a moment, so motion that begins before waits for that.</summary>
    public bool WillBeActive { get; set; }

    /// <summary>Neither seen nor about to be. What moves such an object ends at its goal.</summary>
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

    /// <summary>The same without what is switched off, and much faster where that is most of it.</summary>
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

    /// <summary>Takes the object and everything below it out of the scene for good.</summary>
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

    /// <summary>Destroys every child.</summary>
    public void Clear()
    {
        while (children.Count > 0)
            children[^1].Destroy();
    }

    /// <summary>
    /// Where the object is in the tree, such as "/Panel/Screens/btn_next":
    /// names from the root down, or types where there are none.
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

    /// <summary>Called when the object joins a scene, before its components are created.</summary>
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

    /// <summary>Called when the object begins or ceases to be active in the scene.</summary>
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
