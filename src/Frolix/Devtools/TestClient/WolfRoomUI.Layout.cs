using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Devtools.TestClient;

/// <summary>The test client's two pages: the way into a room, and the room.</summary>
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

    readonly InputField lbl_ip = Field("server"), lbl_room = Field("room"), lbl_name = Field("name");
    readonly Label lbl_join = Text(Theme.Lead), lbl_code = Text(Theme.H3), lbl_day = Text(Theme.Body);
    readonly Label lbl_who = Text(Theme.Body), lbl_time = Text(Theme.H3), lbl_state = Text(Theme.Lead);
    readonly Label lbl_event = Text(Theme.Small), lbl_event_prev = Text(Theme.Small);
    readonly Panel go_title = new(), go_room = new(), go_settings = new(), go_playing = new();
    readonly UIGrid grid_player = Grid(2), grid_player_waiting = Grid(1), grid_action = Grid(0);
    readonly PrimaryButton btn_start = new(icon: "play") { Text = "Start", Height = 72 };

    /// <summary>All that is seen of this player; hidden while another one is.</summary>
    public Panel View { get; } = new();

    static InputField Field(string name) => new() { Name = name, Width = 560, MostLength = 60 };

    static Label Text(float size) => new()
    {
        FontSize = size, Heavy = size > Theme.Body, Colour = Theme.Ink,
        Align = TextAlign.Left, MayBeCut = true,
    };

    static UIGrid Grid(int columns) =>
        new() { Anchor = Anchor.FillTop, Columns = columns, Gap = Theme.Gap2, LineGap = Theme.Gap3 };

    static Row Named(string name, Widget widget) => new()
    {
        Gap = Theme.Gap4,
        Children =
        [
            new Label { Text = name, FontSize = Theme.Body, Colour = Theme.Ink2, Width = 130, Align = TextAlign.Left },
            widget,
        ],
    };

    static T Calls<T>(T button, Action tapped) where T : Button
    {
        button.Tapped = tapped;
        return button;
    }

    Panel Layout()
    {
        go_title.Add(Entry());
        go_title.Add(Doors());
        go_room.Add(Status());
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
        grid_action.Cell = new(ActionWidth - Theme.Gap2, 84);
        grid_action.Reflows = true;
        btn_start.Tapped = StartGame;
        return View;

        static int Index(SceneObject o) => int.Parse(o.Name, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture);
    }

    PaperPanel Entry()
    {
        lbl_room.Filter = Code;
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
                        Named("Server", lbl_ip),
                        Named("Room", lbl_room),
                        Named("Player", new Row
                        {
                            Gap = Theme.Gap4,
                            Children =
                            [
                                self_profile,
                                Calls(new SoftButton { Text = "Change" }, () => go_profile.Active = true),
                            ],
                        }),
                        lbl_join,
                    ],
                },
            ],
        };
    }

    PaperPanel Doors() => new()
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
                        Calls(new SoftButton { Text = "Host", Name = $"host_{game.Game}", Width = 200 }, () => Host(game.Game).Forget()),
                        Calls(new SoftButton { Text = "Join", Name = $"join_{game.Game}", Width = 200 }, () => Join(game.Game).Forget()),
                    ],
                })],
            },
        ],
    };

    PaperPanel Status() => new()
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
            Under(lbl_state, 78),
            Under(lbl_event, 134),
            new Panel
            {
                Anchor = Anchor.FillTop, Height = 40, Y = -134, Margin = new(900, 0, 0, 0),
                Children = [Under(lbl_event_prev, 0)],
            },
        ],
    };

    static Label Under(Label label, float top)
    {
        label.Anchor = Anchor.FillTop;
        label.Y = -top;
        return label;
    }

    void LayOutPlaying()
    {
        go_playing.Margin = go_settings.Margin = new(0, StatusHeight + Theme.PanelGap, 0, 0);
        go_playing.Add(Listing(grid_player, PlayingWidth));
        go_playing.Add(boards);
    }

    static PaperPanel Listing(UIGrid grid, float width) => new()
    {
        Anchor = Anchor.FillLeft, Width = width, Padding = new(Theme.Gap3),
        Children = [new ScrollView { Children = [grid] }],
    };

    /// <summary>While nothing else needs the room beside the players, the buttons take it.</summary>
    void PlaceActions()
    {
        var list = (Widget)grid_action.Parent!;
        var room = go_room.Size.X > 0 ? go_room.Size.X : 1826;
        list.Width = go_settings.Active ? ActionWidth : room - PlayingWidth - Theme.PanelGap;
        var forBoards = boards.Active && go_playing.Active ? BoardHeight + Theme.Gap4 : 0;
        list.Margin = new(0, StatusHeight + Theme.PanelGap + forBoards, 0, 0);
    }
}
