using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Voice;

/// <summary>
/// The call of the voice room: who is connected, who talks, and how loud each member is on this device.
/// Members prove the certificate that is in their record of the room.
/// Other callers are ignored, and no voice is sent to them.
/// </summary>
public sealed class RemoteManager(ICallFactory callFactory) : Service
{
    const string Alive = "alive", LoudspeakerPreference = "rtc_ls";

    /// <summary>Seconds to wait until the call listens.</summary>
    const double ListenTimeout = 10;

    /// <summary>Seconds between two sent alive messages.</summary>
    const double AliveInterval = 5;

    /// <summary>Seconds without an alive message after which a caller counts as not connected.</summary>
    const double AliveTimeout = 10;

    /// <summary>Seconds for which the measured loudness of a caller is valid.</summary>
    const double TalkingTimeout = 2;

    /// <summary>A caller counts as talking if the mean of the absolute 16-bit samples is at least this high.</summary>
    const float MinTalkingLoudness = 300;

    const float LoudspeakerDelay = .1f;
    const int MaxAliveLength = 205;

    readonly Dictionary<int, double> d_alive = [], d_rms_alive = [];
    readonly Dictionary<int, bool> d_rms = [];

    /// <summary>The connection that belongs to each certificate.</summary>
    readonly Dictionary<string, int> d_connection = [];

    /// <summary>The player that each connection claims to be.</summary>
    readonly Dictionary<int, string> d_uid = [];

    readonly Dictionary<string, bool> d_mute = [];
    readonly Dictionary<string, float> d_vol = [];

    ICall? mCall;
    bool hasFailed;
    double lastAliveTime;

    public static RemoteManager Instance => FindService<RemoteManager>();

    public ICallFactory CallFactory => callFactory;

    /// <summary>Returns the certificate of a member of the voice room, or an empty text for other players.</summary>
    public Func<string, string> CertificateOf { get; set; } = _ => "";

    /// <summary>This player's certificate in the call. Empty if there is no call.</summary>
    public string Certificate => connected ? mCall!.Certificate : "";

    /// <summary>Whether the call listens, so that others can join.</summary>
    public bool connected { get; private set; }

    /// <summary>Whether a call is being set up.</summary>
    public bool b_settingUp { get; private set; }

    /// <summary>This player's id in the voice room.</summary>
    public string uid { get; private set; } = "";

    public bool b_mute { get; private set; }

    /// <summary>Whether the others are heard from loudspeakers, not from headphones.</summary>
    public bool b_loudspeaker { get; private set; } = true;

    /// <summary>
    /// The text key of the reason why this player can't be heard or can't hear the others.
    /// Empty if there is no problem. A lost connection doesn't change the key.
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

    /// <summary>Starts a call and ends the previous one. False if the new call doesn't listen in time.</summary>
    /// <param name="id">The address of the call. For a room, this is the code, followed by the member's uid and secret.</param>
    /// <param name="server">The server where the callers meet.</param>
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

    /// <summary>Ends the call and resets its settings.</summary>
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
            case CallEventKind.Message
                when callEvent.Text.Length <= MaxAliveLength && callEvent.Text.StartsWith(Alive, StringComparison.Ordinal):
                d_uid[callEvent.Connection] = callEvent.Text[Alive.Length..];
                d_alive[callEvent.Connection] = Clocks.RealTime;
                break;
            case CallEventKind.AudioFrames:
                d_rms[callEvent.Connection] = callEvent.Loudness >= MinTalkingLoudness;
                d_rms_alive[callEvent.Connection] = Clocks.RealTime;
                break;
            case CallEventKind.ConnectionFailed or CallEventKind.ListeningFailed:
                hasFailed = true;
                // When the player changes to another voice room, the server of the previous one ends its call.
                if (RemoteRoom.Instance.HasLeft())
                    break;
                var result = callEvent.Kind == CallEventKind.ListeningFailed ? "The voice call can't begin" : "The voice call has ended";
                Log.Error($"Error: {callEvent.Text}. {result}.");
                break;
        }
    }

    bool IsAlive(int connection) => d_alive.TryGetValue(connection, out var time) && Clocks.RealTime - time < AliveTimeout;

    /// <summary>The connection of another member. Null for players who aren't in the call.</summary>
    int? FindConnection(string other)
    {
        if (other == uid || !d_connection.TryGetValue(CertificateOf(other), out var connection))
            return null;
        return d_uid.GetValueOrDefault(connection) == other ? connection : null;
    }

    public bool IsConnected(string other) => FindConnection(other) is { } connection && IsAlive(connection);

    /// <summary>Whether another member is talking. Always false for this player.</summary>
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

    /// <summary>The volume of a member on this device. 1 is the original volume.</summary>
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

    /// <summary>Also applies the settings to members who have reconnected.</summary>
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
