using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Drawing.Telephone;

partial class DrawPhoneResultComponent
{
    const float SideWidth = 584;

    readonly Confetti confetti = new() { Margin = Confetti.BelowHeader };
    readonly PhoneChainList chains = new() { Margin = new Edges(0, 72, 0, 0) };
    readonly ScrollView panel = new() { Margin = new Edges(SideWidth + Theme.Gap5, -28, 0, -24) };

    Widget go_cover = null!, go_audience = null!, go_loadingPage = null!;
    Label lbl_loading = null!;
    PlayerText lbl_pending = null!;
    PrimaryButton btn_start = null!, btn_next = null!;
    Button btn_retry_page = null!, btn_share = null!, btn_sharea = null!, btn_again = null!;
    DialogPanel go_exit = null!;

    protected override Widget Layout()
    {
        go_exit = LeaveDialog.Create("Draw_Phone_Result_exit", Quit, desc: "Draw_Phone_Result_exit_desc");
        // The room's status doesn't change when the last drawing has been shown.
        go_exit.GetSubject = () => IsResult;
        return new StagePanel(Draw.Phone.Hue)
        {
            Glow = new(310, 560),
            BehindContent = [confetti],
            Top = new TopBar(Draw.Phone.Title)
            {
                BackTapped = OnBack,
                Right = [VoiceButtons.ForGames(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Content =
            [
                new PaperPanel
                {
                    Anchor = Anchor.FillLeft, Width = SideWidth, Padding = new(28),
                    Children =
                    [
                        new Label("Draw_Phone_Result_chains")
                        {
                            Anchor = Anchor.TopLeft,
                            FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink,
                        },
                        chains,
                    ],
                },
                panel,
                go_cover = new PaperPanel
                {
                    Anchor = Anchor.Fill, Margin = new Edges(SideWidth + Theme.Gap5, 0, 0, 0),
                    Children =
                    [
                        new Column
                        {
                            Gap = Theme.Gap4,
                            Children =
                            [
                                new Sprite("guide/relay-4") { Width = 1120 },
                                new Label("Draw_Phone_Result_cover") { FontSize = Theme.H1, Heavy = true, Colour = Theme.Ink },
                            ],
                        },
                    ],
                },
                go_loadingPage = new Panel
                {
                    Margin = new Edges(SideWidth + Theme.Gap5, 0, 0, 0),
                    Children =
                    [
                        new Column
                        {
                            Gap = Theme.Gap5,
                            Children = [new WaitingIndicator(5, 200), lbl_loading = new Label { FontSize = Theme.H1, Heavy = true }],
                        },
                    ],
                },
            ],
            Counter = new Counter
            {
                Children =
                [
                    go_audience = new WaitingIndicator(9, 112),
                    lbl_pending = new PlayerText("Draw_Phone_Result_pending")
                    {
                        FontSize = Theme.H3, Align = TextAlign.Left,
                        Anchor = Anchor.Left, Width = 1400,
                    },
                    btn_start = new PrimaryButton("Draw_Phone_Result_btn_start", "play")
                    {
                        Anchor = Anchor.Right, Width = 430, Height = 112,
                        Tapped = () => Send(Wolf.PlayerActionID.draw_phone_result_start),
                    },
                    new Row
                    {
                        Anchor = Anchor.Right, Gap = Theme.Gap4,
                        Children =
                        [
                            btn_retry_page = new GhostButton("Draw_Phone_Result_btn_retry", "repeat")
                            {
                                Height = 112,
                                Tapped = () => Reload().Forget(),
                            },
                            btn_next = new PrimaryButton("Draw_Phone_Result_btn_next", "next")
                            {
                                Width = 430, Height = 112,
                                Tapped = () => Send(Wolf.PlayerActionID.draw_phone_result_next),
                            },
                            btn_share = new PaperButton("Draw_Phone_Result_btn_share", "copy")
                            {
                                Height = 112,
                                Tapped = () => RunWithPermission(Share),
                            },
                            btn_sharea = new PaperButton("Draw_Phone_Result_btn_share_all", "save")
                            {
                                Width = 330, Height = 112,
                                Tapped = () => RunWithPermission(ShareAll),
                            },
                            btn_again = new PlayAgainButton(GoToLobby) { Width = 430 },
                        ],
                    },
                ],
            },
            Children = [go_exit],
        };
    }

    static void Send(Wolf.PlayerActionID id) => room.SetSelfPlayerAction(id);

    void UpdateBtns()
    {
        var state = Status.state;
        var isFinished = FinishedPlaying;
        go_cover.Active = !isFinished && state == Wolf.StateID.draw_phone_result;
        var isPreparing = !isFinished && state == Wolf.StateID.draw_phone_result_ready;
        var isLoading = isPreparing || page == null && !go_cover.Active;
        if (!isLoading)
            loadingSince = Clocks.RealTime;
        go_loadingPage.Active = Clocks.RealTime - loadingSince > LoadingDelay;
        var loadingText = user.loc("Draw_Phone_Result_loading");
        lbl_loading.Text = isPreparing
            ? $"{loadingText} {rules.DescribeProgress(rules.HasChain, uid => !room.IsAbsent(uid))}"
            : loadingText;

        btn_start.Active = go_cover.Active && room.isHost;
        var isBetweenChains = !isFinished
            && !playing
            && state == Wolf.StateID.draw_phone_result_watch
            && (page == null || current?.WasPlayed == true)
            && Status.turn < album?.Chains.Count;
        btn_next.Active = isBetweenChains && room.isHost;

        go_audience.Active = playing;
        lbl_pending.Active = !isFinished && !playing && !room.isHost;

        btn_retry_page.Active = isBetweenChains || isFinished;
        btn_retry_page.Enabled = page != null && !IsKeptWithoutRoom && Clocks.RealTime > f_retry_time_next;
        btn_share.Active = btn_sharea.Active = btn_again.Active = isFinished;
        btn_share.Enabled = !sharing && current != null;
        btn_sharea.Enabled = !sharing_all;

        panel.UserCanScroll = !playing;
        chains.Show(go_cover.Active ? null : current, isFinished);
    }
}
