using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>Stops the background animations while the app isn't used, and starts them again.</summary>
public sealed class BGController : Service
{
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
