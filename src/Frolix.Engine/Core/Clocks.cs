namespace Frolix.Engine;

/// <summary>
/// The time of the running app. During a frame, only <see cref="RealTime"/> and <see cref="UtcNow"/> advance.
/// In a window, all times follow the system's clock, in tests a <see cref="ManualClock"/>.
/// </summary>
public static class Clocks
{
    static Clock Current => Platform.Current.Clock;

    /// <summary>Seconds of game time at the beginning of this frame. <see cref="TimeScale"/> changes their speed.</summary>
    public static double Time => Current.Time;

    /// <summary>Seconds of game time since the previous frame.</summary>
    public static float Delta => Current.Delta;

    /// <summary>Seconds since the start at the beginning of this frame. <see cref="TimeScale"/> has no effect.</summary>
    public static double UnscaledTime => Current.UnscaledTime;

    /// <summary>Seconds since the previous frame, at most 1. <see cref="TimeScale"/> has no effect.</summary>
    public static float UnscaledDelta => Current.UnscaledDelta;

    /// <summary>Seconds since the start, measured now instead of at the beginning of the frame.</summary>
    public static double RealTime => Current.RealTime;

    /// <summary>The system's time, measured now.</summary>
    public static DateTime UtcNow => Current.TimeProvider.GetUtcNow().UtcDateTime;

    /// <summary>The number of the current frame, from 1.</summary>
    public static long Frame => Current.Frame;

    /// <summary>The speed of the game time: 1 is normal, 0 stops it.</summary>
    public static float TimeScale
    {
        get => Current.TimeScale;
        set => Current.TimeScale = Math.Max(0, value);
    }

    /// <summary>Completes on the main thread after this many seconds of real time.</summary>
    public static Task Delay(double seconds) => Current.Delay(seconds);

    /// <summary>This app's clock for libraries that need a <see cref="TimeProvider"/>.</summary>
    public static TimeProvider AppTimeProvider => Current.TimeProvider;
}

/// <summary>The clock of one running app.</summary>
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
            // Posted to the main queue, so that code that awaits several tasks at once also continues in this frame.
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

    /// <summary>When the earliest delay ends, in seconds since the start. Infinite if there is none.</summary>
    public double NextDelayEndsAt => delays.Count == 0 ? double.PositiveInfinity : delays.Min(d => d.Due);
}

/// <summary>A clock that only moves when <see cref="Advance"/> is called.</summary>
public sealed class ManualClock(DateTimeOffset start) : TimeProvider
{
    long ticks;

    public ManualClock() : this(new DateTimeOffset(2026, 1, 1, 12, 0, 0, TimeSpan.Zero))
    {
    }

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override long GetTimestamp() => Interlocked.Read(ref ticks);

    public override DateTimeOffset GetUtcNow() => start.AddTicks(GetTimestamp());

    /// <summary>Changes the date and time without letting time pass, like a user who corrects the computer's clock.</summary>
    public void CorrectTime(double seconds) => start = start.AddSeconds(seconds);

    public void Advance(double seconds) => Interlocked.Add(ref ticks, (long)Math.Round(seconds * TimeSpan.TicksPerSecond));
}
