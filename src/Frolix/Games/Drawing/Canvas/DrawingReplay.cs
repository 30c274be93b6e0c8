using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing;

/// <summary>Hands out the steps of a drawing as they were made, only faster where it would take too long.</summary>
/// <param name="maxSeconds">Seconds that it may take; 0 for as long as it took.</param>
sealed class DrawingReplay(Wolf.StepBucket drawing, double maxSeconds)
{
    readonly double speed = maxSeconds <= 0 ? 1 : Math.Max(1, drawing.ReplayDurationMS() / (maxSeconds * 1000));
    int takenCount;

    public bool IsOver => takenCount == drawing.steps.Count;

    /// <summary>The steps since the last call.</summary>
    /// <param name="seconds">Since the first step.</param>
    public Drawable.Step[] TakeUntil(double seconds)
    {
        if (IsOver)
            return [];
        // A hair more, as times are rounded on the way.
        var until = drawing.steps[0].replayTime + seconds * 1000 * speed + .001;
        var from = takenCount;
        while (takenCount < drawing.steps.Count && drawing.steps[takenCount].replayTime <= until)
            takenCount++;
        return [.. drawing.steps[from..takenCount]];
    }
}
