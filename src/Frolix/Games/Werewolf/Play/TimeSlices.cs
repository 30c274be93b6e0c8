namespace Frolix.Games.Werewolf;

/// <summary>
/// What a phase does at its moments, which all devices of a room share: each step has a time on the room's clock.
/// Who comes late sees the last step that matters, and nothing of what has passed.
/// The clock stands still while the room does, and so do the steps.
/// </summary>
sealed class TimeSlices(Func<long> getTime)
{
    /// <summary>Milliseconds after which a step has been missed.</summary>
    const long MaxDelayMilliseconds = 2000;

    sealed record Slice(long Time, Action<bool> Step, bool IsCompulsory);

    readonly List<Slice> pending = [];

    /// <param name="time">Milliseconds.</param>
    /// <param name="delay">Seconds after it.</param>
    /// <param name="step">Hears whether it comes late.</param>
    /// <param name="compulsory">It must run even then, unless a later one has to as well.</param>
    public void Add(long time, float delay, Action<bool> step, bool compulsory) =>
        pending.Add(new(time + (long)(delay * 1000), step, compulsory));

    public void Clear() => pending.Clear();

    /// <summary>Runs whatever is due. A step may begin another phase, which forgets the rest of this one.</summary>
    public void Run()
    {
        var now = getTime();
        var missed = pending.Where(s => now - s.Time > MaxDelayMilliseconds).OrderBy(s => s.Time).ToArray();
        pending.RemoveAll(missed.Contains);
        // Each step shows all of its moment, so what is on time comes after it.
        missed.LastOrDefault(s => s.IsCompulsory)?.Step(true);

        while (pending.Where(s => s.Time <= now).MinBy(s => s.Time) is { } next)
        {
            pending.Remove(next);
            next.Step(false);
        }
    }
}
