using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Charades;

/// <summary>The result of a round: how many words were guessed, and which ones.</summary>
public sealed class Guess_ResultComponent : GenericMenuViewComponent
{
    const float SidePanelWidth = 620;

    /// <summary>The minimum height of a word, and how far the list continues below the panel beside it.</summary>
    const float MinWordHeight = 66, BottomPadding = 0;

    readonly Label lbl_guessed = new("Guess_Result_score")
    {
        FontSize = Theme.H1, Heavy = true, Colour = Theme.Ink,
        Anchor = Anchor.FillTop, Height = 110,
    };
    readonly Label lbl_score = new() { Heavy = true, Colour = Theme.JadeDeep, LineHeight = 1, Anchor = Anchor.FillTop };
    readonly FilmPanel film = new() { Anchor = Anchor.FillTop, Height = 474, Y = -118 };
    readonly Label lbl_lastRound = new()
    {
        FontSize = Theme.Lead, Colour = Theme.Ink2,
        Anchor = Anchor.FillBottom, Height = 60, Y = -14,
    };
    readonly Label lbl_noneGuessed = new("Guess_Result_none")
    {
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, MaxLines = 2, LineHeight = 1.15f,
        Anchor = Anchor.FillBottom, Height = 90, Y = 40,
    };
    readonly StretchedList panel = new()
    {
        Grid = { Gap = Theme.Gap4, LineGap = Theme.Gap3 },
        LineHeightRange = (MinWordHeight, float.MaxValue),
        Padding = new Edges(0, 0, 0, BottomPadding), Margin = new Edges(0, 0, 0, -BottomPadding),
    };
    readonly Confetti confetti = new()
    {
        Margin = Confetti.BelowHeader,
        Palette = [Theme.Yolk, Theme.Sky, Theme.Jade, Theme.Red, Theme.Game("charades").Bright],
    };
    readonly Button btn_quit = new(ButtonKind.Ghost, "Guess_Result_btn_quit", "leave", takesBackKey: true)
    {
        Name = "btn_quit",
        Anchor = Anchor.Left, Height = 112,
    };
    readonly Button btn_restart = new PrimaryButton("Guess_Result_btn_restart", "play")
    {
        Name = "btn_restart",
        Anchor = Anchor.Right, Width = 560, Height = 112,
    };

    DialogPanel go_confirm_download = null!;
    Button btn_confirm_download_yes = null!, btn_confirm_download_no = null!;

    int score;

    protected override Widget Layout()
    {
        btn_quit.Tapped = () => Leave(user.menu.Guess_Result_Quit);
        btn_restart.Tapped = () => Leave(user.menu.Guess_Result_Restart);

        return new StagePanel(Theme.Game("charades"))
        {
            Glow = new(0, 500),
            Top = new TopBar("game_charades") { Subtitle = { Key = "Guess_Result_title" } },
            BehindContent = [confetti],
            Counter = new Counter { Children = [btn_quit, btn_restart] },
            Content =
            [
                new PaperPanel
                {
                    Anchor = Anchor.FillLeft, Width = SidePanelWidth,
                    Children = [lbl_guessed, lbl_score, film, lbl_noneGuessed, lbl_lastRound],
                },
                new Panel { Margin = new Edges(SidePanelWidth + Theme.PanelGap, 0, 0, 0), Children = [panel] },
            ],
            Children =
            [
                go_confirm_download = new DialogPanel("Guess_Result_confirm")
                {
                    Active = false,
                    Corner = new IconButton("close", ButtonKind.Soft, 64, takesBackKey: true)
                    {
                        Tapped = () => go_confirm_download.Close(),
                    },
                    Buttons =
                    [
                        btn_confirm_download_no = new SoftButton("Guess_Result_btn_confirm_no", "trash"),
                        btn_confirm_download_yes = new PrimaryButton("common_btn_save", "save"),
                    ],
                },
            ],
            Tweens = { ["open"] = [Tween.Stagger(panel.Grid)] },
        };
    }

