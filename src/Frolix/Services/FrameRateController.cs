using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// Knows which short animations run, so that screens can wait for them, and lets the background rest when nobody
/// has been there for a while. The window itself draws only what has changed, so there is nothing else to save.
/// </summary>
public sealed class FrameRateController : Service
{
    bool isResting;

    public static FrameRateController Instance => FindService<FrameRateController>();

    public HashSet<string> animations { get; } = [];

    /// <summary>Keeps the name among the running animations for this long; a second call starts the time anew.</summary>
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
