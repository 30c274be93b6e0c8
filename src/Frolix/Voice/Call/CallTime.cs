namespace Frolix.Voice;

/// <summary>The clock for the threads of a call, in milliseconds since the call began.</summary>
sealed class CallTime(TimeProvider source)
{
    readonly long start = source.GetTimestamp();

    public double Now => source.GetElapsedTime(start).TotalMilliseconds;
}
