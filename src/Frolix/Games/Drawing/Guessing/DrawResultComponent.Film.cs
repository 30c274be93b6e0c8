using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>Saves a film of how the drawing was made, in a length that the player chooses.</summary>
partial class DrawResultComponent
{
    /// <summary>Seconds for which a film shows the finished drawing. They are part of the film's length.</summary>
    const double FinalPictureTime = 1;

    readonly DrawReplayController filmMaker = new();
    readonly ProgressBar progressBar = new() { Anchor = Anchor.FillMiddle, Height = 40 };
    readonly (int Seconds, Button Button)[] lengthButtons =
    [
        .. new[] { 5, 10, 15, 30, 0 }.Select(seconds =>
        (
            seconds,
            (Button)new SoftButton(seconds == 0 ? "Draw_Result_btn_mov_full" : "common_seconds")
            {
                Height = 104,
                Label = { Arguments = [seconds] },
            }
        )),
    ];
    DialogPanel dialog_Film = null!;
    Widget go_lengths = null!;
    bool share;

    DialogPanel CreateFilmDialog()
    {
        foreach (var (seconds, button) in lengthButtons)
            button.Tapped = () => ChooseLength(seconds);

        go_lengths = new Row { Gap = Theme.Gap3, Children = [.. lengthButtons.Select(length => length.Button)] };
        return dialog_Film = new DialogPanel("Draw_Result_mov_title")
        {
            Active = false,
            Message = { Key = "Draw_Result_mov_desc" },
            GetSubject = DialogPanel.NoSubject,
            Extra = new Widget { Anchor = Anchor.FillMiddle, Height = 112, Children = [go_lengths, progressBar] },
            Buttons = [new Button(ButtonKind.Soft, "common_btn_cancel", takesBackKey: true) { Tapped = CloseFilmDialog }],
        };
    }

    void OpenMovDialog(bool share)
    {
        this.share = share;
        // A film can't be longer than the replay and the finished drawing together.
        foreach (var (seconds, button) in lengthButtons)
            button.Enabled = openDrawing!.ReplayDurationMS() >= (seconds - FinalPictureTime) * 1000;

        dialog_Film.Label.Key = "Draw_Result_mov_title";
        dialog_Film.Message.Key = "Draw_Result_mov_desc";
        dialog_Film.Active = true;
    }

    /// <param name="seconds">0 for the full length.</param>
    void ChooseLength(int seconds)
    {
        dialog_Film.Label.Key = share ? "Draw_Result_btn_mov_share" : "Draw_Result_btn_mov_save";
        PermissionChecker.Grant(
            () => SaveFilm(seconds).Forget(),
            () => dialog_Film.Message.Key = "Draw_Result_mov_failed");
    }

    void CloseFilmDialog()
    {
        filmMaker.CancelSave();
        dialog_Film.Close();
    }

    void StepFilm()
    {
        if (!dialog_Film.Active)
            return;
        var progress = filmMaker.progress;
        go_lengths.Active = !filmMaker.saving;
        progressBar.Active = filmMaker.saving;
        if (progress < 0)
            return;
        progressBar.Value = progress / 100f;
        dialog_Film.Message.Key = "Draw_Result_mov_loading";
        dialog_Film.Message.Arguments = [$"{progress}%"];
    }

    /// <summary>Makes and saves the film, even if the player leaves the screen meanwhile.</summary>
    async Task SaveFilm(int seconds)
    {
        if (filmMaker.saving || openDrawing == null)
            return;
        string? file = null;
        var isSaved = false;
        var visit = currentVisit;
        try
        {
            file = await filmMaker.Save(openDrawing, seconds == 0 ? 0 : seconds - FinalPictureTime, FinalPictureTime);
            if (file == null)
                return;
            var length = seconds == 0 ? "full" : $"{seconds}s";
            isSaved = Platform.Current.Albums.AddFilm($"{Albums.Timestamp}_{length}_.mp4", file) != null;
        }
        catch (IOException e)
        {
            Log.Error($"No film: {e.Message}");
        }
        finally
        {
            if (file != null)
                File.Delete(file);
        }

        if (visit != currentVisit)
        {
            dialog_Film.Message.Key = "Draw_Result_mov_desc";
            Toast.Show(
                isSaved ? "Draw_Result_mov_saved" : "Draw_Result_mov_failed",
                Albums.ShortPathOf(Platform.Current.Albums.Films));
            return;
        }

        if (isSaved && share)
            Platform.Current.OpenAddress(new Uri(Platform.Current.Albums.Films).AbsoluteUri);
        if (!isSaved)
        {
            dialog_Film.Message.Key = "Draw_Result_mov_failed";
            return;
        }
        dialog_Film.Close();
        ShowStatus(
            share ? "Draw_Result_mov_loaded" : "Draw_Result_mov_saved",
            isSuccess: true,
            Albums.ShortPathOf(Platform.Current.Albums.Films));
    }

    sealed class ProgressBar : Widget
    {
        float progress;

        public float Value
        {
            set => SetAndRedraw(ref progress, value);
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, Theme.Paper2);
            p.Box(0, 0, Math.Max(Size.Y, Size.X * progress), Size.Y, Size.Y / 2, Theme.HueOf(this).Bright);
        }
    }
}
