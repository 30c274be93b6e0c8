namespace Frolix.Engine;

/// <summary>
/// Logs when a frame takes several seconds, and when the computer's clock was changed.
/// A timer watches the frames, so that the log has an entry even if a frame never ends.
/// </summary>
sealed class FreezeLog : IDisposable
{
    /// <summary>Seconds.</summary>
    const double MaxFrameTime = 3, CheckInterval = 1, MinClockChange = 10;

    readonly Clock clock;
    readonly ITimer timer;

    /// <summary>The system's time at which the app started. This only changes if the clock is changed.</summary>
    DateTimeOffset startTime;

    /// <summary>Seconds of real time; infinite between two frames.</summary>
    double frameBegin = double.PositiveInfinity;

    bool isLogged;

    public FreezeLog(Clock clock)
    {
        this.clock = clock;
        startTime = FindStartTime();
        var interval = TimeSpan.FromSeconds(CheckInterval);
        timer = clock.TimeProvider.CreateTimer(_ => CheckFrame(), null, interval, interval);
    }

    public void BeginFrame()
    {
        var clockChange = (FindStartTime() - startTime).TotalSeconds;
        if (Math.Abs(clockChange) > MinClockChange)
        {
            Log.Notice($"The computer's clock was changed by {clockChange:0} s.");
            startTime = FindStartTime();
        }
        Volatile.Write(ref frameBegin, clock.RealTime);
    }

    public void EndFrame()
    {
        var frameTime = clock.RealTime - frameBegin;
        Volatile.Write(ref frameBegin, double.PositiveInfinity);
        if (frameTime > MaxFrameTime)
            Log.Warning($"The window was frozen for {frameTime:0} s, and works again.");
        isLogged = false;
    }

    public void Dispose() => timer.Dispose();

    void CheckFrame()
    {
        if (isLogged || clock.RealTime - Volatile.Read(ref frameBegin) < MaxFrameTime)
            return;
        isLogged = true;
        Log.Warning($"The window is frozen: the app has been working on one picture for more than {MaxFrameTime} s.");
    }

    DateTimeOffset FindStartTime() => clock.TimeProvider.GetUtcNow().AddSeconds(-clock.RealTime);
}
