using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>Tells each frame how loud the last moment at the microphone was.</summary>
public sealed class MicInput : Component
{
    /// <summary>The number of samples that are measured.</summary>
    public const int sampleWindow = 128;

    readonly Lock gate = new();
    readonly float[] waveData = new float[sampleWindow];
    long position;
    bool isOn;

    public static MicInput? Inctance { get; private set; }

    /// <summary>The largest squared sample, and the root of their mean.</summary>
    public float MicLoudness { get; private set; }

    public static float RmsValue { get; private set; }

    public void Enable()
    {
        isOn = true;
        Inctance = this;
        InitMic();
    }

    public void Disable()
    {
        isOn = false;
        StopMicrophone();
    }

    void InitMic()
    {
        StopMicrophone();
        Platform.Current.Microphone.Start(Hear);
    }

    public void StopMicrophone()
    {
        Platform.Current.Microphone.Stop(Hear);
        lock (gate)
            position = 0;
    }

    /// <summary>Keeps the last samples.</summary>
    void Hear(ReadOnlySpan<float> samples)
    {
        lock (gate)
        {
            position += samples.Length;
            var last = samples[Math.Max(0, samples.Length - sampleWindow)..];
            waveData.AsSpan(last.Length).CopyTo(waveData);
            last.CopyTo(waveData.AsSpan(sampleWindow - last.Length));
        }
    }

    /// <summary>Measures the last samples; nothing until there are more than the window holds.</summary>
    public void UpdateMicLevel()
    {
        (MicLoudness, RmsValue) = (0, 0);
        lock (gate)
        {
            if (position <= sampleWindow)
                return;
            var sum = 0f;
            foreach (var sample in waveData)
            {
                sum += sample * sample;
                MicLoudness = Math.Max(MicLoudness, sample * sample);
            }
            RmsValue = MathF.Sqrt(sum / sampleWindow);
        }
    }

    protected override void OnCreate() => Platform.Current.Suspended += OnSuspended;

    protected override void OnStep()
    {
        if (!isOn)
            return;
        UpdateMicLevel();
        Log.Info($"lvl: {MicLoudness}");
    }

    protected override void OnDestroy()
    {
        Platform.Current.Suspended -= OnSuspended;
        StopMicrophone();
    }

    void OnSuspended(bool asleep)
    {
        if (!isOn)
            return;
        if (asleep)
            StopMicrophone();
        else
            InitMic();
    }
}
