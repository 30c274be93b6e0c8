using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>Switches everything that moves by itself in the background off while the app rests, and on again.</summary>
public sealed class BGController : Service
{
    /// <summary>The first one there was.</summary>
    public static BGController? Instance => FindService<BGController>();

    public readonly List<Component> bgAnimations = [];

    public void StartAll() => Enable(true);

    public void StopAll() => Enable(false);

    void Enable(bool on)
    {
        foreach (var animation in bgAnimations)
            animation.Enabled = on;
    }
}
