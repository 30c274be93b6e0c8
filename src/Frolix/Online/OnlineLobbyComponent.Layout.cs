using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using Frolix.Tools;
using Frolix.Voice;

namespace Frolix.Online;

partial class OnlineLobbyComponent
{
    /// <summary>The width of the code panel and the settings below it.</summary>
    const float SideWidth = 584;

    StagePanel stage = null!;
    Chip chip_connection = null!;
    GhostButton btn_change_ch = null!;
    CodePanel lbl_room = null!;
    LobbySettings go_settings = null!;
    SeatGrid grid_player_waiting = null!;
    Widget go_set_next = null!;
    Label go_setting_h = null!, lbl_next = null!, lbl_players = null!;
    LampRow lamps = null!;
    Button btn_ready = null!;
    PrimaryButton btn_next = null!;
    InvitePanel go_invite = null!;
    GuideSheet go_guide = null!;

    protected override Widget Layout()
    {
        return stage = new StagePanel(game.Hue)
        {
            Glow = new(262, 600),
            Top = new TopBar(game.Title)
            {
                BackTapped = Back,
                Right =
                [
                    VoiceButtons.ForLobbies(),
                    btn_change_ch = new GhostButton("Lobby_btn_change_host", "host") { Height = 72, Tapped = ToggleHostMode },
                    chip_connection = new Chip(ChipKind.Veil, "Lobby_connected", "online"),
                    // There isn't enough space for both a game's extra buttons and the table tools.
                    .. game.CreateExtraButtons() is { Count: > 0 } extras ? extras : TableTools.Buttons(),
                    new IconButton("help") { Tapped = () => go_guide.Open(game) },
                    new IconButton("settings") { Type = nameof(UIBtn.Settings) },
                ],
            },
            Counter = new Counter
            {
                Children =
                [
                    lamps = new LampRow { Anchor = Anchor.TopLeft, Width = 592, X = -6, Y = 4 },
                    go_setting_h = new Label("Lobby_change_host_desc")
                    {
                        Anchor = Anchor.FillMiddle,
                        FontSize = Theme.H3, Heavy = true,
                        Active = false,
                    },
                    go_set_next = new Row
                    {
                        Anchor = Anchor.FillMiddle, Margin = new Edges(636, 0, 0, 0), Gap = Theme.Gap4,
                        Children =
                        [
                            new Column
                            {
                                Grow = 1, Align = 0, Gap = 2,
                                Children =
                                [
                                    lbl_next = new Label
                                    {
                                        FontSize = Theme.H3, Heavy = true, Align = TextAlign.Left,
                                        Anchor = Anchor.FillMiddle,
                                    },
                                    lbl_players = new Label
                                    {
                                        FontSize = Theme.Small, Colour = Theme.WhiteText2, Align = TextAlign.Left,
                                        Anchor = Anchor.FillMiddle,
                                    },
                                ],
                            },
                            btn_ready = new Button(ButtonKind.Good, "wolf_setting_ready", "check")
                            {
                                Width = 330, Height = 112,
                                Tapped = ToggleReady,
                            },
                            btn_next = new PrimaryButton("common_btn_next", "next")
                            {
                                Width = 330, Height = 112,
                                Tapped = ToSettings,
                            },
                        ],
                    },
                ],
            },
            Content =
            [
                lbl_room = new CodePanel(Invite, () => go_invite.Copy(game)) { Anchor = Anchor.TopLeft, Width = SideWidth },
                new LobbySide(go_settings = new LobbySettings())
                {
                    Width = SideWidth,
                    Margin = new Edges(0, CodePanel.PanelHeight + Theme.Gap5, 0, 0),
                },
                new ScrollView
                {
                    Margin = new Edges(
                        SideWidth + Theme.Gap5 - SeatGrid.BleedMargin, -SeatGrid.BleedMargin,
                        -SeatGrid.BleedMargin, -SeatGrid.BleedMargin),
                    Padding = new Edges(0, SeatGrid.BleedMargin),
                    Children = [grid_player_waiting = new SeatGrid(Invite)],
                },
            ],
            Children =
            [
                go_invite = new InvitePanel(),
                go_guide = new GuideSheet(),
            ],
        };
    }

    /// <summary>Shows the title, colours and settings of a game. The same lobby may be used for several games.</summary>
    void UpdateAppearance(OnlineGame game)
    {
        this.game = game;
        stage.Hue = game.Hue;
        stage.Top!.Key = game.Title;
        (btn_change_ch.Key, go_setting_h.Key) = game.HasModerator
            ? ("Wolf_Lobby_btn_change_mc", "Wolf_Lobby_mc_desc")
            : ("Lobby_btn_change_host", "Lobby_change_host_desc");
        go_settings.Init(game);
    }
}
