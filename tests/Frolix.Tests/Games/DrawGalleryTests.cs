using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Games.Drawing.Guessing;
using Frolix.Room;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Tests.Games;

/// <summary>What players take home from a game of draw and guess.</summary>
public sealed class DrawGalleryTests : IDisposable
{
    readonly Stage stage = new(new App(), new StartOptions { Language = "english", Sample = "Draw_Result/drawing" });

    public void Dispose() => stage.Dispose();

    [Fact]
    public void A_drawing_is_saved_whole_while_its_replay_runs_and_as_a_film()
    {
        Until(() => Sees("Save picture"));
        var albums = stage.Platform.Albums;
        Until(() => Strokes() is > 0 and < 3);
        stage.Tap("Save picture");
        using (var picture = SKBitmap.Decode(Assert.Single(Directory.GetFiles(albums.Pictures, "*_board.png"))))
        {
            Assert.Equal((Drawable.SheetWidth, Drawable.SheetHeight), (picture.Width, picture.Height));
            // The house has its door, which is drawn last.
            Assert.True(Ink(picture) > 40_000);
        }
        stage.Run(5);

        // An album that can't be written is told, unless the player names another folder.
        stage.Tap("Save video");
        stage.Run(1);
        var blocked = Path.Combine(albums.Pictures, "file");
        File.WriteAllText(blocked, "");
        stage.Platform.Albums = new Albums(blocked, blocked);
        stage.Tap("Full length");
        Until(() => Sees("The video couldn't be made."));

        var other = Path.Combine(albums.Films, "other");
        Directory.CreateDirectory(other);
        stage.Platform.Dialogs = new Chooses(other);
        stage.Run(.1);
        stage.Tap("Full length");
        Until(() => stage.Texts().Any(text =>
            text.StartsWith("Saved in ", StringComparison.Ordinal) && text.Contains(Albums.Short(other))));
        using var film = new FilmReader(Assert.Single(Directory.GetFiles(other, "*_full_.mp4", SearchOption.AllDirectories)));
        Assert.InRange(film.Count, 60, 300);
    }

    [Fact]
    public void A_drawing_of_which_nothing_is_left_hangs_as_none()
    {
        using var _ = stage.Platform.Enter();
        Until(() => user.room?.roomStatus.answers.Count > 0);
        Drawable.Step line = new() { x = 200, y = 500, x2 = 900, w = 20, stroke = 1 };
        Wolf.StepBucket undone = new() { steps = [line, new() { stroke = -1 }] };
        user.room.UploadPlayerBucket(user.room.roomStatus.answers[^1].id!, undone.marshal());
        Until(() => Sees("Save picture"));
        stage.Run(1);
        stage.Press(Key.Escape);
        Until(() => Sees("Nothing. Not even a dot"));
    }

    [Fact]
    public void A_double_click_on_the_arrow_of_a_drawing_stays_in_the_gallery()
    {
        Until(() => Sees("Save video"));
        stage.Run(1);
        var arrow = stage.Scene.Root.Tree().OfType<TopBar>().Single(top => top.IsActive).BackButton;
        stage.Tap(arrow);
        stage.Run(.1);
        stage.Tap(arrow);
        stage.Run(2);
        Assert.True(Sees("The gallery") && !Sees("Save video"));
        stage.Tap(arrow);
        Until(() => Sees("I'm ready"));
    }

