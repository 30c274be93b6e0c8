using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Tiles;

partial class RMPlayingComponent
{
    const float CounterTop = 920;
    const string FirstPlayKey = "RM_Playing_first";

    readonly RummiController controller = new();
    readonly RMPlayerboard playerboard = new();
    readonly RummiPile pile = new();
    RMMessageboard msgboard = null!;
    RMLeaderboard leaderboard = null!;
    TopBar top = null!;
    DialogPanel go_exit = null!, go_exit_or_pause = null!, go_end = null!;
    Widget go_order = null!, go_controls = null!, go_waiting = null!, go_ended = null!, go_paused = null!;
    Label lbl_waiting = null!, lbl_paused = null!, lbl_first = null!;
    Button btn_submit = null!, btn_restore = null!, btn_results = null!, btn_resume_host = null!, btn_message = null!;
    IconButton btn_message_small = null!;

    protected override Widget Layout()
    {
        btn_message_small = new IconButton("chat") { Tapped = OpenMessages };
        top = new TopBar(RM.Online.Title)
        {
            BackTapped = OnBack,
            Right = [VoiceButtons.ForGames(), btn_message_small, new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        };

        leaderboard = new RMLeaderboard(() =>
        {
            ShowLeaderboard(false);
            AdsController.Instance.ShowInterstitialAd();
        })
        { Active = false };
        leaderboard.Add(new BackKeyBlocker(top));

        controller.GetPilePosition = () => pile.ToWorld(new Vector2(-56, 0));
        controller.GetOpponentPosition = () => playerboard.Item(room.roomStatus.turn)?.WorldPosition ?? playerboard.WorldPosition;
        controller.OnUpdate = OnUpdateBoard;
        controller.OnTap = () =>
        {
            if (top.Subtitle.Text.Length > 0 && !Toast.IsShown)
                Toast.Show(FirstPlayKey).HideWhen = () => !IsOpen || top.Subtitle.Text.Length == 0;
        };
        controller.OnMoveRefused = () =>
        {
            if (IsSelfPlaying)
                ShowToast("RM_Playing_stays");
            else
                Motion.Shake(lbl_waiting);
        };
        // A tap on the pile doesn't draw a tile, because that would end the turn. Instead, the button for drawing shakes.
        // If the player has put tiles on the board, the button for taking them back shakes.
        pile.Tapped = () => Motion.Shake(controller.outted.Count > 0 ? btn_restore : btn_submit);

        controller.factory.Add(controller);
        controller.board.Add(lbl_first = new Label(FirstPlayKey) { FontSize = Theme.H1, Heavy = true, MaxLines = 2, Width = 1200 });
        go_end = DialogPanel.CreateConfirmation(
            "RM_Playing_end_ask", "RM_Playing_btn_end", Pass,
            isHarmful: true, messageKey: "RM_Playing_end_desc");
        go_end.GetSubject = () => QuestionSubject == null ? null : IsSelfPlaying;
        go_exit = LeaveDialog.Create("Room_quit_ask", Quit);
        var table = new Row { Anchor = Anchor.Fill, Gap = RMTray.ColumnGap, Children = [controller.board, playerboard] };

        return new StagePanel(RM.Online.Hue)
        {
            Glow = new(-274, 560),
            MinWidth = Theme.MinStageWidth,
            Top = top,
            Content = [table],
            Counter = new Counter(CounterTop)
            {
                Children =
                [
                    new RMTray(go_order = CreateSortButtons(), controller.rack, pile, new Panel
                    {
                        Children =
                        [
                            go_controls = CreateTurnButtons(),
                            go_waiting = CreateWaitingColumn(),
                            go_ended = CreateEndButtons(),
                        ],
                    }),
                ],
            },
            Children =
            [
                controller.factory,
                new Cover(controller.board) { Children = [go_paused = CreatePauseBox()] },
                new Cover(table) { Children = [leaderboard] },
                msgboard = new RMMessageboard(),
                go_exit_or_pause = new DialogPanel("RM_Playing_choice")
                {
                    Active = false,
                    GetSubject = () => QuestionSubject == null ? null : CanPause,
                    Buttons =
                    [
                        new SoftButton("common_btn_leave", "leave") { Tapped = () => go_exit_or_pause.Close(() => go_exit.Active = true) },
                        new SoftButton("RM_Playing_btn_to_pause", "pause") { Tapped = () => go_exit_or_pause.Close(() => Pause(true)) },
                        new Button(ButtonKind.Primary, "common_btn_stay", takesBackKey: true) { Tapped = () => go_exit_or_pause.Close() },
                    ],
                },
                go_end,
                go_exit,
            ],
        };
    }

    /// <summary>Two buttons that sort the rack.</summary>
    Column CreateSortButtons() => new()
    {
        Gap = Theme.Gap3, Justify = .5f,
        Children =
        [
            new GhostButton("RM_Playing_btn_seq", "sort-runs")
            {
                Anchor = Anchor.FillMiddle, FontSize = Theme.Small,
                Tapped = () => controller.Sort(rack => rack.SortBySequence()),
            },
            new GhostButton("RM_Playing_btn_stack", "sort-groups")
            {
                Anchor = Anchor.FillMiddle, FontSize = Theme.Small,
                Tapped = () => controller.Sort(rack => rack.SortByStack()),
            },
        ],
    };

    /// <summary>
    /// The buttons for the player's turn.
    /// The first one draws a tile, or ends the turn if the player has put tiles on the board.
    /// </summary>
    Column CreateTurnButtons() => CreateColumn(
        btn_submit = new PrimaryButton
        {
            Anchor = Anchor.FillMiddle, Height = 112,
            Tapped = PassOrSubmit,
            Components = [new WhenShown(() => Tween.Pop(btn_submit).Play())],
        },
        btn_restore = new GhostButton("RM_Playing_btn_restore", "undo") { Anchor = Anchor.FillMiddle, Tapped = OnRevert });

    Column CreateWaitingColumn() => CreateColumn(
        lbl_waiting = new Label { Anchor = Anchor.FillMiddle, FontSize = Theme.H3, Heavy = true, AllowsTruncation = true },
        btn_message = new GhostButton("RM_Playing_btn_msg", "chat") { Anchor = Anchor.FillMiddle, Tapped = OpenMessages });

    Column CreateEndButtons() => CreateColumn(
        new PlayAgainButton(GoToLobby) { Anchor = Anchor.FillMiddle },
        btn_results = new GhostButton("RM_Result_btn_reopen", "star")
        {
            Anchor = Anchor.FillMiddle,
            Tapped = () => ShowLeaderboard(true),
        });

    static Column CreateColumn(params Widget[] widgets) =>
        new() { Anchor = Anchor.Fill, Gap = Theme.Gap4, Justify = .5f, Children = widgets };

    /// <summary>Covers the board during a pause, so that the players don't get extra time to think.</summary>
    Box CreatePauseBox() => new()
    {
        Colour = RM.Online.Hue.Deep, Radius = Theme.PanelRadius,
        Active = false, Touchable = true,
        Children =
        [
            new Column
            {
                Gap = 36,
                Children =
                [
                    new WaitingIndicator(3, 130),
                    lbl_paused = new Label { FontSize = Theme.H2, Heavy = true },
                    btn_resume_host = new PrimaryButton("RM_Playing_btn_resume", "play")
                    {
                        Width = 430, Height = 112,
                        Tapped = () => Pause(false),
                    },
                ],
            },
        ],
    };

    /// <summary>Holds widgets that cover a part of the table and the tiles on it.</summary>
    sealed class Cover(Widget covered) : Panel
    {
        protected override void ArrangeChildren()
        {
            foreach (var child in Children.OfType<Widget>())
                PlaceChild(child, FromWorld(covered.WorldPosition), covered.Size);
        }
    }
}
