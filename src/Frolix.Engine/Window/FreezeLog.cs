namespace Frolix.Engine;

/// <summary>
/// Logs when a frame takes several seconds.
/// A timer watches the frames, so that the log has an entry even if a frame never ends.
/// </summary>
sealed class FreezeLog : IDisposable
{
    /// <summary>Seconds.</summary>
    const double MaxFrameTime = 3, CheckInterval = 1;

    readonly Clock clock;
    readonly ITimer timer;

    /// <summary>Seconds of real time; infinite between two frames.</summary>
    double frameStartedAt = double.PositiveInfinity;

    /// <summary>The processor time that the app had used at the start of the frame.</summary>
    TimeSpan processorTimeAtStart;

    bool isLogged;

    public FreezeLog(Clock clock)
    {
        this.clock = clock;
        var interval = TimeSpan.FromSeconds(CheckInterval);
        timer = clock.TimeProvider.CreateTimer(_ => CheckFrame(), null, interval, interval);
    }

    public void BeginFrame()
    {
        processorTimeAtStart = Environment.CpuUsage.TotalTime;
        Volatile.Write(ref frameStartedAt, clock.RealTime);
    }

    public void EndFrame()
    {
        var frameTime = clock.RealTime - frameStartedAt;
        Volatile.Write(ref frameStartedAt, double.PositiveInfinity);
        if (frameTime > MaxFrameTime)
            Log.Warning($"The window was frozen for {frameTime:0} s, and works again.");
        isLogged = false;
    }

    public void Dispose() => timer.Dispose();

    void CheckFrame()
    {
        if (isLogged || clock.RealTime - Volatile.Read(ref frameStartedAt) < MaxFrameTime)
            return;
        isLogged = true;
        var processorTime = (Environment.CpuUsage.TotalTime - processorTimeAtStart).TotalSeconds;
        Log.Warning($"The window is frozen: a picture takes more than {MaxFrameTime} s, and {processorTime:0.0} s of processor time.");
    }
}
