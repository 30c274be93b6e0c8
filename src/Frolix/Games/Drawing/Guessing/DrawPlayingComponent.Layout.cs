using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Drawing.Guessing;

partial class DrawPlayingComponent
{
    const float SheetWidth = 1512, SheetHeight = 756;

    readonly TimerChip timer = new() { Active = false };
    readonly RemoteDrawable sheet = new() { Name = "sheet", Anchor = Anchor.Left };
    readonly WaitingIndicator go_loading = new() { Active = false };
    readonly DrawLeaderboard leaderboard = new() { Anchor = Anchor.Right, Width = 2148 - SheetWidth - Theme.Gap5, Height = SheetHeight };
    readonly NextDrawerPanel page_Ready = new() { Anchor = Anchor.Left, Width = SheetWidth, Height = SheetHeight };
    readonly DrawWinners page_End = new() { Anchor = Anchor.Left, Width = SheetWidth, Height = SheetHeight };
    readonly WordTag lbl_topic = new() { Anchor = Anchor.Top, X = (SheetWidth - 2148) / 2, Y = -106 };

    WolfRoom_BoardController board = null!;
    PenTray pens = null!;
    Widget go_tools = null!, go_watching = null!, go_next = null!;
    PlayerText lbl_status = null!, lbl_next = null!;
    Button btn_start = null!, btn_answer = null!, btn_skip = null!, btn_score = null!, btn_next = null!, btn_go_on = null!;
    DialogPanel go_exit = null!, dialog_go_on = null!;

    protected override Widget Layout()
    {
        board = new WolfRoom_BoardController(room, sheet);
        pens = new PenTray(board);

        dialog_go_on = DialogPanel.CreateConfirmation(
            "Draw_Playing_go_on", "Room_btn_go_on",
            () => room.SetSelfPlayerAction(Wolf.PlayerActionID.draw_disconnect));
        // The question also closes when the drawer becomes active again.
        dialog_go_on.GetSubject = () => QuestionSubject is { } subject ? (subject, btn_go_on.Active) : null;

        go_exit = LeaveDialog.Create("Room_quit_ask", Quit);

        return new StagePanel(Drawing.Draw.Online.Hue)
        {
            Glow = new(-320, 560),
            Top = new TopBar(Drawing.Draw.Online.Title)
            {
                BackTapped = OnBack,
                Right = [VoiceButtons.ForGames(), timer, new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Content =
            [
                sheet,
                new Panel { Anchor = Anchor.Left, Width = SheetWidth, Height = SheetHeight, Children = [go_loading] },
                page_Ready,
                page_End,
                leaderboard,
            ],
            Counter = new Counter(Theme.TrayTop) { Children = [go_tools = CreateDrawerTools(), go_watching = CreateWatcherBar()] },
            Children =
            [
                lbl_topic,
                .. CreateDialogs(),
                dialog_go_on,
                go_exit,
            ],
            Components = [board],
        };
    }

    Row CreateDrawerTools() => new()
    {
        Anchor = Anchor.FillMiddle, Gap = Theme.Gap4, Justify = 0,
        Children =
        [
            pens,
            new Widget { Grow = 1 },
            btn_skip = new GhostButton("Draw_Playing_btn_forfeit")
            {
                Height = 112, FontSize = Theme.Lead,
                Tapped = AskToSkip,
            },
            btn_score = new PrimaryButton("Draw_Playing_btn_score", "check")
            {
                Width = 372, Height = 112,
                Tapped = OpenVote,
            },
        ],
    };

    Row CreateWatcherBar() => new()
    {
        Anchor = Anchor.FillMiddle, Gap = Theme.Gap4, Justify = 0,
        Children =
        [
            new Column
            {
                Grow = 1, Gap = 0, Align = 0,
                Children =
                [
                    lbl_status = new PlayerText
                    {
                        Anchor = Anchor.FillMiddle,
                        FontSize = Theme.H2, WrappedFontSize = Theme.H3, Align = TextAlign.Left,
                    },
                    go_next = lbl_next = new PlayerText("Draw_Playing_next")
                    {
                        Anchor = Anchor.FillMiddle,
                        FontSize = Theme.Body, Align = TextAlign.Left,
                    },
                ],
            },
            btn_go_on = new PaperButton("Room_btn_go_on", "play")
            {
                Height = 112,
                Tapped = SkipDrawer,
            },
            btn_start = new PrimaryButton("Draw_Playing_btn_ready", "pencil")
            {
                Width = 430, Height = 112,
                Tapped = () => SendDecision(Wolf.PlayerActionID.draw_ready),
            },
            btn_answer = new PrimaryButton("Draw_Playing_btn_answer", "vote")
            {
                Width = 430, Height = 150,
                Tapped = SendAnswer,
            },
            btn_next = new PrimaryButton("Draw_Playing_btn_gallery", "eye")
            {
                Width = 430, Height = 112,
                Tapped = () => user.menu.SwitchView(UIView.Draw_Result),
            },
        ],
    };
}
