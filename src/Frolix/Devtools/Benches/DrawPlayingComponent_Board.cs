using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Voice;

namespace Frolix.Devtools.Benches;

/// <summary>
/// Shares a canvas in a call, without a room.
/// Each drawing step is sent directly to the other callers, who see it a little later.
/// </summary>
/// <param name="server">The server on which the callers meet.</param>
public sealed class DrawPlayingComponent_Board(ICallFactory calls, string server, IBoardCanvas canvas) : SharedBoard(canvas)
{
    /// <summary>Seconds to wait until the call listens.</summary>
    const double CallTimeout = 10;

    /// <summary>Much more than a real drawing needs.</summary>
    const int MaxSteps = 500_000;

    const string Request = "request";

    /// <summary>All steps that were drawn in this window.</summary>
    readonly List<Drawable.Step> persistBucket = [];

    ICall? mCall;
    Func<double>? GetServerNow;
    Action<int>? OnConnected;
    bool isListening, hasFailed;

    public override double ServerNow => GetServerNow?.Invoke() ?? new DateTimeOffset(Clocks.UtcNow).ToUnixTimeMilliseconds();

    protected override void OnEnable()
    {
        remoteDrawable.ResetCanvas();
        currentBucket.Clear();
        persistBucket.Clear();
        replayBucket.Clear();
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        CleanupCall();
    }

    /// <summary>Joins the call with this name. True if the call listens in time.</summary>
    /// <param name="OnConnected">Called for each caller who connects.</param>
    public async Task<bool> Join(string id, Func<double>? ServerNow, Action<int>? OnConnected)
    {
        GetServerNow = ServerNow;
        this.OnConnected = OnConnected;
        if (Setup() is not { } call)
            return false;

        call.Listen(id);
        for (var until = Clocks.RealTime + CallTimeout; Clocks.RealTime < until && mCall == call && !isListening;)
            await Clocks.Delay(.05);
        return mCall == call && isListening;
    }

    /// <summary>Requests all steps that another caller has drawn.</summary>
    public void RequestBucket(int connection)
    {
        Log.Info("Request full bucket");
        mCall?.Send(Request, true, connection);
    }

    /// <summary>
    /// Sends all steps that were drawn in this window.
    /// They are sent reliably, because a large message would rarely arrive complete otherwise.
    /// </summary>
    public void SendFullBucket(int connection)
    {
        Log.Info("Send full bucket");
        foreach (var bucket in Pack(persistBucket))
            mCall?.Send(bucket, true, connection);
    }

    ICall? Setup()
    {
        CleanupCall();
        mCall = calls.Begin(server, audio: false, HandleCallEvent);
        if (mCall == null)
            return null;

        remoteDrawable.ResetCanvas();
        currentBucket.Clear();
        replayBucket.Clear();
        return mCall;
    }

    void CleanupCall()
    {
        isListening = hasFailed = false;
        CallExtensions.End(ref mCall);
    }

    void ResetCall()
    {
        CleanupCall();
        remoteDrawable.ResetCanvas();
        currentBucket.Clear();
        persistBucket.Clear();
    }

    protected override void OnStep(Drawable.Step step)
    {
        if (mCall == null)
            return;
        step.time = ServerNow;
        currentBucket.Add(step);
        persistBucket.Add(step);
    }

    protected override void OnStep()
    {
        mCall?.Update();
        if (hasFailed)
            ResetCall();
        if (mCall != null)
            SendAndReplay();
    }

    public override void SendBucket()
    {
        foreach (var bucket in Pack(currentBucket))
            mCall?.Send(bucket, false);
        currentBucket.Clear();
    }

    void HandleCallEvent(CallEvent callEvent)
    {
        switch (callEvent.Kind)
        {
            case CallEventKind.WaitingForIncomingCall:
                Log.Info($"Waiting for incoming call address: {callEvent.Text}");
                isListening = true;
                break;
            case CallEventKind.CallAccepted:
                Log.Info($"Connection established: {callEvent.Connection}");
                OnConnected?.Invoke(callEvent.Connection);
                break;
            case CallEventKind.CallEnded:
                Log.Info($"on call ended: {callEvent.Connection}");
                break;
            case CallEventKind.Message when callEvent.Text == Request && remoteDrawable.Enabled:
                SendFullBucket(callEvent.Connection);
                break;
            case CallEventKind.DataMessage:
                Receive(callEvent.Data!);
                break;
            case CallEventKind.ConnectionFailed or CallEventKind.ListeningFailed:
                Log.Error($"Error: {callEvent.Text}");
                hasFailed = true;
                break;
        }
    }

    void Receive(byte[] bytes)
    {
        try
        {
            var steps = Wolf.StepBucket.unmarshal(bytes).steps;
            if (replayBucket.Count + steps.Count > MaxSteps)
                throw new InvalidDataException("too much");
            replayBucket.AddRange(steps);
            Log.Info($"Received {bytes.Length} bytes, {steps.Count} steps");
        }
        catch (InvalidDataException e)
        {
            Log.Error($"A drawing from the call: {e.Message}");
        }
    }
}
