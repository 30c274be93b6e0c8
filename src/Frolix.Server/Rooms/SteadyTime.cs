namespace Frolix.Server.Rooms;

/// <summary>
/// A clock that starts at the system's time, but doesn't change when the user changes the system's clock.
/// The deadlines of all games depend on it.
/// </summary>
sealed class SteadyTime(TimeProvider time) : TimeProvider
{
    static readonly TimeSpan MaxBreak = TimeSpan.FromDays(1);

    readonly long startTimestamp = time.GetTimestamp();
    DateTimeOffset startTime = time.GetUtcNow();

    /// <summary>The system's clock, which the user can change. It also continues while the computer is off.</summary>
    public DateTimeOffset SystemTime => time.GetUtcNow();

    public override DateTimeOffset GetUtcNow() => startTime + time.GetElapsedTime(startTimestamp);

    /// <summary>
    /// Continues an earlier server's clock without a break if the time since then is negative or very long.
    /// Games can't handle such a break.
    /// </summary>
    public void ContinueFrom(DateTimeOffset earlier)
    {
        var now = GetUtcNow();
        if (now < earlier || now - earlier > MaxBreak)
            startTime += earlier - now;
    }
}
