namespace Frolix.Wire;

/// <summary>
/// Logs what happens to the whole computer while the program runs, because it often explains lost connections:
/// sleep, changes of the clock, and changes of the home network.
/// </summary>
public sealed class ComputerLog : IDisposable
{
    static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(5), MinLoggedTime = TimeSpan.FromSeconds(10);

    readonly TimeProvider time;
    readonly Action<string> log;
    readonly ITimer timer;
    long checkedAt;
    DateTimeOffset clockAtCheck;
    string? addresses;

    /// <param name="log">Called on any thread.</param>
    public ComputerLog(TimeProvider time, Action<string> log)
    {
        this.time = time;
        this.log = log;
        checkedAt = time.GetTimestamp();
        clockAtCheck = time.GetUtcNow();
        timer = time.CreateTimer(_ => Check(), null, TimeSpan.Zero, CheckInterval);
    }

    public void Dispose() => timer.Dispose();

    internal void Check()
    {
        CheckTime();
        CheckNetwork();
    }

    void CheckTime()
    {
        var elapsed = time.GetElapsedTime(checkedAt);
        var pause = elapsed - CheckInterval;
        var clock = time.GetUtcNow();
        var change = clock - clockAtCheck - elapsed;
        checkedAt = time.GetTimestamp();
        clockAtCheck = clock;
        if (pause > MinLoggedTime)
            log($"This program didn't run for {pause.TotalSeconds:0} s: the computer slept, or the system has stopped the program.");
        if (change.Duration() > MinLoggedTime)
            log($"The computer's clock was set {(change > TimeSpan.Zero ? "forward" : "back")} by {change.Duration().TotalSeconds:0} s.");
    }

    void CheckNetwork()
    {
        var current = string.Join(", ", HomeNetwork.All().Select(network => network.Address));
        if (current == addresses)
            return;
        addresses = current;
        log(current.Length > 0
            ? $"This computer is now in a home network, with the address {current}."
            : "This computer is now in no home network.");
    }
}
