using Frolix.Devtools.Benches;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools.Samples;

/// <summary>Four buttons for testing the microphone. The log and a number show how loud it is.</summary>
sealed class MicLevelSample : Component
{
    readonly RTCMicLevel mic = new();
    readonly MicInput input = new();
    readonly Label level = new() { Anchor = Anchor.Centre, FontSize = Theme.H1, Text = "0.000" };
    bool started;

    public static IEnumerable<Sample> All =>
    [
        new("Voice/microphone", () => Platform.Current.Scene.Root.Add(new MicPanel { Components = [new MicLevelSample()] })),
    ];

    protected override void OnCreate()
    {
        Object.Add(mic);
        Object.Add(input);
        Object.Add(level);
        Object.Add(new Column
        {
            Anchor = Anchor.TopLeft,
            Children =
            [
                CreateButton("Audio", mic.StartAudioSession),
                CreateButton("Start", () =>
                {
                    mic.StartRecording();
                    input.Enable();
                    started = true;
                }),
                CreateButton("Stop", () =>
                {
                    mic.StopRecording();
                    input.Disable();
                    started = false;
                }),
                CreateButton("Get", LogMicrophone),
            ],
        });

        static SoftButton CreateButton(string name, Action act) => new()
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
        if (!started)
            return;
        LogMicrophone();
        level.Text = FormattableString.Invariant($"{MicInput.RmsValue:0.000}");
    }

    void LogMicrophone() => Log.Error($"{mic.GetLevel()}");

    sealed class MicPanel : StagePanel;
}
