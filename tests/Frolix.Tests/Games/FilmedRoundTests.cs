using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Charades;
using Frolix.Room;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Tests.Games;

/// <summary>A round of charades that a camera films.</summary>
public sealed class FilmedRoundTests : AppTestBase
{
    readonly FakeMicrophone microphone = new();

    [Fact]
    public void A_round_is_filmed_without_its_pauses_and_the_video_can_be_saved()
    {
        stage.Platform.Microphone = microphone;
        stage.Platform.Camera = new FakeCamera();
        user.menu.Guess_ChooseCategory_Selected("animals");
        Assert.True(stage.RunUntil(() => stage.Find("btn_replay") is { IsActive: true }));
        user.data.customPlaytime = false;
        user.menu.Guess_Settings_Next(2);
        Settle();
        Tap("btn_next");
        Assert.True(stage.RunUntil(() => GuessGame.Instance.state == GuessGame.State.PLAYING, 8));
        Assert.True(microphone.IsOn);

        stage.Run(1);
        stage.Press(Key.Escape);
        Settle();
        stage.Run(30);
        stage.Press(Key.Escape);
        Assert.Equal(-20, VolumeOf("sfx_rolloff"));
        Assert.True(stage.RunUntil(() => stage.PlayingSounds().Contains("ding"), 8));
        Assert.Equal((UIView.Guess_Result, 0), (View, VolumeOf("sfx_rolloff")));
        Assert.False(microphone.IsOn);

        // The video is written on a background thread.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            stage.Run(.1);
            return ReplayController.Instance.filepath != null;
        }, 120_000));
        var file = ReplayController.Instance.filepath!;
        using (var film = new FilmReader(file))
        {
            Assert.Equal((RoundFilm.Width, RoundFilm.Height), (film.Width, film.Height));
            film.Seek(TimeSpan.MaxValue);
            Assert.InRange(film.NextTime!.Value.TotalSeconds, 2, 4);
        }

        Settle();
        stage.Run(1);
        Assert.Equal(0, VolumeOf("bgm_rolloff"));
        Tap("btn_replay");
        stage.Run(1);
        Assert.Equal(-80, VolumeOf("bgm_rolloff"));

        // Closing the window would delete the video.
        Assert.False(user.menu.ConfirmClosing(() => { }));
        Settle();
        Assert.Contains(user.loc("Guess_Result_closing"), stage.Texts());
        Tap("common_btn_stay");

        // Joining a friend would delete the video too.
        user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, "12345", "Karen").ToLink(""));
        stage.Run(1);
        Assert.Contains(stage.Texts(), text => text.EndsWith(user.loc("Wolf_Join_Dlink_leaves_result"), StringComparison.Ordinal));
        Tap("Wolf_Join_Dlink_btn_no");

        // Escape returns from the question to the result.
        Tap("Guess_Result_btn_restart");
        Assert.NotNull(stage.Find("Guess_Result_confirm_desc"));
        stage.Press(Key.Escape);
        stage.Run(.5);
        Assert.Equal((UIView.Guess_Result, null), (View, stage.Find("Delete it")));

        Tap("Guess_Result_btn_restart");
        Tap("common_btn_save");
        Assert.Equal(UIView.Guess_Playing, View);
        Assert.False(File.Exists(file));
        Assert.Single(Directory.GetFiles(stage.Platform.Albums.Films, "*.mp4"));

        // The toast can be read, but disappears before the next result.
        var toast = stage.Scene.Root.Children.OfType<Toast>().Single();
        stage.Run(2);
        Assert.Equal(1, toast.Alpha);
        Assert.True(stage.RunUntil(() => View == UIView.Guess_Result, 20));
        Assert.True(toast.IsDestroyed);

        // The new video can be lost too, even while it is being written.
        Assert.True(GuessGame.Instance.HasUnsavedFilm);
        user.menu.Guess_Result_Quit();
        Settle();
        Assert.True(user.menu.ConfirmClosing(() => { }));
    }

    /// <summary>In decibels.</summary>
    int VolumeOf(string group) => (int)Math.Round(stage.Platform.Mixer.GetVolume(group));

    [Fact]
    public void The_camera_is_released_if_the_player_leaves_before_the_round()
    {
        stage.Platform.Camera = new FakeCamera();
        user.menu.Guess_ChooseCategory_Selected("animals");
        Assert.True(stage.RunUntil(() => stage.Find("btn_replay") is { IsActive: true }));
        user.menu.Guess_Settings_Next(30);
        Settle();
        Assert.Equal((UIView.Guess_Tutorial, true), (View, ReplayController.Instance.IsPrepared));
        MenuController.StopAllGames();
        Assert.False(ReplayController.Instance.IsPrepared);
    }

    /// <summary>The camera opens, but delivers no frames.</summary>
    [Fact]
    public void Players_are_told_if_another_program_blocks_the_camera()
    {
        stage.Platform.Camera = new FakeCamera { IsInUse = true };
        user.menu.Guess_ChooseCategory_Selected("animals");
        Assert.True(stage.RunUntil(() => stage.Find("btn_replay") is { IsActive: true }));
        user.menu.Guess_Settings_Next(0);
        Settle();
        Tap("btn_next");
        Assert.True(stage.RunUntil(() => View == UIView.Guess_Result, 12));
        Assert.True(SpinWait.SpinUntil(() =>
        {
            stage.Run(.1);
            return stage.Shows("There's no video. Is another program using the camera?");
        }, 120_000));
    }

    sealed class FakeMicrophone : IMicrophone
    {
        public bool IsOn { get; private set; }

        public void Start(SamplesHandler onSamples) => IsOn = true;

        public void Stop(SamplesHandler onSamples) => IsOn = false;

        public void Dispose() { }
    }

    sealed class FakeCamera : ICamera
    {
        int frameCount;

        public bool IsInUse { get; init; }

        public Task<bool> IsAvailable() => Task.FromResult(true);

        public void Start() { }

        /// <summary>Returns ten frames a second.</summary>
        public SKImage? TakeFrame() => !IsInUse && frameCount++ % 6 == 0 ? SKImage.Create(new SKImageInfo(64, 48)) : null;

        public void Stop() { }

        public void Dispose() { }
    }
}
