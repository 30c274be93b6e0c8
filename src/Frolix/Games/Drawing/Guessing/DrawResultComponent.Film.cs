using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The drawing in the making as a film of a chosen length.</summary>
partial class DrawResultComponent
{
    /// <summary>Seconds for which a film shows the finished drawing. They count as part of its length.</summary>
    const double Linger = 1;

    readonly DrawReplayController films = new();
    readonly ProgressBar bar = new() { Anchor = Anchor.FillMiddle, Height = 40 };
    readonly (int Seconds, Button Button)[] lengths =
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

    DialogPanel FilmDialog(TopBar top)
    {
        foreach (var (seconds, button) in lengths)
        {
            button.Tapped = () => PermissionChecker.Grant(
                () => SaveFilm(seconds).Forget(),
                () => dialog_Film.Message.Key = "Draw_Result_mov_failed");
        }

        go_lengths = new Row { Gap = Theme.Gap3, Children = [.. lengths.Select(length => length.Button)] };
        return dialog_Film = new DialogPanel("Draw_Result_mov_title")
        {
            Active = false,
            Message = { Key = "Draw_Result_mov_desc" },
            Moment = DialogPanel.Always,
            Components = [new OwnsBack(top)],
            Extra = new Widget { Anchor = Anchor.FillMiddle, Height = 112, Children = [go_lengths, bar] },
            Buttons = [new Button(ButtonKind.Soft, "common_btn_cancel", back: true) { Tapped = CloseFilm }],
        };
    }

    void OpenMovDialog(bool share)
    {
        this.share = share;
        // One that is made from its beginning to its end takes a moment longer than the drawing.
        foreach (var (seconds, button) in lengths)
            button.Enabled = shown!.ReplayDurationMS() >= (seconds - Linger) * 1000;
        dialog_Film.Message.Key = "Draw_Result_mov_desc";
        dialog_Film.Active = true;
    }

    void CloseFilm()
    {
        films.CancelSave();
        dialog_Film.Close();
    }

    void StepFilm()
    {
        if (!dialog_Film.Active)
            return;
        var progress = films.progress;
        go_lengths.Active = !films.saving;
        bar.Active = films.saving;
        if (progress < 0)
            return;
        bar.Value = progress / 100f;
        dialog_Film.Message.Key = "Draw_Result_mov_loading";
        dialog_Film.Message.Arguments = [$"{progress}%"];
    }

    /// <summary>It is finished also when the player goes on meanwhile, or is taken along by the others.</summary>
    async Task SaveFilm(int seconds)
    {
        if (films.saving || shown == null)
            return;
        string? file = null;
        var isMade = false;
        var visit = visits;
        try
        {
            file = await films.Save(shown, seconds == 0 ? 0 : seconds - Linger, Linger);
            if (file == null)
                return;
            var length = seconds == 0 ? "full" : $"{seconds}s";
            isMade = Platform.Current.Albums.AddFilm($"{Albums.Stamp}_{length}_.mp4", file) != null;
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

        if (visit != visits)
        {
            dialog_Film.Message.Key = "Draw_Result_mov_desc";
            SpeechNote.Say(
                isMade ? "Draw_Result_mov_saved" : "Draw_Result_mov_failed",
                Albums.Short(Platform.Current.Albums.Films));
            return;
        }

        if (isMade && share)
            Platform.Current.OpenAddress(new Uri(Platform.Current.Albums.Films).AbsoluteUri);
        if (!isMade)
        {
            dialog_Film.Message.Key = "Draw_Result_mov_failed";
            return;
        }
        dialog_Film.Close();
        Tell(
            share ? "Draw_Result_mov_loaded" : "Draw_Result_mov_saved",
            isGood: true,
            Albums.Short(Platform.Current.Albums.Films));
    }

    sealed class ProgressBar : Widget
    {
        float done;

        public float Value
        {
            set => Show(ref done, value);
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, Theme.Paper2);
            p.Box(0, 0, Math.Max(Size.Y, Size.X * done), Size.Y, Size.Y / 2, Theme.HueOf(this).Bright);
        }
    }
}
