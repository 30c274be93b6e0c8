using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Games.Drawing.Guessing;
using Frolix.Room;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Tests.Games;

/// <summary>Saving drawings and videos in the gallery of draw and guess.</summary>
public sealed class DrawGalleryTests : IDisposable
{
    readonly Stage stage = new(new App(), new StartOptions { Language = "english", Sample = "Draw_Result/drawing" });

    public void Dispose() => stage.Dispose();

    [Fact]
    public void A_complete_drawing_can_be_saved_as_a_picture_and_as_a_video_during_its_replay()
    {
        WaitUntil(() => Sees("Save picture"));
        var albums = stage.Platform.Albums;
        WaitUntil(() => LastStrokeNumber() is > 0 and < 3);
        stage.Tap("Draw_Result_btn_pic_save");
        using (var picture = SKBitmap.Decode(Assert.Single(Directory.GetFiles(albums.Pictures, "*_board.png"))))
        {
            Assert.Equal((Drawable.SheetWidth, Drawable.SheetHeight), (picture.Width, picture.Height));
            // The sample draws a house, and its door last.
            Assert.True(InkPixelCount(picture) > 40_000);
        }
        stage.Run(5);

        // If a video can't be saved, the player reads so and can choose another folder.
        var blockedFolder = Path.Combine(albums.Pictures, "file");
        File.WriteAllText(blockedFolder, "");
        stage.Platform.Albums = new Albums(blockedFolder, blockedFolder);
        stage.Tap("Draw_Result_btn_mov_save");
        stage.Run(1);
        Assert.True(stage.Find("5 s") is Pressable { Enabled: false });
        stage.Tap("Draw_Result_btn_mov_full");
        WaitUntil(() => Sees("We couldn't make the video."));

        var otherFolder = Path.Combine(albums.Films, "other");
        Directory.CreateDirectory(otherFolder);
        stage.Platform.FileDialogs = new FixedFolderDialog(otherFolder);
        stage.Run(.1);
        stage.Tap("Draw_Result_btn_mov_full");
        WaitUntil(() => stage.Texts().Any(text =>
            text.StartsWith("Saved in ", StringComparison.Ordinal) && text.Contains(Albums.ShortPathOf(otherFolder))));
        using var film = new FilmReader(Assert.Single(Directory.GetFiles(otherFolder, "*_full_.mp4", SearchOption.AllDirectories)));
        Assert.InRange(film.FrameCount, 60, 300);
    }

    [Fact]
    public void A_drawing_that_was_undone_completely_is_shown_as_empty_in_the_gallery()
    {
        using var _ = stage.Platform.Enter();
        WaitUntil(() => user.room?.roomStatus.answers.Count > 0);
        Drawable.Step line = new() { x = 200, y = 500, x2 = 900, w = 20, stroke = 1 };
        Wolf.StepBucket undone = new() { steps = [line, new() { stroke = -1 }] };
        user.room.UploadPlayerBucket(user.room.roomStatus.answers[^1].id!, undone.marshal());
        WaitUntil(() => Sees("Save picture"));
        stage.Run(1);
        stage.Press(Key.Escape);
        WaitUntil(() => Sees("Nothing. Not even a dot"));
    }

    [Fact]
    public void The_arrow_always_leads_from_a_drawing_to_the_gallery_and_a_double_click_leads_no_further()
    {
        WaitUntil(() => Sees("Save video"));
        stage.Run(1);
        var backButton = stage.Scene.Root.Tree().OfType<TopBar>().Single(top => top.IsActive).BackButton;
        stage.Tap(backButton);
        stage.Run(.1);
        stage.Tap(backButton);
        stage.Run(2);
        Assert.True(Sees("The gallery") && !Sees("Save video"));

        // The player looks at several drawings, each only for a moment.
        for (var i = 0; i < 3; i++)
        {
            stage.Tap(stage.Scene.Root.ActiveTree().OfType<DrawResultComponent_Item>().First());
            stage.Run(.3);
            Assert.True(Sees("Save video"));
            stage.Tap(backButton);
            stage.Run(.3);
            Assert.False(Sees("Save video"));
        }
        stage.Run(1);
        stage.Tap(backButton);
        stage.Run(1);
        stage.Tap("common_btn_leave");
        WaitUntil(() => Sees("I'm ready"));
    }

    [Fact]
    public void Closing_the_window_asks_first_if_the_player_could_not_return_to_the_drawings()
    {
        WaitUntil(() => Sees("Save video"));
        stage.Run(1);
        using (stage.Platform.Enter())
        {
            Assert.True(user.menu.ConfirmClosing(() => { }));
            user.room.RestartGame(false);
            Assert.False(user.menu.ConfirmClosing(() => { }));
        }
        WaitUntil(() => Sees("Leave this game's results? You can't open them again."));
        stage.Run(1);
        stage.Tap("common_btn_stay");
        WaitUntil(() => Sees("Save video"));
    }

