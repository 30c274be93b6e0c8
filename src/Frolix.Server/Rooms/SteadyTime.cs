namespace Frolix.Server.Rooms;

/// <summary>
/// Begins at the given clock's time and then only counts on.
/// Games have their deadlines on the server's clock, so it must not jump when somebody sets the system's.
/// </summary>
sealed class SteadyTime(TimeProvider time) : TimeProvider
{
    static readonly TimeSpan MaxBreak = TimeSpan.FromDays(1);

    readonly long startTimestamp = time.GetTimestamp();
    DateTimeOffset startTime = time.GetUtcNow();

    /// <summary>As people see it. It also counts while the machine sleeps, and somebody may set it.</summary>
    public DateTimeOffset SystemTime => time.GetUtcNow();

    public override DateTimeOffset GetUtcNow() => startTime + time.GetElapsedTime(startTimestamp);

    /// <summary>
    /// Follows on an earlier server's clock: games can't reckon with a break that is negative,
    /// because the system's clock was set back, or very long, and then see none.
    /// </summary>
    public void ContinueFrom(DateTimeOffset earlier)
    {
        var now = GetUtcNow();
        if (now < earlier || now - earlier > MaxBreak)
            startTime += earlier - now;
    }
}
