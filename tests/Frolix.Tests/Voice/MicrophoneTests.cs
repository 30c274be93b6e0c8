using Frolix.Devtools.Benches;
using Frolix.Engine;

namespace Frolix.Tests.Voice;

public sealed class MicrophoneTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly Platform app;
    readonly Mouth mouth = new();

    public MicrophoneTests() => app = new(new SteppedTime(), folder) { Microphone = mouth };

    public void Dispose()
    {
        app.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    T Add<T>(T part) where T : Component
    {
        app.Scene.Root.Add(new SceneObject { Components = [part] });
        return part;
    }

    [Fact]
    public void The_last_moment_is_measured_once_it_is_whole()
    {
        using var _ = app.Enter();
        var input = Add(new MicInput());
        input.Enable();
        mouth.Say(.5f, 128);
        input.UpdateMicLevel();
        Assert.Equal((0, 0), (input.MicLoudness, MicInput.RmsValue));

        mouth.Say(.5f, 1);
        input.UpdateMicLevel();
        Assert.Equal((.25f, .5f), (input.MicLoudness, MicInput.RmsValue));

        mouth.Say(0, 4000);
        input.UpdateMicLevel();
        Assert.Equal((0, 0), (input.MicLoudness, MicInput.RmsValue));
        input.Disable();
        Assert.False(mouth.IsHeard);
    }

    [Fact]
    public void Talking_is_louder_than_the_room()
    {
        using var _ = app.Enter();
        var level = Add(new RTCMicLevel());
        level.StartRecording();
        for (var i = 0; i < 50; i++)
            mouth.Say(.03f, 480);
        Assert.False(level.IsTalking());
        for (var i = 0; i < 50; i++)
            mouth.Say(.04f, 480);
        Assert.True(level.IsTalking());
        level.StopRecording();
        Assert.Equal((0, false), (level.GetLevel(), mouth.IsHeard));
    }

    sealed class Mouth : IMicrophone
    {
        Heard? heard;

        public bool IsHeard => heard != null;

        public void Say(float loudness, int samples) => heard?.Invoke(Enumerable.Repeat(loudness, samples).ToArray());

        public void Start(Heard heard) => this.heard += heard;

        public void Stop(Heard heard) => this.heard -= heard;

        public void Dispose() { }
    }
}
