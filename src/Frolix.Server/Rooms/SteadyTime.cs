namespace Frolix.Server.Rooms;

/// <summary>
/// Begins at the given clock's time and then only counts on. Games have their deadlines on the server's clock, so it must not
/// jump when somebody sets the system's.
/// </summary>
sealed class SteadyTime(TimeProvider time) : TimeProvider
{
    readonly DateTimeOffset begun = time.GetUtcNow();
    readonly long start = time.GetTimestamp();

    public override DateTimeOffset GetUtcNow() => begun + time.GetElapsedTime(start);
}
