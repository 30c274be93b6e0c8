using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Charades;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Tests.Games;

/// <summary>A round of charades on a machine with a camera.</summary>
public sealed class FilmedRoundTests : TablePlay
{
    readonly Ear microphone = new();

    [Fact]
    public void The_film_leaves_out_pauses_and_is_kept_when_the_players_want_it()
    {
        stage.Platform.Microphone = microphone;
        stage.Platform.Camera = new Eye();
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
        Assert.Equal(-20, Level("sfx_rolloff"));
        Assert.True(stage.RunUntil(() => stage.Sounds().Contains("ding"), 8));
        Assert.Equal((UIView.Guess_Result, 0), (View, Level("sfx_rolloff")));
        Assert.False(microphone.IsOn);

        // The film is written on a thread of its own.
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
        Assert.Equal(0, Level("bgm_rolloff"));
        Tap("btn_replay");
        stage.Run(1);
        Assert.Equal(-80, Level("bgm_rolloff"));

        // There is a way back from the question.
        Tap("Next player");
        Assert.NotNull(stage.Find("It is deleted when you go on."));
        stage.Press(Key.Escape);
        stage.Run(.5);
        Assert.Equal((UIView.Guess_Result, null), (View, stage.Find("Delete it")));

        Tap("Next player");
        Tap("Save");
        Assert.Equal(UIView.Guess_Playing, View);
        Assert.False(File.Exists(file));
        Assert.Single(Directory.GetFiles(stage.Platform.Albums.Films, "*.mp4"));

        // It can be read, and isn't said of the next film.
        var note = stage.Scene.Root.Children.OfType<SpeechNote>().Single();
        stage.Run(2);
        Assert.Equal(1, note.Alpha);
        Assert.True(stage.RunUntil(() => View == UIView.Guess_Result, 20));
        Assert.True(note.IsDestroyed);
    }

    /// <summary>Decibels.</summary>
    int Level(string group) => (int)Math.Round(stage.Platform.Mixer.GetFloat(group));

    [Fact]
    public void Who_goes_to_a_friends_room_before_the_round_takes_no_camera_along()
    {
        stage.Platform.Camera = new Eye();
        user.menu.Guess_ChooseCategory_Selected("animals");
        Assert.True(stage.RunUntil(() => stage.Find("btn_replay") is { IsActive: true }));
        user.menu.Guess_Settings_Next(30);
        Settle();
        Assert.Equal((UIView.Guess_Tutorial, true), (View, ReplayController.Instance.IsPrepared));
        MenuController.StopAllGames();
        Assert.False(ReplayController.Instance.IsPrepared);
    }

    /// <summary>It opens, and stays dark.</summary>
    [Fact]
    public void Who_gets_no_film_since_another_program_has_the_camera_reads_why()
    {
        stage.Platform.Camera = new Eye { IsTaken = true };
        user.menu.Guess_ChooseCategory_Selected("animals");
        Assert.True(stage.RunUntil(() => stage.Find("btn_replay") is { IsActive: true }));
        user.menu.Guess_Settings_Next(0);
        Settle();
        Tap("btn_next");
        Assert.True(stage.RunUntil(() => View == UIView.Guess_Result, 12));
        Assert.True(SpinWait.SpinUntil(() =>
        {
            stage.Run(.1);
            return stage.Sees("No video: is another program using the camera?");
        }, 120_000));
    }

    sealed class Ear : IMicrophone
    {
        public bool IsOn { get; private set; }

        public void Start(Heard heard) => IsOn = true;

        public void Stop(Heard heard) => IsOn = false;

        public void Dispose() { }
    }

    sealed class Eye : ICamera
    {
        int pictures;

        public bool IsTaken { get; init; }

        public Task<bool> Find() => Task.FromResult(true);

        public void Start() { }

        /// <summary>Ten a second.</summary>
        public SKImage? Take() => !IsTaken && pictures++ % 6 == 0 ? SKImage.Create(new SKImageInfo(64, 48)) : null;

        public void Stop() { }

        public void Dispose() { }
    }
}