    /// <summary>Whose line was away comes back to a room that has played on.</summary>
    [Fact]
    public void The_points_are_those_of_the_drawings()
    {
        Until(() => Sees("Save video"));
        stage.Run(1);
        stage.Press(Key.Escape);
        Until(() => Sees("The gallery") && !Sees("Save video"));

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
    public void A_film_is_finished_although_the_player_has_gone_on()
    {
        Until(() => Sees("Save video"));
        stage.Run(1);
        stage.Tap("Save video");
        stage.Run(1);
        stage.Tap("Full length");
        stage.Run(.1);

        using (stage.Platform.Enter())
            user.menu.Refresh();
        Until(() => Sees("I'm ready"));
        Until(() => stage.Texts().Any(text => text.StartsWith("Saved in ", StringComparison.Ordinal)));
        Assert.Single(Directory.GetFiles(stage.Platform.Albums.Films, "*_full_.mp4"));
    }

    sealed class Chooses(string folder) : IFileDialogs
    {
        public Task<string?> Open(string kind, params string[] endings) => Task.FromResult<string?>(null);

        public Task<string?> Folder() => Task.FromResult<string?>(folder);
    }

    [Fact]
    public void Drawings_that_the_server_does_not_give_are_asked_for_again()
    {
        Until(() => Sees("The gallery"));
        var line = new BadLine(stage.Platform.Web.Handler!, 9);
        stage.Platform.Web.Handler = line;
        Until(() => Sees("Save picture"), frame: .2);
        Assert.Equal(0, line.Left);
    }

    [Fact]
    public async Task A_film_takes_its_time_and_shows_what_falls_due()
    {
        // Twelve seconds in four, and one to look at it.
        Wolf.StepBucket drawing = new()
        {
            steps = [.. Enumerable.Range(0, 121).Select(i => new Drawable.Step
            {
                x = 200 + 10 * i, y = 500, x2 = 10, w = 20,
                stroke = 1,
                replayTime = 5000 + i * 100,
            })],
        };
        var films = new DrawReplayController();
        var path = await films.Save(drawing, 4, 1);
        Assert.False(films.saving);
        using (var film = new FilmReader(path!))
        {
            Assert.InRange(film.Count, 150, 152);
            Assert.Equal((.5, 1, 1), (Length(film, 2), Length(film, 4.05), Length(film, 5)));
        }
        File.Delete(path!);

        var cancelled = films.Save(drawing, 0, 600);
        Assert.True(films.saving);
        films.CancelSave();
        Assert.Null(await cancelled);
        Assert.Equal((false, -1), (films.saving, films.progress));

        // How much of the line has been drawn, to a tenth.
        static double Length(FilmReader film, double time)
        {
            var pixels = new byte[film.Width * film.Height * 4];
            film.Seek(TimeSpan.FromSeconds(time));
            Assert.True(film.Read(pixels));
            var row = (film.Height - 500 * film.Height / Drawable.SheetHeight) * film.Width * 4;
            var first = 200 * film.Width / Drawable.SheetWidth;
            return Math.Round(Enumerable.Range(first, 900).Count(x => pixels[row + x * 4] < 100) / 900.0, 1);
        }
    }

    static int Ink(SKBitmap picture) => picture.Pixels.Count(pixel => pixel != SKColors.White);

    int Strokes()
    {
        using var _ = stage.Platform.Enter();
        return stage.Scene.Root.Tree().OfType<RemoteDrawable>()
            .Where(sheet => sheet.IsActive)
            .SelectMany(sheet => sheet.Drawing.steps)
            .Select(step => step.stroke)
            .DefaultIfEmpty().Max();
    }

    bool Sees(string text) => stage.Sees(text);

    /// <param name="frame">Longer ones save time where nobody looks at motion.</param>
    void Until(Func<bool> condition, double frame = 1 / 60.0)
    {
        // Films are made by a worker.
        var isMet = SpinWait.SpinUntil(() =>
        {
            stage.Time.Advance(frame);
            stage.Frame();
            return condition();
        }, 120_000);
        Assert.True(isMet, string.Join(" | ", stage.Texts()));
    }
}

/// <summary>The first requests fail.</summary>
sealed class BadLine(HttpMessageHandler inner, int failures) : DelegatingHandler(inner)
{
    public int Left { get; private set; } = failures;

    protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
    {
        if (Left == 0)
            return base.SendAsync(request, cancel);
        Left--;
        return Task.FromResult(new HttpResponseMessage(System.Net.HttpStatusCode.BadGateway));
    }
}
