using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Room;

/// <summary>
/// Checks regularly whether the player's room server can be reached,
/// so that screens can warn before a room is hosted or joined.
/// </summary>
public sealed class ConnectionTester(IRoomApp app) : Service
{
    /// <summary>Seconds between two tests, and until a server that doesn't respond counts as unreachable.</summary>
    const float TestInterval = 15, ResponseTimeout = 5;

    float f_timeout;

    /// <summary>The last result in the log file.</summary>
    string lastResult = "";

    CancellationTokenSource? currentTest;

    public static ConnectionTester Instance => FindService<ConnectionTester>();

    public bool b_testingConnection { get; private set; }

    /// <summary>Whether the last test has finished.</summary>
    public bool b_testedConnection { get; private set; }

    /// <summary>The result of the last finished test.</summary>
    public bool b_hasConnection { get; private set; }

    protected override void OnCreate()
    {
        base.OnCreate();
        Platform.Current.SleepChanged += OnSuspended;
        TestConnection().Forget();
    }

    protected override void OnStep()
    {
        f_timeout -= Clocks.UnscaledDelta;
        if (f_timeout < 0 && !b_testingConnection)
            TestConnection().Forget();
    }

    protected override void OnDestroy()
    {
        currentTest?.Cancel();
        Platform.Current.SleepChanged -= OnSuspended;
        base.OnDestroy();
    }

    /// <summary>Tests the connection now. Cancels a test that is still running.</summary>
    public async Task TestConnection()
    {
        currentTest?.Cancel();
        currentTest = new();
        var test = currentTest;
        f_timeout = TestInterval;
        b_testingConnection = true;
        b_testedConnection = false;

        var isReachable = await IsServerReachable(test.Token);
        if (test != currentTest || IsDestroyed)
            return;

        b_hasConnection = isReachable;
        b_testingConnection = false;
        b_testedConnection = true;
    }

    /// <summary>The server on this computer needs no network, and it is started when a room is hosted.</summary>
    async Task<bool> IsServerReachable(CancellationToken cancel)
    {
        var server = app.ServerIP.Server;
        if (server == LocalServer.Address)
            return true;
        var response = await Web.Get($"http://{server}/query/0", timeout: ResponseTimeout, cancel: cancel);
        var isReachable = response.Status != 0;
        var outcome = isReachable ? "can be reached" : $"can't be reached: {response.Error}";
        var result = $"The {app.ServerIP.Description} {outcome}";
        if (result != lastResult && !cancel.IsCancellationRequested)
            Log.Notice(result);
        lastResult = result;
        return isReachable;
    }

    void OnSuspended(bool isAsleep)
    {
        if (!isAsleep)
            TestConnection().Forget();
    }
}