    /// <summary>A player who reconnects may find a room that has already started the next game.</summary>
    [Fact]
    public void The_gallery_keeps_its_points_while_the_room_plays_on()
    {
        WaitUntil(() => Sees("Save video"));
        stage.Run(1);
        stage.Press(Key.Escape);
        WaitUntil(() => Sees("The gallery") && !Sees("Save video"));

        var texts = stage.Texts();
        using (stage.Platform.Enter())
        {
            user.room.roomStatus.answers.RemoveRange(1, user.room.roomStatus.answers.Count - 1);
            user.room.UploadRoomStatus(user.room.roomStatus);
        }
        stage.Run(1);
        Assert.Equal(texts, stage.Texts());
    }

    [Fact]
    public void A_video_is_completed_after_the_player_has_left_the_screen()
    {
        WaitUntil(() => Sees("Save video"));
        stage.Run(1);
        stage.Tap("Draw_Result_btn_mov_save");
        stage.Run(1);
        stage.Tap("Draw_Result_btn_mov_full");
        stage.Run(.1);

        using (stage.Platform.Enter())
            user.menu.LeaveResult();
        WaitUntil(() => Sees("I'm ready"));
        WaitUntil(() => stage.Texts().Any(text => text.StartsWith("Saved in ", StringComparison.Ordinal)));
        Assert.Single(Directory.GetFiles(stage.Platform.Albums.Films, "*_full_.mp4"));
    }

    sealed class FixedFolderDialog(string folder) : IFileDialogs
    {
        public Task<string?> ChooseFile(string kind, params string[] extensions) => Task.FromResult<string?>(null);

        public Task<string?> ChooseFolder() => Task.FromResult<string?>(folder);
    }

    [Fact]
    public void Drawings_are_requested_again_if_the_server_fails()
    {
        WaitUntil(() => Sees("The gallery"));
        var handler = new FailingHandler(stage.Platform.Web.Handler!, 9);
        stage.Platform.Web.Handler = handler;
        WaitUntil(() => Sees("Save picture"), frameTime: .2);
        Assert.Equal(0, handler.FailuresLeft);
    }

    [Fact]
    public async Task A_video_has_the_requested_length_and_draws_evenly()
    {
        // Replays a drawing of 12 seconds in 4 seconds, and shows the result for 1 second.
        Wolf.StepBucket drawing = new()
        {
            steps = [.. Enumerable.Range(0, 121).Select(i => new Drawable.Step
            {
                x = 200 + 10 * i, y = 500, x2 = 10, w = 20,
                stroke = 1,
                replayTime = 5000 + i * 100,
            })],
        };
        var replay = new DrawReplayController();
        var path = await replay.Save(drawing, 4, 1);
        Assert.False(replay.saving);
        using (var film = new FilmReader(path!))
        {
            Assert.InRange(film.FrameCount, 150, 152);
            Assert.Equal((.5, 1, 1), (DrawnFraction(film, 2), DrawnFraction(film, 4.05), DrawnFraction(film, 5)));
        }
        File.Delete(path!);

        var cancelled = replay.Save(drawing, 0, 600);
        Assert.True(replay.saving);
        replay.CancelSave();
        Assert.Null(await cancelled);
        Assert.Equal((false, -1), (replay.saving, replay.progress));

        // How much of the line is drawn, from 0 to 1, rounded to a tenth.
        static double DrawnFraction(FilmReader film, double time)
        {
            var pixels = new byte[film.Width * film.Height * 4];
            film.Seek(TimeSpan.FromSeconds(time));
            Assert.True(film.Read(pixels));
            var rowOffset = (film.Height - 500 * film.Height / Drawable.SheetHeight) * film.Width * 4;
            var firstColumn = 200 * film.Width / Drawable.SheetWidth;
            return Math.Round(Enumerable.Range(firstColumn, 900).Count(x => pixels[rowOffset + x * 4] < 100) / 900.0, 1);
        }
    }

    static int InkPixelCount(SKBitmap picture) => picture.Pixels.Count(pixel => pixel != SKColors.White);

    int LastStrokeNumber()
    {
        using var _ = stage.Platform.Enter();
        return stage.Scene.Root.Tree().OfType<RemoteDrawable>()
            .Where(sheet => sheet.IsActive)
            .SelectMany(sheet => sheet.Drawing.steps)
            .Select(step => step.stroke)
            .DefaultIfEmpty().Max();
    }

    bool Sees(string text) => stage.Shows(text);

    /// <param name="frameTime">Seconds. Long frames make the test faster if no animation matters.</param>
    void WaitUntil(Func<bool> condition, double frameTime = 1 / 60.0)
    {
        // Videos are written on a background thread.
        var isMet = SpinWait.SpinUntil(() =>
        {
            stage.Clock.Advance(frameTime);
            stage.RunFrame();
            return condition();
        }, 120_000);
        Assert.True(isMet, string.Join(" | ", stage.Texts()));
    }
}

/// <summary>Answers the first requests with an error.</summary>
sealed class FailingHandler(HttpMessageHandler inner, int failures) : DelegatingHandler(inner)
{
    public int FailuresLeft { get; private set; } = failures;

    protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
    {
        if (FailuresLeft == 0)
            return base.SendAsync(request, cancel);
        FailuresLeft--;
        return Task.FromResult(new HttpResponseMessage(System.Net.HttpStatusCode.BadGateway));
    }
}
