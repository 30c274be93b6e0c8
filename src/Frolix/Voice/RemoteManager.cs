using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Voice;

/// <summary>
/// The call of the voice room: who is there, who talks, and how loud each is for this player. Only members of the room are
/// believed, each known by a certificate that stands in the member's record;
/// what somebody else says in the call counts for nothing, and no voice goes there.
/// </summary>
public sealed class RemoteManager(ICallFactory callFactory) : Service
{
    const string Alive = "alive", LoudspeakerPreference = "rtc_ls";

    /// <summary>
    /// Seconds: to wait for the call, between two signs of life, until one is missed,
    /// and for which a verdict over a voice holds.
    /// </summary>
    const double ListenTimeout = 10, AliveInterval = 5, AliveTimeout = 10, TalkingTimeout = 2;

    /// <summary>The mean of the absolute 16-bit samples from which on somebody talks.</summary>
    const float MinTalkingLoudness = 300;

    const float LoudspeakerDelay = .1f;
    const int MaxAliveLength = 205;

    readonly Dictionary<int, double> d_alive = [], d_rms_alive = [];
    readonly Dictionary<int, bool> d_rms = [];

    /// <summary>By certificate.</summary>
    readonly Dictionary<string, int> d_connection = [];

    /// <summary>Who each of them claims to be.</summary>
    readonly Dictionary<int, string> d_uid = [];

    readonly Dictionary<string, bool> d_mute = [];
    readonly Dictionary<string, float> d_vol = [];

    ICall? mCall;
    bool hasFailed;
    double lastAliveTime;

    public static RemoteManager Instance => FindService<RemoteManager>();

    public ICallFactory CallFactory => callFactory;

    /// <summary>What a member of the voice room proves in the call; empty for anybody else.</summary>
    public Func<string, string> CertificateOf { get; set; } = _ => "";

    /// <summary>What this player proves there; empty without a call.</summary>
    public string Certificate => connected ? mCall!.Certificate : "";

    /// <summary>The call listens: others can come in.</summary>
    public bool connected { get; private set; }

    /// <summary>A call is being set up.</summary>
    public bool b_settingUp { get; private set; }

    /// <summary>This player, as the others know them.</summary>
    public string uid { get; private set; } = "";

    public bool b_mute { get; private set; }

    /// <summary>The others are heard from loudspeakers, not in headphones.</summary>
    public bool b_loudspeaker { get; private set; } = true;

    /// <summary>
    /// Why the others can't hear this player, or this player them, as a key of the text table; empty when all is well.
    /// A lost line changes nothing about it.
    /// </summary>
    public string TroubleKey { get; private set; } = "";

    protected override void OnCreate()
    {
        base.OnCreate();
        b_loudspeaker = Preferences.GetInt(LoudspeakerPreference, 1) == 1;
    }

    protected override void OnDestroy()
    {
        CleanupCall();
        base.OnDestroy();
    }

    /// <summary>Starts a call, in place of another one. True when it listens in time.</summary>
    /// <param name="id">
    /// Its address; whoever has the same one is in the same call.
    /// That of a room begins with the code, and goes on with the member's uid and secret.
    /// </param>
    /// <param name="server">Where the callers meet.</param>
    public async Task<bool> Join(string uid, string id, string server)
    {
        CleanupCall();
        if (uid.Length == 0 || id.Length == 0)
            return false;
        this.uid = uid;

        mCall = callFactory.Begin(server, audio: true, HandleEvent);
        if (mCall is not { } call)
            return false;

        b_settingUp = true;
        call.IsMuted = b_mute;
        call.Listen(id);

        var until = Clocks.RealTime + ListenTimeout;
        while (Clocks.RealTime < until && mCall == call && !connected)
            await Clocks.Delay(.05);
        if (mCall != call)
            return false;

        b_settingUp = false;
        if (connected)
            SetLoudspeaker(b_loudspeaker);
        return connected;
    }

    /// <summary>Ends the call and forgets what was set in it.</summary>
    public void Leave()
    {
        CleanupCall();
        d_mute.Clear();
        d_vol.Clear();
        b_mute = false;
        TroubleKey = "";
    }

    void CleanupCall()
    {
        JUtils.SetAmbient();
        connected = b_settingUp = hasFailed = false;
        d_connection.Clear();
        d_uid.Clear();
        d_alive.Clear();
        d_rms.Clear();
        d_rms_alive.Clear();
        CallExtensions.End(ref mCall);
    }

