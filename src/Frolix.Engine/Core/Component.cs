using System.Collections;
using System.Reflection;

namespace Frolix.Engine;

/// <summary>
/// A piece of behaviour on a scene object. Its steps are called by the scene: <see cref="OnCreate"/> once, when the object
/// enters the scene; <see cref="OnEnable"/> and <see cref="OnDisable"/> whenever it becomes or stops being live;
/// <see cref="OnStart"/> once, before its first <see cref="OnStep"/>; <see cref="OnDestroy"/> when it leaves for good.
/// </summary>
public abstract class Component
{
    bool enabled = true;
    internal bool isCreated, isLive, isStarted, isDestroyed;
    internal readonly ComponentSteps UsedSteps;

    protected Component() => UsedSteps = ComponentSteps.Of(GetType());

    /// <summary>The object that carries this component; set before any step is called.</summary>
    public SceneObject Object { get; internal set; } = null!;

    /// <summary>The component's own switch; a disabled one gets no steps.</summary>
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

    /// <summary>Enabled, and its object active in the scene.</summary>
    public bool IsLive => isLive;

    public bool IsDestroyed => isDestroyed;

    /// <summary>What it shows is neither seen nor about to be; see <see cref="SceneObject.StaysInactive"/>.</summary>
    public virtual bool StaysInactive => isDestroyed || Object.StaysInactive;

    protected internal virtual void OnCreate() { }
    protected internal virtual void OnEnable() { }
    protected internal virtual void OnStart() { }

    /// <summary>Once a frame while live.</summary>
    protected internal virtual void OnStep() { }

    /// <summary>Once a frame while live, after the steps and routines of all components.</summary>
    protected internal virtual void OnAfterStep() { }

    protected internal virtual void OnDisable() { }
    protected internal virtual void OnDestroy() { }

    /// <summary>Runs a routine on this component: at once up to its first wait, then once a frame while the object is active.</summary>
    public Routine StartRoutine(IEnumerator steps) => Object.Scene!.Routines.Start(this, steps);

    /// <summary>Ends every routine that was started on this component.</summary>
    public void StopRoutines() => Object.Scene?.Routines.StopAll(this);

    /// <summary>Removes the component from its object.</summary>
    public void Destroy() => Object.Remove(this);

    /// <summary>Puts a component that was removed back on its object, where it begins anew; nothing when the object is gone too.</summary>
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

/// <summary>Which per-frame steps a component type has, so that the others cost nothing.</summary>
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
