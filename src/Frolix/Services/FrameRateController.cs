using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// Stores which short animations are running, so that screens can wait for them. Stops the background animations
/// while the app isn't used. The window itself only draws changes, so the frame rate needs no other control.
/// </summary>
public sealed class FrameRateController : Service
{
    bool isResting;

    public static FrameRateController Instance => FindService<FrameRateController>();

    public HashSet<string> animations { get; } = [];

    /// <summary>Marks an animation as running for this many seconds. A second call restarts the time.</summary>
    public void AddAnimation(string name, float duration)
    {
        animations.Add(name);
        var id = (this, name);
        Platform.Current.Scene.Sequences.Kill(id);
        new Sequence(id, unscaled: true).Wait(duration).Call(() => animations.Remove(name));
    }

    protected override void OnAfterStep()
    {
        var shouldRest = animations.Count == 0 && Platform.Current.Input.IsUnattended;
        if (shouldRest == isResting)
            return;
        isResting = shouldRest;
        if (shouldRest)
            BGController.Instance?.StopAll();
        else
            BGController.Instance?.StartAll();
    }
}
