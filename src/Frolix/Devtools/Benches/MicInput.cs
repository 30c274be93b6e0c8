using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools.Benches;

/// <summary>Measures in each frame how loud the microphone's latest samples are.</summary>
public sealed class MicInput : Service
{
    /// <summary>The number of samples that are measured.</summary>
    public const int sampleWindow = 128;

    readonly Lock gate = new();
    readonly float[] waveData = new float[sampleWindow];
    long position;
    float level;
    bool isOn;

    public static MicInput? Inctance => FindService<MicInput>();

    /// <summary>The highest squared sample. <see cref="RmsValue"/> is the root of the samples' mean square.</summary>
    public float MicLoudness { get; private set; }

    public static float RmsValue => Inctance?.level ?? 0;

    public void Enable()
    {
        isOn = true;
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
        Platform.Current.Microphone.Start(StoreSamples);
    }

    public void StopMicrophone()
    {
        Platform.Current.Microphone.Stop(StoreSamples);
        lock (gate)
            position = 0;
    }

    /// <summary>Stores the latest samples.</summary>
    void StoreSamples(ReadOnlySpan<float> samples)
    {
        lock (gate)
        {
            position += samples.Length;
            var last = samples[Math.Max(0, samples.Length - sampleWindow)..];
            waveData.AsSpan(last.Length).CopyTo(waveData);
            last.CopyTo(waveData.AsSpan(sampleWindow - last.Length));
        }
    }

    /// <summary>Measures the latest samples. Both levels are 0 until enough samples have arrived.</summary>
    public void UpdateMicLevel()
    {
        MicLoudness = 0;
        level = 0;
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
            level = MathF.Sqrt(sum / sampleWindow);
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Platform.Current.SleepChanged += OnSuspended;
    }

    protected override void OnStep()
    {
        if (!isOn)
            return;
        UpdateMicLevel();
        Log.Info($"lvl: {MicLoudness}");
    }

    protected override void OnDestroy()
    {
        Platform.Current.SleepChanged -= OnSuspended;
        StopMicrophone();
        base.OnDestroy();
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
