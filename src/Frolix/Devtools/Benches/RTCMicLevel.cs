using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools.Benches;

/// <summary>Measures how loud the user speaks. Above 1000, the user counts as talking.</summary>
public sealed class RTCMicLevel : Service
{
    public const float MicLevelTalkThreshold_Android = 1000;

    /// <summary>The weight of the previous level when new samples are measured.</summary>
    const float PreviousLevelWeight = .7f;

    volatile float level;

    public static RTCMicLevel? Instance => FindService<RTCMicLevel>();

    protected override void OnDestroy()
    {
        StopRecording();
        base.OnDestroy();
    }

    /// <summary>Does nothing, because a computer's sound needs no preparation.</summary>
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

    /// <summary>Measures the root mean square, as for 16-bit samples.</summary>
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
