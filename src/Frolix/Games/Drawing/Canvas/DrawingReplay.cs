using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing;

/// <summary>Returns the steps of a drawing in their original rhythm, or faster if the replay would take too long.</summary>
/// <param name="maxSeconds">The longest time that the replay may take; 0 for the original time.</param>
sealed class DrawingReplay(Wolf.StepBucket drawing, double maxSeconds)
{
    readonly double speed = maxSeconds <= 0 ? 1 : Math.Max(1, drawing.ReplayDurationMS() / (maxSeconds * 1000));
    int takenCount;

    public bool IsOver => takenCount == drawing.steps.Count;

    /// <summary>Returns the steps since the last call, up to this time.</summary>
    /// <param name="seconds">The time since the first step.</param>
    public Drawable.Step[] TakeUntil(double seconds)
    {
        if (IsOver)
            return [];
        // The extra microsecond compensates for rounding errors.
        var until = drawing.steps[0].replayTime + seconds * 1000 * speed + .001;
        var from = takenCount;
        while (takenCount < drawing.steps.Count && drawing.steps[takenCount].replayTime <= until)
            takenCount++;
        return [.. drawing.steps[from..takenCount]];
    }
}
