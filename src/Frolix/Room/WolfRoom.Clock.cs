using Frolix.Engine;

namespace Frolix.Room;

/// <summary>
/// The clocks that all devices in a room share, in milliseconds. The server clock never stops.
/// The logic clock stops while the room is suspended. The game clock also stops while the host has paused the game,
/// and a player's clock also stops while that player has paused. Without a time limit, the remaining time is negative,
/// so check <see cref="IsActionNoTimeLimit"/> or <see cref="IsSpeakNoTimeLimit"/> first.
/// </summary>
partial class WolfRoom
{
    /// <summary>Seconds between two synchronisations of the clock, and before the next attempt after a failure.</summary>
    const float intervalServerSync = 20, SyncRetryDelay = 3;

    /// <summary>
    /// A slower response is too inaccurate to set the clock.
    /// Only the first response, on entering a room, is always used.
    /// </summary>
    const double MaxRoundTripMilliseconds = 500;

    double serverTimeOffset;

    /// <summary>Seconds of real time; -1 outside of a room.</summary>
    double nextServerSyncTime = -1;

    /// <summary>Whether the next synchronisation may fail, because the device has just slept.</summary>
    bool ignoreSyncTimeOnce;

    double appPauseTime = double.NegativeInfinity;

    public long ServerNow => (long)(DeviceNow + serverTimeOffset);

    public long LogicNow => roomStatus.suspended
        ? (long)roomStatus.suspend_start - roomStatus.suspend_time
        : ServerNow - roomStatus.suspend_time;

    public long GameNow => roomStatus.paused
        ? (long)roomStatus.pause_start - roomStatus.pause_time
        : LogicNow - roomStatus.pause_time;

    /// <summary>The game clock without the player's pauses in this day and round.</summary>
    public long PlayerNow(string uid)
    {
        var player = Player(uid);
        return !IsPauseCurrent(player) ? GameNow
            : player.paused ? (long)player.pause_start - player.pause_time
            : GameNow - player.pause_time;
    }

    public bool PlayerPaused(string uid) => Player(uid) is { paused: true } player && IsPauseCurrent(player);

    public bool CurrentPlayerPaused => PlayerPaused(UID(CurrentPID()));

    /// <summary>
    /// The time until the next state if this one has ended, otherwise the remaining time for actions.
    /// Negative without a time limit, so check <see cref="IsActionNoTimeLimit"/> first.
    /// </summary>
    public long TimeLeft => TimeLeftAt(GameNow, TotalRoundTime);

    /// <summary>Whether the state has ended or has a deadline, even if the deadline has not passed yet.</summary>
    public bool StateExpired => roomStatus.state_ended || roomStatus.state_end > 0;

    /// <summary>Whether the players' time for actions is over.</summary>
    public bool HasFinishedAction => !IsActionNoTimeLimit && TimeLeft <= 0 || StateFinished;

    /// <summary>Whether the speaker's time is over.</summary>
    public bool IsFinishedSpeak => !IsSpeakNoTimeLimit && TimeLeft_Speak <= 0 || StateFinished;

    /// <summary>The whole time for actions in this state.</summary>
    public int TotalRoundTime => settings.action_time + roomStatus.extra_round_time;

    /// <summary>The remaining time if the state lasts this long.</summary>
    public long TimeLeftFor(long l) => TimeLeftAt(GameNow, l + roomStatus.extra_round_time);

    public long TimeLeftForPlayer(string uid) => TimeLeftAt(PlayerNow(uid), TotalRoundTime);

    public long TimeLeftForCurrentPlayer => TimeLeftForPlayer(UID(CurrentPID()));

    public long TimeLeftForHost => TimeLeftForPlayer(roomStatus.host ?? "");

    public long TimeLeft_Speak => roomStatus.state_start + settings.speak_time + roomStatus.extra_round_time - GameNow;

    /// <summary>The time since the beginning of the state.</summary>
    public long TimeElasped => GameNow - roomStatus.state_start;

    public float TimeElasped_s => TimeElasped * .001f;

