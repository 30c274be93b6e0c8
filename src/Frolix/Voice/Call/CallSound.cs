using Concentus;
using Concentus.Enums;
using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>From the microphone to the others, and from them to the speakers.</summary>
sealed class CallSound : ILiveSound, IDisposable
{
    const int Rate = 16_000, Frame = Rate / 50, FrameTime = 20;
    const int Bitrate = 28_000, MostPacket = 1000;
    const int MostBehind = 5;

    /// <summary>
    /// Milliseconds without a sample after which a microphone is opened anew, and after which it never will be heard. One
    /// that is open loses sound by that: until it has been well for long, the next try comes twice as late.
    /// </summary>
    const double Deaf = 1500, TryAgain = 3000, Hopeless = 8000, Long = 60_000;

    /// <summary>The speakers take sound in gulps: this part of the difference is made up for in each block.</summary>
    const double Steady = .002, Jump = 120;

    readonly NetCall call;
    readonly Platform app;
    readonly IOpusEncoder encoder = OpusCodecFactory.CreateEncoder(Rate, 1, OpusApplication.OPUS_APPLICATION_VOIP);
    readonly Decimator ofMicrophone = new(), ofSpeaker = new();
    readonly EchoCanceller echo = new();
    readonly PlayedSound played = new();
    readonly float[] frame = new float[Frame], speaker = new float[Frame];
    readonly float[] single = new float[Mixer.Block], thinned = new float[Mixer.Block], heardThin = new float[4096];
    readonly byte[] packet = new byte[MostPacket];
    readonly double begun;
    int filled;
    uint number;
    double playing, lastHeard, lastTry;
    double patience = TryAgain;

    public CallSound(NetCall call, Platform app)
    {
        this.call = call;
        this.app = app;

        encoder.Bitrate = Bitrate;
        encoder.UseInbandFEC = true;
        encoder.PacketLossPercent = 10;
        encoder.UseDTX = true;
        encoder.Complexity = 5;

        begun = lastHeard = lastTry = call.Time.Now;
        app.Microphone.Start(Hear);
        app.Mixer.Live = this;
    }

    public volatile bool IsMuted;

    public volatile bool HasLoudspeaker = true;

    bool IsDeaf => call.Time.Now - lastHeard > Deaf;

    /// <summary>Null while it may yet be heard.</summary>
    public MicrophoneTrouble? Trouble
    {
        get
        {
            if (!IsDeaf)
                return lastHeard == begun ? null : MicrophoneTrouble.None;
            if (app.Microphone.Trouble is not MicrophoneTrouble.None and var known)
                return known;
            return call.Time.Now - lastHeard > Hopeless ? MicrophoneTrouble.Refused : null;
        }
    }

    public bool IsSilent => app.Mixer.IsSilent;

    /// <summary>Tells how loud everybody was since the last time, and looks after the devices.</summary>
    public void Update(Action<CallEvent> tell)
    {
        var now = call.Time.Now;
        if (app.Mixer.IsSilent)
        {
            // Nobody takes the sound, but who speaks is seen all the same.
            for (var most = 40; most > 0 && playing < now; most--)
            {
                Array.Clear(silence);
                Add(silence);
            }
        }

        foreach (var peer in call.Peers)
            if (Interlocked.Exchange(ref peer.Speech.Loudness, -1) is >= 0 and var loudness)
                tell(new(CallEventKind.AudioFrames, peer.Number, Loudness: loudness));

        if (!IsDeaf && !played.IsLeftBehind)
            return;
        var isOpen = app.Microphone.Trouble == MicrophoneTrouble.None;
        if (now - lastTry < (isOpen ? patience : TryAgain))
            return;

        if (isOpen)
            patience = now - lastTry > Long ? TryAgain : 2 * patience;
        lastTry = now;
        app.Microphone.Stop(Hear);
        played.Restart();
        app.Microphone.Start(Hear);
    }

    readonly float[] silence = new float[2 * Mixer.Block];

    /// <summary>On the microphone's thread.</summary>
    void Hear(ReadOnlySpan<float> samples)
    {
        lastHeard = call.Time.Now;
        while (samples.Length > 0)
        {
            var part = samples[..Math.Min(samples.Length, 3000)];
            samples = samples[part.Length..];
            var count = ofMicrophone.Process(part, heardThin);
            foreach (var sample in heardThin.AsSpan(0, count))
            {
                frame[filled++] = sample;
                if (filled < Frame)
                    continue;
                filled = 0;
                Speak();
            }
        }
    }

    void Speak()
    {
        // A microphone that stood still has missed something.
        var due = (uint)(call.Time.Now / FrameTime);
        if (due > number + MostBehind)
            number = due;

        played.Take(speaker, call.Time.Now);
        if (HasLoudspeaker)
            echo.Process(frame, speaker);

        var length = IsMuted ? 0 : encoder.Encode(frame, Frame, packet, packet.Length);
        // Two bytes say that nothing is said.
        if (length > 2)
            foreach (var peer in call.Peers)
                peer.SendVoice(number, packet.AsSpan(0, length));
        number++;
    }

    /// <summary>On the speakers' thread.</summary>
    public void Add(Span<float> block)
    {
        var now = call.Time.Now;
        playing = Math.Abs(now - playing) > Jump ? now : playing + 1000.0 * Mixer.Block / Mixer.Rate + (now - playing) * Steady;
        foreach (var peer in call.Peers)
            if (peer.IsConnected)
                peer.Speech.Add(block, peer.Sound, peer.Volume, playing);
    }

    public void Played(ReadOnlySpan<float> block)
    {
        for (var i = 0; i < single.Length; i++)
            single[i] = (block[2 * i] + block[2 * i + 1]) / 2;
        played.Put(thinned.AsSpan(0, ofSpeaker.Process(single, thinned)), call.Time.Now);
    }

    public void Dispose()
    {
        app.Mixer.Live = null;
        app.Microphone.Stop(Hear);
    }
}
