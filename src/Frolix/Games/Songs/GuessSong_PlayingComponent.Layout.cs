using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Songs;

public sealed partial class GuessSong_PlayingComponent
{
    const float CounterTop = 920, ControlsHeight = 112, TimeHeight = 132, VideoWidth = 1100;

    readonly VideoBox wid_player = new() { Anchor = Anchor.Fill, Margin = new Edges(0, 0, 0, ControlsHeight + Theme.Gap4) };
    readonly TimeBar timeBar = new() { Anchor = Anchor.FillTop, Height = TimeHeight, ShowsMinutes = true };
    readonly HugeLabel lbl_word = new() { Colour = Theme.Ink, MaxFontSize = 150 };
    readonly Label lbl_sub = new() { FontSize = Theme.H3, Colour = Theme.Ink2, Anchor = Anchor.FillBottom, Height = 64 };
    readonly HugeLabel lbl_ready = new() { Key = "GuessSong_Playing_ready", Colour = Theme.Ink, MaxFontSize = 130 };
    readonly Panel go_answer = new(), go_hide_answer = new();

    readonly Row go_playing = new() { Anchor = Anchor.FillBottom, Height = ControlsHeight, Gap = Theme.Gap4 };
    readonly PrimaryButton btn_next = new("GuessSong_Playing_btn_next", "play")
    {
        Name = "btn_next",
        Anchor = Anchor.FillBottom, Height = ControlsHeight,
    };
    readonly IconButton btn_playpause = new("pause", ButtonKind.Paper, 100) { Name = "btn_playpause" };
    readonly Button btn_repeat = new PaperButton("GuessSong_Playing_btn_repeat", "repeat")
    {
        Name = "btn_repeat",
        Height = 100, Grow = 1,
    };
    readonly Button btn_repeat_random = new PaperButton("GuessSong_Playing_btn_change", "random")
    {
        Name = "btn_repeat_random",
        Height = 100, Grow = 1,
    };
    readonly Button btn_skip = new PaperButton("GuessSong_Playing_btn_skip", "next-song")
    {
        Name = "btn_skip",
        Height = 100, Grow = 1,
    };

    readonly Label lbl_who = new() { FontSize = Theme.H3, Heavy = true, Anchor = Anchor.FillTop, Height = 76 };
    readonly Row go_team = new() { Anchor = Anchor.Fill, Margin = new Edges(0, 76, 0, 22), Gap = Theme.Gap4 };
    readonly Label lbl_confirm = new() { FontSize = Theme.H1, Heavy = true, Anchor = Anchor.FillTop, Height = 116, Y = -16 };
    readonly Button btn_confirm_yes = new GoodButton { Name = "btn_confirm_yes", Height = 132, Width = 620 };
    readonly Button btn_confirm_no = new(ButtonKind.Paper, "common_btn_cancel", takesBackKey: true)
    {
        Name = "btn_confirm_no",
        Height = 132, Width = 420,
    };
    readonly Confetti confetti = new() { Margin = Confetti.BelowHeader };
    Panel go_confirm = null!;
    TopBar top = null!;

    protected override Widget Layout()
    {
        foreach (var button in (SceneObject[])[btn_playpause, btn_repeat, btn_repeat_random, btn_skip])
            go_playing.Add(button);

        go_answer.Add(new Panel { Margin = new Edges(0, 0, 0, 70), Children = [lbl_word] });
        go_answer.Add(lbl_sub);

        go_hide_answer.Add(new Icon("eye-off", 130) { Colour = Theme.Ink2, Y = 110 });
        go_hide_answer.Add(new Label("GuessSong_Playing_hidden")
        {
            FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink2,
            Anchor = Anchor.FillMiddle, Height = 64,
        });
        go_hide_answer.Add(new SoftButton("GuessSong_Playing_btn_show", "eye")
        {
            Name = "btn_show_answer",
            Y = -112,
            Tapped = ShowAnswer,
        });

        go_confirm = new Panel
        {
            Children =
            [
                lbl_confirm,
                new Row { Anchor = Anchor.Bottom, Y = 36, Gap = Theme.PanelGap, Children = [btn_confirm_no, btn_confirm_yes] },
            ],
        };

        return new StagePanel(Theme.Game("song"))
        {
            Glow = new(0, 500),
            BehindContent = [confetti],
            Top = top = new TopBar("game_song")
            {
                BackButton = { Icon = "pause", Name = "btn_back", Active = true, Tapped = Pause },
                Subtitle = { FontSize = Theme.Lead, Colour = Theme.White },
                Right =
                [
                    new GhostButton("GuessSong_Playing_btn_finish", "leave") { Name = "btn_finish", Height = 72, Tapped = FinishGame },
                ],
            },
            Counter = new Counter(CounterTop) { Children = [lbl_who, go_team, go_confirm] },
            Content =
            [
                new Panel { Anchor = Anchor.FillLeft, Width = VideoWidth, Children = [wid_player, go_playing, btn_next] },
                new Panel
                {
                    Margin = new Edges(VideoWidth + Theme.PanelGap, 0, 0, 0),
                    Children =
                    [
                        timeBar,
                        new PaperPanel
                        {
                            Anchor = Anchor.Fill, Margin = new Edges(0, TimeHeight + Theme.Gap4, 0, 0),
                            Children = [go_answer, go_hide_answer, lbl_ready],
                        },
                    ],
                },
            ],
        };
    }
}
