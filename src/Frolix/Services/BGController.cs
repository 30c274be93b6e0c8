using Frolix.Engine;

namespace Frolix.Services;

/// <summary>Switches everything that moves by itself in the background off while the app rests, and on again.</summary>
public sealed class BGController : Component
{
    /// <summary>The first one there was.</summary>
    public static BGController? Instance { get; private set; }

    public readonly List<Component> bgAnimations = [];

    protected override void OnCreate() => Instance ??= this;

    protected override void OnDestroy()
    {
        if (Instance == this)
            Instance = null;
    }

    public void StartAll() => Enable(true);

    public void StopAll() => Enable(false);

    void Enable(bool on)
    {
        foreach (var animation in bgAnimations)
            animation.Enabled = on;
    }
}
