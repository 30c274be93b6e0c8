using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools.Benches;

/// <summary>How loud the user speaks, on a scale on which talking begins at 1000.</summary>
public sealed class RTCMicLevel : Service
{
    public const float MicLevelTalkThreshold_Android = 1000;

    /// <summary>Of what was measured before, this much still counts after each hearing.</summary>
    const float PreviousLevelWeight = .7f;

    volatile float level;

    public static RTCMicLevel? Instance => FindService<RTCMicLevel>();

    protected override void OnDestroy()
    {
        StopRecording();
        base.OnDestroy();
    }

    /// <summary>A computer's sound needs no preparation.</summary>
    public void StartAudioSession() { }

    public void StartRecording()
    {
        StopRecording();
        Platform.Current.Microphone.Start(MeasureLevel);
    }

    public void StopRecording()
    {
        Platform.Current.Microphone.Stop(MeasureLevel);
        level = 0;
    }

    public float GetLevel() => level;

    public bool IsTalking() => GetLevel() > MicLevelTalkThreshold_Android;

    /// <summary>The root mean square as 16-bit samples.</summary>
    void MeasureLevel(ReadOnlySpan<float> samples)
    {
        if (samples.Length == 0)
            return;
        var sum = 0f;
        foreach (var sample in samples)
            sum += sample * sample;
        level = PreviousLevelWeight * level + (1 - PreviousLevelWeight) * MathF.Sqrt(sum / samples.Length) * 32768;
    }
}
