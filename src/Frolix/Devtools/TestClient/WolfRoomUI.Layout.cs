using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Devtools.TestClient;

/// <summary>The two pages of the test client: one for joining, and one for the room.</summary>
partial class WolfRoomUI
{
    const float StatusHeight = 210, WaitingWidth = 560, PlayingWidth = 1000, SettingsWidth = 820, ActionWidth = 380;

    static readonly (Wolf.GameID Game, string Name)[] Games =
    [
        (Wolf.GameID.wolf, "Werewolf"),
        (Wolf.GameID.wolf_simple, "Werewolf, moderated"),
        (Wolf.GameID.spy, "Undercover"),
        (Wolf.GameID.mastermind, "Mastermind"),
        (Wolf.GameID.draw, "Draw and guess"),
        (Wolf.GameID.draw_phone, "Telephone drawing"),
    ];

    readonly InputField lbl_ip = CreateField("server"), lbl_room = CreateField("room"), lbl_name = CreateField("name");
    readonly Label lbl_join = CreateLabel(Theme.Lead), lbl_code = CreateLabel(Theme.H3), lbl_day = CreateLabel(Theme.Body);
    readonly Label lbl_who = CreateLabel(Theme.Body), lbl_time = CreateLabel(Theme.H3), lbl_state = CreateLabel(Theme.Lead);
    readonly Label lbl_event = CreateLabel(Theme.Small), lbl_event_prev = CreateLabel(Theme.Small);
    readonly Panel go_title = new(), go_room = new(), go_settings = new(), go_playing = new();
    readonly UIGrid grid_player = CreateGrid(2), grid_player_waiting = CreateGrid(1), grid_action = CreateGrid(0);
    readonly PrimaryButton btn_start = new(icon: "play") { Text = "Start", Height = 72 };

    /// <summary>The whole view of this player. Hidden while another player is shown.</summary>
    public Panel View { get; } = new();

    static InputField CreateField(string name) => new() { Name = name, Width = 560, MaxLength = 60 };

    static Label CreateLabel(float size) => new()
    {
        FontSize = size, Heavy = size > Theme.Body, Colour = Theme.Ink,
        Align = TextAlign.Left, AllowsTruncation = true,
    };

    static UIGrid CreateGrid(int columns) =>
        new() { Anchor = Anchor.FillTop, Columns = columns, Gap = Theme.Gap2, LineGap = Theme.Gap3 };

    static Row WithCaption(string name, Widget widget) => new()
    {
        Gap = Theme.Gap4,
        Children =
        [
            new Label { Text = name, FontSize = Theme.Body, Colour = Theme.Ink2, Width = 130, Align = TextAlign.Left },
            widget,
        ],
    };

    static T WithAction<T>(T button, Action onTapped) where T : Button
    {
        button.Tapped = onTapped;
        return button;
    }

    Panel Layout()
    {
        go_title.Add(CreateJoinForm());
        go_title.Add(CreateGameList());
        go_room.Add(CreateStatusPanel());
        go_room.Add(go_settings);
        go_room.Add(go_playing);
        go_room.Add(new ScrollView
        {
            Anchor = Anchor.FillRight, Width = ActionWidth,
            Margin = new(0, StatusHeight + Theme.PanelGap, 0, 0),
            Children = [grid_action],
        });
        LayOutSettings();
        LayOutPlaying();

        View.Add(go_title);
        View.Add(go_room);
        View.Add(LayOutProfiles());
        View.Add(LayOutQR());

        grid_action.Order = (a, b) => Index(a).CompareTo(Index(b));
        grid_action.CellSize = new(ActionWidth - Theme.Gap2, 84);
        grid_action.Reflows = true;
        btn_start.Tapped = StartGame;
        return View;

        static int Index(SceneObject o) => int.Parse(o.Name, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture);
    }

