using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Games.Drawing.Guessing;
using Frolix.Room;

namespace Frolix.Devtools.Benches;

/// <summary>Records a drawing and makes a film of it. The film is as long as the drawing took.</summary>
sealed class ClipTest : Component
{
    readonly ToolPage page = new(
        "Replay bench",
        "Start, draw, then save: the film appears below the sheet. Share puts a copy among the user's films.");

    readonly RemoteDrawable src = new() { Width = 1000, Height = 500, Anchor = Anchor.Top, Enabled = true };
    readonly StreamVideo dst = new() { Width = 920, Height = 460, Anchor = Anchor.Bottom };
    readonly DrawReplayController videoRecorder = new();
    readonly Button startText, saveText, shareText;
    readonly List<Drawable.Step> steps = [];
    string? filpath;

    ClipTest()
    {
        startText = page.AddButton("Start", StartRecord);
        saveText = page.AddButton("Save", () => Save(share: false));
        shareText = page.AddButton("Share", () => Save(share: true));

        src.SetPenWidth(8);
        src.OnStep += step =>
        {
            step.time = step.replayTime = new DateTimeOffset(Clocks.UtcNow).ToUnixTimeMilliseconds();
            steps.Add(step);
        };
    }

    public static StagePanel CreateScreen()
    {
        var bench = new ClipTest();
        var side = bench.page.LogPanel.Parent!;
        bench.page.LogPanel.Active = false;
        side.Add(bench.src);
        side.Add(bench.dst);
        bench.page.Screen.Add(bench);
        return bench.page.Screen;
    }

    void StartRecord()
    {
        if (videoRecorder.saving)
            return;
        startText.Text = "Recording";
        src.ResetCanvas();
        steps.Clear();
        DeleteFilm();
    }

    async Task Save(bool share)
    {
        if (steps.Count == 0 || videoRecorder.saving)
            return;

        if (filpath == null)
        {
            var begun = Clocks.RealTime;
            var drawing = new Wolf.StepBucket { steps = [.. steps] };
            saveText.Text = "Saving";
            filpath = await videoRecorder.Save(drawing, 0, 0);
            saveText.Text = FormattableString.Invariant($"Saved (time taken {Clocks.RealTime - begun:N2} s)");
            shareText.Text = FormattableString.Invariant($"Share (length {drawing.DurationMS() / 1000:N2} s)");
            startText.Text = "Start";
        }
        if (filpath == null)
            return;

        if (share && Platform.Current.Albums.AddFilm($"{Albums.Timestamp}.mp4", filpath) != null)
            Platform.Current.OpenAddress(new Uri(Platform.Current.Albums.Films).AbsoluteUri);
        dst.Open(filpath);
        dst.PlayPause();
    }

    protected override void OnStep()
    {
        if (videoRecorder.progress >= 0)
            saveText.Text = $"Saving {videoRecorder.progress}%";
    }

    void DeleteFilm()
    {
        dst.Close();
        if (filpath != null)
            File.Delete(filpath);
        filpath = null;
    }

    protected override void OnDestroy()
    {
        videoRecorder.CancelSave();
        DeleteFilm();
    }
}