    /// <summary>Whether the state has ended or its deadline has passed.</summary>
    public bool StateFinished => roomStatus.state_ended || roomStatus.state_end > 0 && GameNow >= roomStatus.state_end;

    public bool HasFinishedActionForPlayer(string uid) => !IsActionNoTimeLimit && TimeLeftForPlayer(uid) <= 0 || StateFinished;

    public bool HasFinishedActionForHost() => HasFinishedActionForPlayer(roomStatus.host ?? "");

    /// <summary>Stops or continues the local player's clock.</summary>
    public void SetSelfPlayerPause(bool b)
    {
        if (b == PlayerPaused(self_uid))
            return;

        var player = selfPlayer;
        if (!IsPauseCurrent(player))
            player.pause_time = 0;
        if (b)
            player.pause_start = GameNow;
        else
            player.pause_time += GameNow - (long)player.pause_start;

        player.paused = b;
        player.pause_day = roomStatus.day;
        player.pause_round = roomStatus.round;
        UploadPlayer(player);
    }

    /// <summary>Stops or continues the game clock for everybody. Only for the host.</summary>
    public void SetGamePause(bool b)
    {
        if (b == roomStatus.paused)
            return;
        if (b)
            roomStatus.pause_start = LogicNow;
        else
            roomStatus.pause_time += LogicNow - (long)roomStatus.pause_start;

        roomStatus.paused = b;
        roomStatus.pause_day = roomStatus.day;
        roomStatus.pause_round = roomStatus.round;
        UploadRoomStatus(roomStatus);
    }

    /// <summary>Independent of the system's clock, so that a change of that clock doesn't end a turn.</summary>
    static double DeviceNow => Clocks.RealTime * 1000;

    bool IsPauseCurrent(Wolf.Player player) => player.pause_day == roomStatus.day && player.pause_round == roomStatus.round;

    long TimeLeftAt(long now, long timeLimit) =>
        roomStatus.state_ended ? roomStatus.next_state_start - GameNow
        : roomStatus.state_end <= 0 ? roomStatus.state_start + timeLimit - now
        : roomStatus.state_end - GameNow;

    /// <param name="RTT">Milliseconds from the request to the response.</param>
    /// <param name="serverTime">The server's Unix time in the response.</param>
    void SyncTimeSuccess(double RTT, double serverTime)
    {
        serverTimeOffset = RTT * .5 + serverTime - DeviceNow;
        nextServerSyncTime = Clocks.RealTime + intervalServerSync;
        Engine.Log.Info($"latency: {RTT * .5}, serverDelta: {serverTimeOffset}, serverTime: {serverTime}, localTime: {DeviceNow}");
    }

    void SyncTimeFailed()
    {
        nextServerSyncTime = Clocks.RealTime + SyncRetryDelay;
        lossReason = $"the server didn't respond within {WolfSocket.syncTimeout * .001:0.0} s";
        Raise(OnSyncTimeout);
    }

    void SyncTime()
    {
        if (!connected || nextServerSyncTime == -1 || Clocks.RealTime <= nextServerSyncTime)
            return;
        nextServerSyncTime = Clocks.RealTime + intervalServerSync;
        AutoTimeSync().Forget();
    }

    async Task AutoTimeSync()
    {
        var visit = currentVisit;
        var response = await socket.ServerTime();
        if (visit != currentVisit)
            return;
        if (response is { failed: false, RTT: > MaxRoundTripMilliseconds })
            nextServerSyncTime = Clocks.RealTime + SyncRetryDelay;
        else if (!response.failed)
            SyncTimeSuccess(response.RTT, response.serverTime);
        else if (!ignoreSyncTimeOnce)
            SyncTimeFailed();
        ignoreSyncTimeOnce = false;
    }

    void OnSuspended(bool isAsleep)
    {
        ignoreSyncTimeOnce = true;
        appPauseTime = Clocks.RealTime;
        // This device's clock may have stopped during the sleep.
        if (nextServerSyncTime != -1)
            nextServerSyncTime = appPauseTime;
    }
}
