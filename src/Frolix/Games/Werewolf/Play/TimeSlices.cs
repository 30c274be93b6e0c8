namespace Frolix.Games.Werewolf;

/// <summary>
/// The steps of a phase. Each step has a time on the room's clock, so that all devices run it at the same moment.
/// A device that is late runs only the last important step that it has missed.
/// While the room is paused, its clock and the steps are paused too.
/// </summary>
sealed class TimeSlices(Func<long> getTime)
{
    /// <summary>How late a step can run. After that, it counts as missed.</summary>
    public const long MaxDelayMilliseconds = 2000;

    sealed record Slice(long Time, Action<bool> Step, bool IsCompulsory);

    readonly List<Slice> pending = [];

    /// <param name="time">Milliseconds on the room's clock.</param>
    /// <param name="delay">Seconds after that time.</param>
    /// <param name="step">Called with true if the step was missed, otherwise with false.</param>
    /// <param name="compulsory">Whether a missed step must still run. Only the last one of them does.</param>
    public void Add(long time, float delay, Action<bool> step, bool compulsory) =>
        pending.Add(new(time + (long)(delay * 1000), step, compulsory));

    public void Clear() => pending.Clear();

    /// <summary>Runs all steps that are due. A step may begin another phase, which removes the remaining steps.</summary>
    public void Run()
    {
        var now = getTime();
        var missed = pending.Where(s => now - s.Time > MaxDelayMilliseconds).OrderBy(s => s.Time).ToArray();
        pending.RemoveAll(missed.Contains);
        // Each step replaces everything that the last step has shown, so the missed step must run first.
        missed.LastOrDefault(s => s.IsCompulsory)?.Step(true);

        while (pending.Where(s => s.Time <= now).MinBy(s => s.Time) is { } next)
        {
            pending.Remove(next);
            next.Step(false);
        }
    }
}