    void HandleEvent(CallEvent callEvent)
    {
        switch (callEvent.Kind)
        {
            case CallEventKind.WaitingForIncomingCall:
                Log.Info($"Waiting for incoming call address: {callEvent.Text.Split(' ')[0]}");
                connected = true;
                break;
            case CallEventKind.CallAccepted:
                Log.Info("Connection established");
                d_connection[callEvent.Text] = callEvent.Connection;
                SendAlive();
                break;
            case CallEventKind.Message when callEvent.Text.Length <= MaxAliveLength && callEvent.Text.StartsWith(Alive, StringComparison.Ordinal):
                d_uid[callEvent.Connection] = callEvent.Text[Alive.Length..];
                d_alive[callEvent.Connection] = Clocks.RealTime;
                break;
            case CallEventKind.AudioFrames:
                d_rms[callEvent.Connection] = callEvent.Loudness >= MinTalkingLoudness;
                d_rms_alive[callEvent.Connection] = Clocks.RealTime;
                break;
            case CallEventKind.ConnectionFailed or CallEventKind.ListeningFailed:
                Log.Error($"Error: {callEvent.Text}");
                hasFailed = true;
                break;
        }
    }

    bool IsAlive(int connection) => d_alive.TryGetValue(connection, out var time) && Clocks.RealTime - time < AliveTimeout;

    /// <summary>A member who is in the call; null for anybody else.</summary>
    int? FindConnection(string other)
    {
        if (other == uid || !d_connection.TryGetValue(CertificateOf(other), out var connection))
            return null;
        return d_uid.GetValueOrDefault(connection) == other ? connection : null;
    }

    public bool IsConnected(string other) => FindConnection(other) is { } connection && IsAlive(connection);

    /// <summary>Whether another member talks now. This player never does.</summary>
    public bool Talking(string other) =>
        FindConnection(other) is { } connection
        && IsAlive(connection)
        && d_rms_alive.TryGetValue(connection, out var time)
        && Clocks.RealTime - time <= TalkingTimeout
        && d_rms[connection];

    public bool IsMuted(string other) => other == uid ? b_mute : IsConnected(other) && d_mute.GetValueOrDefault(other);

    public void Mute(string other, bool b)
    {
        if (other == uid)
            SelfMute(b);
        else if (IsConnected(other))
            d_mute[other] = b;
        ApplyVolumes();
    }

    public void SelfMute(bool b)
    {
        b_mute = b;
        mCall?.IsMuted = b;
    }

    public bool IsSelfMute() => b_mute;

    /// <summary>How loud a member is for this player; 1 is as they speak.</summary>
    public float Vol(string other) => IsConnected(other) ? d_vol.GetValueOrDefault(other, 1) : 1;

    public void SetVol(string other, float f)
    {
        if (!IsConnected(other))
            return;
        d_vol[other] = f;
        ApplyVolumes();
    }

    public void SetLoudspeaker(bool b)
    {
        b_loudspeaker = b;
        Preferences.SetInt(LoudspeakerPreference, b ? 1 : 0);
        var id = (this, "loudspeaker");
        Platform.Current.Scene.Sequences.Kill(id);
        new Sequence(id, unscaled: true).Wait(LoudspeakerDelay).Call(() => callFactory.HasLoudspeaker = b_loudspeaker);
    }

    public bool IsLoudspeaker() => b_loudspeaker;

    public void SendAlive() => mCall?.Send(Alive + uid);

    protected override void OnStep()
    {
        mCall?.Update();
        if (hasFailed)
            CleanupCall();
        ApplyVolumes();
        mCall?.IsMuted = b_mute;
        AudioSourceController.Instance.AreFriendsAudible = b_loudspeaker && d_alive.Keys.Any(IsAlive);

        if (!connected)
            return;
        if (mCall!.Trouble is { } trouble)
            TroubleKey = Key(trouble, mCall.HasNoSpeakers);

        if (Clocks.RealTime - lastAliveTime <= AliveInterval)
            return;
        lastAliveTime = Clocks.RealTime;
        SendAlive();
    }

    static string Key(MicrophoneError trouble, bool isSilent) => (trouble, isSilent) switch
    {
        (MicrophoneError.None, false) => "",
        (MicrophoneError.None, true) => "Remote_Main_no_speakers",
        (_, true) => "Remote_Main_no_sound",
        (MicrophoneError.Missing, _) => "Remote_Main_no_mic",
        _ => "Remote_Main_mic_refused",
    };

    /// <summary>Also for those who have come back since they were muted.</summary>
    void ApplyVolumes()
    {
        if (mCall == null)
            return;
        foreach (var (connection, other) in d_uid)
        {
            mCall.SetVolume(connection, d_mute.GetValueOrDefault(other) ? 0 : d_vol.GetValueOrDefault(other, 1));
            mCall.SetVoiceAllowed(connection, FindConnection(other) == connection);
        }
    }
}