    PaperPanel CreateJoinForm()
    {
        lbl_room.Filter = ReadInvitation;
        return new PaperPanel
        {
            Anchor = Anchor.FillLeft, Width = 830,
            Children =
            [
                new Column
                {
                    Anchor = Anchor.Top, Gap = Theme.Gap4, Align = 0,
                    Children =
                    [
                        WithCaption("Server", lbl_ip),
                        WithCaption("Room", lbl_room),
                        WithCaption("Player", new Row
                        {
                            Gap = Theme.Gap4,
                            Children =
                            [
                                self_profile,
                                WithAction(new SoftButton { Text = "Change" }, () => go_profile.Active = true),
                            ],
                        }),
                        lbl_join,
                    ],
                },
            ],
        };
    }

    PaperPanel CreateGameList() => new()
    {
        Anchor = Anchor.FillRight, Width = 960,
        Children =
        [
            new Column
            {
                Anchor = Anchor.Top, Gap = Theme.Gap4,
                Children = [.. Games.Select(game => new Row
                {
                    Gap = Theme.Gap4,
                    Children =
                    [
                        new Label
                        {
                            Text = game.Name, FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink,
                            Width = 420, Align = TextAlign.Left,
                        },
                        WithAction(
                            new SoftButton { Text = "Host", Name = $"host_{game.Game}", Width = 200 },
                            () => Host(game.Game).Forget()),
                        WithAction(
                            new SoftButton { Text = "Join", Name = $"join_{game.Game}", Width = 200 },
                            () => Join(game.Game).Forget()),
                    ],
                })],
            },
        ],
    };

    PaperPanel CreateStatusPanel() => new()
    {
        Anchor = Anchor.FillTop, Height = StatusHeight, Padding = new(Theme.Gap4, Theme.Gap3),
        Children =
        [
            new Row { Anchor = Anchor.TopLeft, Gap = Theme.PanelGap, Children = [lbl_code, lbl_day, lbl_time, lbl_who] },
            new Row
            {
                Anchor = Anchor.TopRight, Gap = Theme.Gap3,
                Children =
                [
                    btn_start,
                    new IconButton("pencil", ButtonKind.Soft) { Name = "profile", Tapped = () => go_profile.Active = true },
                    new IconButton("share", ButtonKind.Soft) { Name = "share", Tapped = Share },
                    new IconButton("qr", ButtonKind.Soft) { Tapped = ShareQR },
                    new IconButton("leave", ButtonKind.Soft) { Name = "quit", Tapped = Quit },
                ],
            },
            PlaceBelowTop(lbl_state, 78),
            PlaceBelowTop(lbl_event, 134),
            new Panel
            {
                Anchor = Anchor.FillTop, Height = 40, Y = -134, Margin = new(900, 0, 0, 0),
                Children = [PlaceBelowTop(lbl_event_prev, 0)],
            },
        ],
    };

    static Label PlaceBelowTop(Label label, float distance)
    {
        label.Anchor = Anchor.FillTop;
        label.Y = -distance;
        return label;
    }

    void LayOutPlaying()
    {
        go_playing.Margin = go_settings.Margin = new(0, StatusHeight + Theme.PanelGap, 0, 0);
        go_playing.Add(CreatePlayerList(grid_player, PlayingWidth));
        go_playing.Add(boards);
    }

    static PaperPanel CreatePlayerList(UIGrid grid, float width) => new()
    {
        Anchor = Anchor.FillLeft, Width = width, Padding = new(Theme.Gap3),
        Children = [new ScrollView { Children = [grid] }],
    };

    /// <summary>Gives the free space beside the players to the buttons.</summary>
    void ArrangeActions()
    {
        var list = (Widget)grid_action.Parent!;
        var availableWidth = go_room.Size.X > 0 ? go_room.Size.X : 1826;
        list.Width = go_settings.Active ? ActionWidth : availableWidth - PlayingWidth - Theme.PanelGap;
        var boardSpace = boards.Active && go_playing.Active ? BoardHeight + Theme.Gap4 : 0;
        list.Margin = new(0, StatusHeight + Theme.PanelGap + boardSpace, 0, 0);
    }
}
