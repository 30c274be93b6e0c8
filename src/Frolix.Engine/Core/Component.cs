using System.Collections;
using System.Reflection;

namespace Frolix.Engine;

/// <summary>
/// Behaviour that is added to a scene object. The scene calls <see cref="OnCreate"/> when the object enters the scene,
/// <see cref="OnStart"/> before the first <see cref="OnStep"/>,
/// and <see cref="OnDestroy"/> when the component is removed, each only once.
/// It calls <see cref="OnEnable"/> and <see cref="OnDisable"/> whenever <see cref="IsLive"/> changes.
/// </summary>
public abstract class Component
{
    bool enabled = true;
    internal bool isCreated, isLive, isStarted, isDestroyed;
    internal readonly ComponentSteps UsedSteps;

    protected Component() => UsedSteps = ComponentSteps.Of(GetType());

    /// <summary>The object that the component belongs to. It is set before any other method is called.</summary>
    public SceneObject Object { get; internal set; } = null!;

    /// <summary>Whether the component is switched on. If not, its steps aren't called.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value)
                return;
            enabled = value;
            UpdateLive();
        }
    }

    /// <summary>Whether the component is enabled and its object is active in the scene.</summary>
    public bool IsLive => isLive;

    public bool IsDestroyed => isDestroyed;

    /// <summary>
    /// Whether the component's object is inactive
    /// and won't be active soon; see <see cref="SceneObject.StaysInactive"/>.
    /// </summary>
    public virtual bool StaysInactive => isDestroyed || Object.StaysInactive;

    protected internal virtual void OnCreate() { }
    protected internal virtual void OnEnable() { }
    protected internal virtual void OnStart() { }

    /// <summary>Called once a frame while the component is live.</summary>
    protected internal virtual void OnStep() { }

    /// <summary>Called once a frame while the component is live, after the steps and routines of all components.</summary>
    protected internal virtual void OnAfterStep() { }

    protected internal virtual void OnDisable() { }
    protected internal virtual void OnDestroy() { }

    /// <summary>
    /// Starts a routine.
    /// It runs to its first wait now and then continues once a frame. It is stopped when the object becomes inactive.
    /// </summary>
    public Routine StartRoutine(IEnumerator steps) => Object.Scene!.Routines.Start(this, steps);

    /// <summary>Stops all routines that were started on this component.</summary>
    public void StopRoutines() => Object.Scene?.Routines.StopAll(this);

    /// <summary>Removes the component from its object.</summary>
    public void Destroy() => Object.Remove(this);

    /// <summary>
    /// Adds a removed component to its object again, as if it were new. Does nothing if the object is destroyed.
    /// </summary>
    protected void ReturnToObject()
    {
        if (!isDestroyed || Object.IsDestroyed)
            return;
        isDestroyed = isCreated = isStarted = false;
        Object.Add(this);
    }

    internal void Create()
    {
        if (isCreated)
            return;
        isCreated = true;
        OnCreate();
    }

    internal void UpdateLive()
    {
        var shouldBeLive = isCreated && !isDestroyed && enabled && Object.IsActive;
        if (shouldBeLive == isLive)
            return;
        isLive = shouldBeLive;

        var scene = Object.Scene!;
        if (shouldBeLive)
        {
            scene.AddSteps(this);
            Scene.CallGuarded(this, static c => c.OnEnable());
        }
        else
        {
            scene.RemoveSteps(this);
            Scene.CallGuarded(this, static c => c.OnDisable());
        }
    }

    internal void TearDown()
    {
        if (isDestroyed)
            return;
        var wasCreated = isCreated;
        if (isLive)
        {
            isLive = false;
            Object.Scene!.RemoveSteps(this);
            Scene.CallGuarded(this, static c => c.OnDisable());
        }
        Object.Scene?.Routines.StopAll(this);
        isDestroyed = true;
        if (wasCreated)
            Scene.CallGuarded(this, static c => c.OnDestroy());
    }
}

/// <summary>The steps that a component type overrides. The scene doesn't call the others.</summary>
sealed record ComponentSteps(bool Step, bool AfterStep, bool Start)
{
    static readonly Dictionary<Type, ComponentSteps> Cache = [];

    public static ComponentSteps Of(Type type)
    {
        lock (Cache)
        {
            if (!Cache.TryGetValue(type, out var steps))
            {
                Cache[type] = steps = new ComponentSteps(
                    Overrides(type, nameof(Component.OnStep)),
                    Overrides(type, nameof(Component.OnAfterStep)),
                    Overrides(type, nameof(Component.OnStart)));
            }
            return steps;
        }
    }

    static bool Overrides(Type type, string method) =>
        type.GetMethod(method, BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public, [])!.DeclaringType
        != typeof(Component);
}
