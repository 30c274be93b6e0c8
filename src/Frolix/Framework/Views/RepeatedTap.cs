using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Recognises a tap that only repeats the last one, because nothing seemed to happen.
/// Something new may have appeared at that place in the meantime, and the player hasn't seen it yet.
/// </summary>
struct RepeatedTap
{
    /// <summary>Seconds.</summary>
    const double MaxDelay = 1;

    const float MaxDistance = 20;

    double shownAt;
    Vector2 pointerWhenShown;

    /// <summary>Call this when the new content appears.</summary>
    public void Reset()
    {
        shownAt = Clocks.RealTime;
        pointerWhenShown = Platform.Current.Input.Pointer;
    }

    /// <summary>Whether a tap now is a repeated one. A key never repeats a tap.</summary>
    public readonly bool IsNow =>
        !Platform.Current.Input.ShowsFocus
        && Clocks.RealTime - shownAt < MaxDelay
        && Vector2.Distance(Platform.Current.Input.Pointer, pointerWhenShown) < MaxDistance;
}
