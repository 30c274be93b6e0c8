namespace Frolix.Voice;

/// <summary>Milliseconds since the call began, for its own threads.</summary>
sealed class CallTime(TimeProvider source)
{
    readonly long start = source.GetTimestamp();

    public double Now => source.GetElapsedTime(start).TotalMilliseconds;
}
