namespace Frolix.Engine;

/// <summary>
/// All time of the app. Values that say "this frame" stay the same until the next frame begins;
/// the window drives them from the system's clock, tests from a <see cref="ManualClock"/>.
/// </summary>
public static class Clocks
{
    static Clock Current => Platform.Current.Clock;

    /// <summary>Seconds of game time at this frame; runs at <see cref="TimeScale"/>.</summary>
    public static double Time => Current.Time;

    /// <summary>Seconds of game time since the previous frame.</summary>
    public static float Delta => Current.Delta;

    /// <summary>Seconds since start at this frame, whatever the time scale.</summary>
    public static double UnscaledTime => Current.UnscaledTime;

    /// <summary>Seconds since the previous frame, whatever the time scale; never more than 1.</summary>
    public static float UnscaledDelta => Current.UnscaledDelta;

    /// <summary>Seconds since start, read now rather than at the start of the frame.</summary>
    public static double RealTime => Current.RealTime;

    /// <summary>The system's time, read now.</summary>
    public static DateTime UtcNow => Current.TimeProvider.GetUtcNow().UtcDateTime;

    /// <summary>Number of the running frame, from 1.</summary>
    public static long Frame => Current.Frame;

    /// <summary>Speed of the game time; 1 is normal, 0 stands still.</summary>
    public static float TimeScale
    {
        get => Current.TimeScale;
        set => Current.TimeScale = Math.Max(0, value);
    }

    /// <summary>Completes on the main thread once this much real time has passed.</summary>
    public static Task Delay(double seconds) => Current.Delay(seconds);

    /// <summary>The clock behind these values, for libraries that take a <see cref="TimeProvider"/>.</summary>
    public static TimeProvider AppTimeProvider => Current.TimeProvider;
}

/// <summary>The state behind <see cref="Clocks"/> for one running app.</summary>
sealed class Clock(TimeProvider timeProvider)
{
    readonly long startTimestamp = timeProvider.GetTimestamp();
    readonly List<(double Due, TaskCompletionSource Done)> delays = [];

    public TimeProvider TimeProvider { get; } = timeProvider;
    public double Time { get; private set; }
    public float Delta { get; private set; }
    public double UnscaledTime { get; private set; }
    public float UnscaledDelta { get; private set; }
    public long Frame { get; private set; }
    public float TimeScale { get; set; } = 1;
    public double RealTime => TimeProvider.GetElapsedTime(startTimestamp).TotalSeconds;

    public void BeginFrame()
    {
        var now = RealTime;
        Frame++;
        UnscaledDelta = (float)Math.Clamp(now - UnscaledTime, 0, 1);
        UnscaledTime = now;
        Delta = UnscaledDelta * TimeScale;
        Time += Delta;

        for (var i = 0; i < delays.Count; i++)
        {
            if (delays[i].Due > now)
                continue;
            // By the frame's queue, so that whoever waits for one of several things goes on in this frame too.
            SynchronizationContext.Current!.Post(static done => ((TaskCompletionSource)done!).SetResult(), delays[i].Done);
            delays.RemoveAt(i);
            i--;
        }
    }

    public Task Delay(double seconds)
    {
        var done = new TaskCompletionSource();
        delays.Add((RealTime + seconds, done));
        return done.Task;
    }

    /// <summary>When the earliest delay ends, in seconds since start; infinite when none runs.</summary>
    public double NextDelayEndsAt => delays.Count == 0 ? double.PositiveInfinity : delays.Min(d => d.Due);
}

/// <summary>A clock that stands still until it is moved on by hand.</summary>
public sealed class ManualClock(DateTimeOffset start) : TimeProvider
{
    long ticks;

    public ManualClock() : this(new DateTimeOffset(2026, 1, 1, 12, 0, 0, TimeSpan.Zero))
    {
    }

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override long GetTimestamp() => Interlocked.Read(ref ticks);

    public override DateTimeOffset GetUtcNow() => start.AddTicks(GetTimestamp());

    public void Advance(double seconds) => Interlocked.Add(ref ticks, (long)Math.Round(seconds * TimeSpan.TicksPerSecond));
}
