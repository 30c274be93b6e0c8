using Frolix.Engine;
using Frolix.Framework;
using Frolix.Voice;

namespace Frolix.Devtools.Samples;

/// <summary>Four buttons that try the microphone out; the log says how loud it is.</summary>
sealed class MicLevelSample : Component
{
    readonly RTCMicLevel mic = new();
    bool started;

    public static IEnumerable<Sample> All => [new("Voice/microphone", () => Platform.Current.Scene.Root.Add(new MicPanel { Components = [new MicLevelSample()] }))];

    protected override void OnCreate()
    {
        Object.Add(mic);
        Object.Add(new Column
        {
            Anchor = Anchor.TopLeft,
            Children =
            [
                Make("Audio", mic.StartAudioSession),
                Make("Start", () => { mic.StartRecording(); started = true; }),
                Make("Stop", () => { mic.StopRecording(); started = false; }),
                Make("Get", Tell),
            ],
        });

        static SoftButton Make(string name, Action act) => new()
        {
            Text = name, Width = 500, Height = 300,
            Tapped = () =>
            {
                Log.Error(name);
                act();
            },
        };
    }

    protected override void OnStep()
    {
        if (started)
            Tell();
    }

    void Tell() => Log.Error($"{mic.GetLevel()}");

    sealed class MicPanel : StagePanel;
}
