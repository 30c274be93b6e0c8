using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Devtools.Benches;

/// <summary>Lists all sounds of the app, and plays them once, in a loop or as music.</summary>
static class SoundBench
{
    public static StagePanel CreateScreen()
    {
        // Silences the music of the menus.
        user.audio.bgm_rolloff = 0;

        var page = new ToolPage(
            "Sounds",
            "Tap a sound to hear it. In a loop or as music it fades in, and out when it is tapped again.");
        var audio = new AudioController();
        var playModes = page.Add(new Segments { Texts = ["Once", "Loop", "Music"], Anchor = Anchor.FillMiddle });

        page.Add(new Checkbox { Label = { Text = "Music" }, IsOn = AudioController.IsMusicOn, Changed = _ => audio.ToggleMusic() });
        page.Add(new SliderBar { Anchor = Anchor.FillMiddle, Value = 1, Changed = audio.SetBGMVolume });
        page.Add(new Checkbox { Label = { Text = "Effects" }, IsOn = AudioController.IsSoundOn, Changed = _ => audio.ToggleSFX() });
        page.Add(new SliderBar { Anchor = Anchor.FillMiddle, Value = 1, Changed = audio.SetSFXVolume });
        page.AddButton("A wheel runs down", () =>
            audio.PlayOneShot(AudioController.CreateLoopingAudioClipFromCurve(4, 40, "wheel", Ease.Out, .3f)));

        var names = Directory.GetFiles(Path.Combine(Assets.Folder, "sound"), "*.ogg")
            .Select(file => Path.GetFileNameWithoutExtension(file))
            .Order(StringComparer.Ordinal);
        page.LogPanel.Active = false;
        page.LogPanel.Parent!.Add(new PaperPanel
        {
            Anchor = Anchor.Fill,
            Children =
            [
                new ScrollView
                {
                    Children =
                    [
                        new UIGrid
                        {
                            Anchor = Anchor.FillTop,
                            Columns = 3, CellSize = new(0, 84),
                            Gap = Theme.Gap4, LineGap = Theme.Gap3,
                            Children = [.. names.Select(CreateSoundButton)],
                        },
                    ],
                },
            ],
        });
        page.Screen.Add(audio);
        return page.Screen;

        Button CreateSoundButton(string name)
        {
            var clip = AudioSet.getSFX(name)!;
            var source = audio.CreateSource();
            var loops = false;
            return new SoftButton { Text = name, Height = 72, Anchor = Anchor.FillTop, Tapped = Play };

            void Play()
            {
                switch (playModes.Selected)
                {
                    case 0:
                        audio.PlayOneShot(clip);
                        break;
                    case 2 when audio.audioSource_music.IsPlaying && audio.audioSource_music.Clip == clip:
                        audio.FadeOutMusic();
                        break;
                    case 2:
                        audio.FadeInMusic(clip);
                        break;
                    default:
                        loops = !loops;
                        if (loops)
                            audio.FadeInLoopSFX(source, clip);
                        else
                            audio.FadeOutLoopSFX(source);
                        break;
                }
            }
        }
    }
}
