using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

public sealed partial class Guess_PlayingComponent
{
    const float HeaderHeight = 176, CounterTop = 1000;

    /// <summary>A picture of a guesser who turns away while the others look at the screen.</summary>
    const string TurnAwayPicture = "guide/charades-1";

    readonly HugeLabel lbl_word = new() { Colour = Theme.Ink };
    readonly HugeLabel lbl_count = new() { Colour = Theme.Ink, MaxFontSize = 560, Margin = new Edges(1100, 0, 0, 0) };

    /// <summary>Shown beside the countdown.</summary>
    readonly Panel go_turn_away = new()
    {
        Anchor = Anchor.FillLeft, Width = 1100, Active = false,
        Children =
        [
            new Sprite(TurnAwayPicture) { Height = 430, Y = 50 },
            new Label("Guess_Playing_prepare_desc")
            {
                FontSize = Theme.H1, Heavy = true, Colour = Theme.Ink,
                Anchor = Anchor.FillMiddle, Height = 120, Y = -266,
            },
        ],
    };

    readonly TimeBar timeBar = new() { Anchor = Anchor.FillTop, Height = HeaderHeight, Margin = new Edges(200, 0, 380, 0) };
    readonly Label lbl_score = new() { FontSize = Theme.Mega, Heavy = true, Align = TextAlign.Left };
    readonly AnswerButton btn_incorrect = new(ButtonKind.Paper, "Guess_Playing_btn_pass", "next-song", isUpKey: true)
    {
        Anchor = Anchor.FillLeft, Grow = 1,
    };
    readonly AnswerButton btn_correct = new(ButtonKind.Good, "Guess_Playing_btn_correct", "check", isUpKey: false)
    {
        Anchor = Anchor.FillLeft, Grow = 1,
    };
    readonly Mark go_correct = new("check", Theme.Jade), go_incorrect = new("next-song", Theme.Ink);

    /// <summary>The camera's picture, mirrored.</summary>
    readonly Texture tex_playing = new()
    {
        Anchor = Anchor.TopRight, X = -330, Width = 312, Height = HeaderHeight,
        Radius = Theme.FieldRadius, Scale = new(-1, 1),
    };
    readonly Row scoreRow = new() { Anchor = Anchor.TopRight, Height = HeaderHeight, Gap = Theme.Gap3, Justify = 1 };

    /// <summary>Shown while the key of an answer is still held.</summary>
    readonly HugeLabel go_prepare = new() { Key = "Guess_Playing_prepare", Colour = Theme.Ink, MaxFontSize = 200, Margin = new Edges(60) };

    /// <summary>
    /// Enabled only while the clock runs. Until then, the players can still read a toast about the round before.
    /// </summary>
    readonly ToastBlocker toastBlocker = new() { Enabled = false };

    /// <summary>Shown before the round.</summary>
    Widget go_prepare_time = null!;

    /// <summary>The content that is hidden during a pause.</summary>
    internal Panel go_gameplay { get; private set; } = null!;

    protected override Widget Layout()
    {
        scoreRow.Add(new Icon("check", 108));
        scoreRow.Add(lbl_score);

        go_prepare_time = new Column
        {
            Anchor = Anchor.FillMiddle, Gap = Theme.PanelGap,
            Children =
            [
                new Sprite(TurnAwayPicture) { Height = 350 },
                new HugeLabel
                {
                    Key = "Guess_Playing_prepare_desc", Colour = Theme.Ink, MaxFontSize = 190, MaxLines = 1,
                    Anchor = Anchor.FillMiddle, Height = 190,
                },
            ],
        };

        return new StagePanel(Theme.Game("charades"))
        {
            Glow = new(0, 600),
            Components = [toastBlocker],
            BehindContent = [new Awning { Anchor = Anchor.FillTop, Height = 50, StripeCount = 41 }],
            Counter = new Counter(CounterTop)
            {
                Children =
                [
                    new Row
                    {
                        Anchor = Anchor.Fill, Margin = new Edges(0, 18, 0, 24), Gap = Theme.PanelGap,
                        Children = [btn_incorrect, btn_correct],
                    },
                ],
            },
            Content =
            [
                new IconButton("pause", size: 136, takesBackKey: true)
                {
                    Name = "btn_back",
                    Anchor = Anchor.TopLeft, Y = -20,
                    Tapped = Pause,
                },
                timeBar,
                tex_playing,
                scoreRow,
                new PaperPanel
                {
                    Anchor = Anchor.Fill, Margin = new Edges(0, HeaderHeight + Theme.PanelGap, 0, -24), Padding = new(48, 24),
                    Children =
                    [
                        go_gameplay = new Panel { Children = [lbl_word, lbl_count, go_turn_away, go_prepare, go_prepare_time] },
                        go_correct,
                        go_incorrect,
                    ],
                },
            ],
        };
    }

    /// <summary>Shows the camera's picture if the round is filmed. The time bar gets shorter for it.</summary>
    void ShowCamera(bool filmed)
    {
        tex_playing.Active = filmed;
        timeBar.Margin = new Edges(200, 0, filmed ? 680 : 380, 0);
        ReplayController.Instance.tex = tex_playing;
    }

    void ShowPrompt(Widget? prompt)
    {
        foreach (var widget in (Widget[])[go_prepare, go_prepare_time])
        {
            var isNew = !widget.Active && widget == prompt;
            widget.Active = widget == prompt;
            // After a pause, this prompt is visible only for a moment. It fades in so that it doesn't flash.
            if (isNew && widget == go_prepare)
                Tween.Fade(widget, 0, 1, Motion.Scene).Play();
        }
    }

    void ShowMark(Mark? mark)
    {
        go_correct.Active = go_correct == mark;
        go_incorrect.Active = go_incorrect == mark;
        mark?.Appear();
    }

    void ShowScore()
    {
        var text = Game.i_score.ToString(CultureInfo.InvariantCulture);
        if (lbl_score.Text == text)
            return;
        lbl_score.Text = text;
        if (Game.i_score > 0)
            Tween.Pop(scoreRow, .6f).Play();
    }

    /// <summary>The sign for an answer. It covers the whole card.</summary>
    sealed class Mark : Box
    {
        readonly Icon icon;

        public Mark(string image, SkiaSharp.SKColor colour)
        {
            Colour = colour;
            Radius = Theme.PanelRadius;
            Anchor = Anchor.Fill;
            Margin = new Edges(-48, -24, -48, -24);
            Active = false;
            Add(icon = new Icon(image, 460));
        }

        public void Appear()
        {
            Tween.Pop(icon, .4f, Motion.Move).Play();
            Tween.Fade(this, 0, 1, Motion.Tap).Play();
        }
    }
}