    /// <summary>Fills the screen before it is shown.</summary>
    /// <param name="lastRound">How many words were guessed in the round before.</param>
    public void Init(IReadOnlyList<GuessResult> results, bool hasLastRound, int lastRound)
    {
        panel.Grid.Clear();
        panel.Grid.Columns = results.Count switch { <= 5 => 1, <= 12 => 2, _ => 3 };
        foreach (var result in results)
            panel.Grid.Add(new ResultWord(result));

        score = results.Count(r => r.b_correct);
        lbl_score.Text = score.ToString(CultureInfo.InvariantCulture);

        film.Active = user.menu.b_guess_film;
        // If there is a film, the score is small and on one line with its caption.
        lbl_guessed.Align = film.Active ? TextAlign.Left : TextAlign.Centre;
        lbl_score.Align = film.Active ? TextAlign.Right : TextAlign.Centre;
        (lbl_score.FontSize, lbl_score.Height, lbl_score.Y) = film.Active ? (Theme.Mega, 110, 0) : (400, 400, -130);

        lbl_noneGuessed.Active = score == 0;
        lbl_lastRound.Active = hasLastRound;
        lbl_lastRound.Key = "Guess_Result_save_last";
        lbl_lastRound.Arguments = [lastRound];
        JUtils.ResetScroll(panel);
    }

    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        IgnoreTaps();
        Tween.Count(lbl_score, 0, score, Math.Min(1.2f, .12f * score)).Play();
        AudioSet.playSFX(score > 0 ? "prize" : "ding");
        if (score > 0)
            confetti.Burst();
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        go_confirm_download.Active = false;
        ShowFilm();
    }

    void ShowFilm()
    {
        film.Refresh();
        // The app may still be writing the file.
        btn_confirm_download_yes.Enabled = ReplayController.Instance.filepath != null;
    }

    protected override void addListeners()
    {
        base.addListeners();
        ReplayController.Instance.OnFinished += ShowFilm;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        ReplayController.Instance.OnFinished -= ShowFilm;
    }

    /// <summary>Leaves the screen. If the film isn't saved, asks first, because it would be lost.</summary>
    void Leave(Action onDone)
    {
        if (!GuessGame.Instance.HasUnsavedFilm)
        {
            onDone();
            return;
        }

        go_confirm_download.Message.Key = "Guess_Result_confirm_desc";
        btn_confirm_download_no.Tapped = () => go_confirm_download.Close(onDone);
        btn_confirm_download_yes.Tapped = () => film.Save(isSaved =>
        {
            if (!isSaved)
            {
                go_confirm_download.Message.Key = "Guess_Result_save_fail";
                return;
            }
            // During the next recording, the toast would seem to be about the new film.
            var toast = Toast.Show("Guess_Result_save_ok", Albums.ShortPathOf(Platform.Current.Albums.Films));
            toast.HideWhen = () => ReplayController.Instance.b_recording;
            go_confirm_download.Close(onDone);
        });
        go_confirm_download.Active = true;
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        FilmPanel.RestoreMusic();
        confetti.Stop();
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        film.ReleasePicture();
    }

    /// <summary>
    /// A word of the round, with a tick if it was guessed.
    /// If there are only a few words, they are large enough to be read from the sofa.
    /// </summary>
    sealed class ResultWord : Box
    {
        const float MaxUnit = 250;

        readonly Badge badge;
        readonly Label word;

        public ResultWord(GuessResult result)
        {
            var (fill, text, disc) = result.b_correct
                ? (Theme.JadeTint, Theme.JadeDeep, Theme.Jade)
                : (Theme.Paper2, Theme.Ink2, Theme.Ink2);
            Colour = fill;
            Radius = Theme.FieldRadius;
            Anchor = Anchor.Fill;
            Add(badge = new Badge(.58f * MinWordHeight) { Icon = result.b_correct ? "check" : "close", Fill = disc });
            Add(word = new Label { Text = result.s_key, Heavy = true, Colour = text, MaxLines = 2, LineHeight = 1.1f });
        }

        protected override void ArrangeChildren()
        {
            var unit = Math.Min(Math.Min(Size.Y, .3f * Size.X), MaxUnit);
            // A single word is in the middle, below its badge.
            var isAlone = Size.Y > 2 * unit;
            var fontSize = .4f * unit;
            var textWidth = Size.X - (isAlone ? 80 : unit + 20);
            while (fontSize > Theme.Small
                && TextLayout.Fit(word.Text, fontSize, heavy: true, textWidth, word.MaxLines)
                    is { IsTruncated: true } or { BreaksWords: true })
            {
                fontSize *= .9f;
            }
            word.FontSize = fontSize;
            word.Align = isAlone ? TextAlign.Centre : TextAlign.Left;

            if (isAlone)
            {
                PlaceChild(badge, new Vector2(0, .4f * unit), new Vector2(.58f * unit));
                PlaceChild(word, new Vector2(0, -.4f * unit), new Vector2(textWidth, unit));
                return;
            }
            PlaceChild(badge, new Vector2(.49f * unit - Size.X / 2, 0), new Vector2(.58f * unit));
            PlaceChild(word, new Vector2((unit - 20) / 2, 0), new Vector2(textWidth, Size.Y));
        }
    }
}
