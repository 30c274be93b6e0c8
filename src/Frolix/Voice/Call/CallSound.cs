using Concentus;
using Concentus.Enums;
using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>Sends the microphone's sound to the other callers, and plays their voices.</summary>
sealed class CallSound : ILiveSound, IDisposable
{
    const int Rate = 16_000, Frame = Rate / 50, FrameTime = 20;
    const int Bitrate = 28_000, MaxPacketSize = 1000;
    const int MaxFramesBehind = 5;

    /// <summary>Milliseconds without a sample after which the microphone counts as stalled and is reopened.</summary>
    const double StalledAfter = 1500;

    /// <summary>
    /// Milliseconds between two attempts to reopen the microphone.
    /// Reopening an open microphone loses sound, so in this case the interval doubles with each attempt.
    /// </summary>
    const double ReopenInterval = 3000;

    /// <summary>Milliseconds without a sample after which the system seems to refuse access to the microphone.</summary>
    const double RefusedAfter = 8000;

    /// <summary>Milliseconds since the last attempt after which the interval is <see cref="ReopenInterval"/> again.</summary>
    const double StableAfter = 60_000;

    /// <summary>
    /// The speakers request several blocks at once, then none for a while. So each block corrects only this fraction of the
    /// difference between the played time and the clock.
    /// </summary>
    const double ClockCorrectionFraction = .002;

    /// <summary>
    /// Milliseconds. If the played time and the clock differ by more than this, the played time jumps to the clock.
    /// </summary>
    const double MaxClockDifference = 120;

    readonly NetCall call;
    readonly Platform app;
    readonly IOpusEncoder encoder = OpusCodecFactory.CreateEncoder(Rate, 1, OpusApplication.OPUS_APPLICATION_VOIP);
    readonly Decimator microphoneDecimator = new(), speakerDecimator = new();
    readonly EchoCanceller echoCanceller = new();
    readonly PlayedSound playedSound = new();
    readonly float[] frame = new float[Frame], speaker = new float[Frame];
    readonly float[] mono = new float[Mixer.Block], thinnedSpeaker = new float[Mixer.Block], thinnedMicrophone = new float[4096];
    readonly byte[] packet = new byte[MaxPacketSize];
    readonly double startedAt;
    int filled;
    uint number;
    double playedUntil, lastSampleAt, lastReopenedAt;
    double reopenDelay = ReopenInterval;

    public CallSound(NetCall call, Platform app)
    {
        this.call = call;
        this.app = app;

        encoder.Bitrate = Bitrate;
        encoder.UseInbandFEC = true;
        encoder.PacketLossPercent = 10;
        encoder.UseDTX = true;
        encoder.Complexity = 5;

        startedAt = lastSampleAt = lastReopenedAt = call.Time.Now;
        app.Microphone.Start(HandleMicrophoneSound);
        app.Mixer.LiveSound = this;
    }

    public volatile bool IsMuted;

    public volatile bool HasLoudspeaker = true;

    bool IsMicrophoneStalled => call.Time.Now - lastSampleAt > StalledAfter;

    /// <summary>The microphone's error. Null while it is unknown whether the microphone works.</summary>
    public MicrophoneError? Trouble
    {
        get
        {
            if (!IsMicrophoneStalled)
                return lastSampleAt == startedAt ? null : MicrophoneError.None;
            if (app.Microphone.Error is not MicrophoneError.None and var known)
                return known;
            return call.Time.Now - lastSampleAt > RefusedAfter ? MicrophoneError.Refused : null;
        }
    }

    public bool HasNoSpeakers => app.Mixer.IsSilent;

    /// <summary>
    /// Reports how loud each caller was since the last call of this method, and reopens a stalled microphone.
    /// </summary>
    public void Update(Action<CallEvent> report)
    {
        var now = call.Time.Now;
        if (app.Mixer.IsSilent)
        {
            // Without speakers nothing requests the sound, but the loudness of the callers is still needed.
            for (var remainingBlocks = 40; remainingBlocks > 0 && playedUntil < now; remainingBlocks--)
            {
                Array.Clear(silence);
                MixInto(silence);
            }
        }

        foreach (var peer in call.Peers)
            if (Interlocked.Exchange(ref peer.Speech.Loudness, -1) is >= 0 and var loudness)
                report(new(CallEventKind.AudioFrames, peer.Number, Loudness: loudness));

        if (!IsMicrophoneStalled && !playedSound.IsMicrophoneLate)
            return;
        var isOpen = app.Microphone.Error == MicrophoneError.None;
        if (now - lastReopenedAt < (isOpen ? reopenDelay : ReopenInterval))
            return;

        if (isOpen)
            reopenDelay = now - lastReopenedAt > StableAfter ? ReopenInterval : 2 * reopenDelay;
        lastReopenedAt = now;
        app.Microphone.Stop(HandleMicrophoneSound);
        playedSound.Restart();
        app.Microphone.Start(HandleMicrophoneSound);
    }

    readonly float[] silence = new float[2 * Mixer.Block];

    /// <summary>Runs on the microphone's thread.</summary>
    void HandleMicrophoneSound(ReadOnlySpan<float> samples)
    {
        lastSampleAt = call.Time.Now;
        while (samples.Length > 0)
        {
            var part = samples[..Math.Min(samples.Length, 3000)];
            samples = samples[part.Length..];
            var count = microphoneDecimator.Process(part, thinnedMicrophone);
            foreach (var sample in thinnedMicrophone.AsSpan(0, count))
            {
                frame[filled++] = sample;
                if (filled < Frame)
                    continue;
                filled = 0;
                SendFrame();
            }
        }
    }

    void SendFrame()
    {
        // The microphone was stalled, so the numbers of the missing frames are skipped.
        var due = (uint)(call.Time.Now / FrameTime);
        if (due > number + MaxFramesBehind)
            number = due;

        playedSound.Take(speaker, call.Time.Now);
        if (HasLoudspeaker)
            echoCanceller.Process(frame, speaker);

        var length = IsMuted ? 0 : encoder.Encode(frame, Frame, packet, packet.Length);
        // A packet of two bytes contains no voice.
        if (length > 2)
            foreach (var peer in call.Peers)
                peer.SendVoice(number, packet.AsSpan(0, length));
        number++;
    }

    /// <summary>Runs on the speakers' thread.</summary>
    public void MixInto(Span<float> block)
    {
        var now = call.Time.Now;
        playedUntil = Math.Abs(now - playedUntil) > MaxClockDifference
            ? now
            : playedUntil + 1000.0 * Mixer.Block / Mixer.Rate + (now - playedUntil) * ClockCorrectionFraction;
        foreach (var peer in call.Peers)
            if (peer.IsConnected)
                peer.Speech.Add(block, peer.VoiceBuffer, peer.Volume, playedUntil);
    }

    public void OnPlayed(ReadOnlySpan<float> block)
    {
        for (var i = 0; i < mono.Length; i++)
            mono[i] = (block[2 * i] + block[2 * i + 1]) / 2;
        playedSound.Put(thinnedSpeaker.AsSpan(0, speakerDecimator.Process(mono, thinnedSpeaker)), call.Time.Now);
    }

    public void Dispose()
    {
        app.Mixer.LiveSound = null;
        app.Microphone.Stop(HandleMicrophoneSound);
    }
}
