/*
 * Checks how microphone samples become a loudness and a talking state, with a fake device instead
 * of hardware. Each test enters the platform, adds a component to its scene and starts it, which
 * subscribes it to the fake, then pushes blocks of constant value through Say. Stopping the
 * component must remove its handler, which shows as a closed microphone.
 */
using Frolix.Devtools.Benches;
using Frolix.Engine;

namespace Frolix.Tests.Voice;

public sealed class MicrophoneTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly Platform app;
    readonly FakeMicrophone microphone = new();

    public MicrophoneTests() => app = new(new ManualClock(), folder) { Microphone = microphone };

    public void Dispose()
    {
        app.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    T Add<T>(T component) where T : Component
    {
        app.Scene.Root.Add(new SceneObject { Components = [component] });
        return component;
    }

    [Fact]
    public void The_level_is_measured_once_there_are_enough_samples()
    {
        using var _ = app.Enter();
        var input = Add(new MicInput());
        input.Enable();
        // 128 samples are still too few, so both values stay 0 until one more arrives. For a
        // constant .5, the loudness is the mean square, .5 * .5 = .25, and the RMS value is its
        // root, .5.
        microphone.Say(.5f, 128);
        input.UpdateMicLevel();
        Assert.Equal((0, 0), (input.MicLoudness, MicInput.RmsValue));

        microphone.Say(.5f, 1);
        input.UpdateMicLevel();
        Assert.Equal((.25f, .5f), (input.MicLoudness, MicInput.RmsValue));

        microphone.Say(0, 4000);
        input.UpdateMicLevel();
        Assert.Equal((0, 0), (input.MicLoudness, MicInput.RmsValue));
        input.Disable();
        Assert.False(microphone.IsOpen);
    }

    [Fact]
    public void Quiet_sound_does_not_count_as_talking()
    {
        using var _ = app.Enter();
        var level = Add(new RTCMicLevel());
        level.StartRecording();
        // The threshold for talking lies between .03 and .04.
        for (var i = 0; i < 50; i++)
            microphone.Say(.03f, 480);
        Assert.False(level.IsTalking());
        for (var i = 0; i < 50; i++)
            microphone.Say(.04f, 480);
        Assert.True(level.IsTalking());
        level.StopRecording();
        Assert.Equal((0, false), (level.GetLevel(), microphone.IsOpen));
    }

    sealed class FakeMicrophone : IMicrophone
    {
        SamplesHandler? onSamples;

        /// <summary>
        /// Removing the last handler makes the delegate null, which closes the microphone and turns
        /// Say into a no-op.
        /// </summary>
        public bool IsOpen => onSamples != null;

        public void Say(float loudness, int samples) => onSamples?.Invoke(Enumerable.Repeat(loudness, samples).ToArray());

        public void Start(SamplesHandler onSamples) => this.onSamples += onSamples;

        public void Stop(SamplesHandler onSamples) => this.onSamples -= onSamples;

        public void Dispose() { }
    }
}
