using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;

namespace Frolix.Devtools.Samples;

/// <summary>Players around a table: all states of a seat, and tables of different sizes.</summary>
static class TableSamples
{
    static readonly string[] Names =
    [
        "阿樂", "Karen", "肥仔", "Christopher", "Marco", "嘉欣", "大舊", "Yuki", "Maximiliana", "阿丕", "Tommy", "嵐姐", "Ben", "Mia", "老豆", "Priya", "阿婆", "Oleksandr",
    ];

    public static IEnumerable<Sample> All =>
    [
        new("Gallery/seats", () => GallerySamples.Open(Seats())),
        .. new[] { 2, 5, 9, 16, 17 }.Select(n => new Sample($"Gallery/table-{n}", () => GallerySamples.Open(Table(n)))),
        new("Gallery/night", () => Night()),
        new("Gallery/nightfall", () => GallerySamples.Open(Table(12)).FadeTo(Theme.Night)),
        new("Gallery/eyes", () => Night(new EyesClosed())),
        new("Gallery/ask", () => GallerySamples.Open(Table(12)).Add(
            Prepare(DialogPanel.CreateConfirmation("wolf_txt_vote_confirm", "wolf_txt_btn_vote_marker", () => { }), Face(9)))),
        new("Gallery/ask-night", () => Night(
            Prepare(DialogPanel.CreateConfirmation("wolf_txt_cupid_dialog", "common_btn_start", () => { }, isHarmful: true), Face(9), Face(4)))),
        new("Gallery/crew", () => GallerySamples.Open(Crew())),
        new("Gallery/table-18", () =>
        {
            var table = Table(18);
            var seats = table.Tree().OfType<Seat>().ToArray();
            seats[8].IsSpeaking = true;
            seats[10].IsChosen = true;
            seats[10].Votes = 3;
            seats[13].Votes = 12;
            seats[3].IsDead = true;
            seats[12].IsDead = true;
            GallerySamples.Open(table);
        }),
    ];

    static void Night(params Widget[] over)
    {
        var table = GallerySamples.Open(Table(12));
        table.Hue = Theme.Night;
        foreach (var widget in over)
            table.Add(widget);
    }

    static DialogPanel Prepare(DialogPanel dialog, params object?[] arguments)
    {
        dialog.Arguments = arguments;
        dialog.Active = true;
        return dialog;
    }

    static PlayerFace Face(int seat) =>
        new(Names[seat - 1], new AvatarLook((seat - 1) % AvatarLook.Heads.Count, seat * 5, seat * 3), seat);

    public static Seat CreateSeat(int seat) => new(seat)
    {
        PlayerName = Face(seat).Name,
        Avatar = { Look = Face(seat).Look },
        Tapped = () => { },
    };

    static StagePanel Seats()
    {
        var seats = Enumerable.Range(1, 18).Select(CreateSeat).ToList();
        seats[0].IsMe = true;
        seats[2].IsSpeaking = true;
        seats[3].IsDead = true;
        seats[4].IsDone = true;
        seats[5].IsChosen = true;
        seats[5].Votes = 3;
        seats[6].Votes = 12;
        seats[7].Guess = "wolf-king";
        seats[8].GuessTapped = () => { };
        seats[9].Guess = "oracle";
        seats[9].GuessTapped = () => { };
        seats[10].ShowRole("white-wolf");
        seats[11].ShowVote(Face(18));
        seats[12].ShowVote(null);
        seats[13].CaptionKey = "wolf_txt_btn_vote_marker";
        seats[14].Enabled = false;
        seats[15].IsFree = true;
        seats[16].IsFree = true;
        seats[16].CaptionKey = "wolf_txt_btn_vote_marker";

        // A seat with many states at the same time.
        var full = seats[17];
        full.ShowRole("gravekeeper");
        full.ShowVote(Face(17));
        full.IsChosen = true;
        full.IsDead = true;
        full.IsSpeaking = true;
        full.IsMe = true;
        full.Votes = 17;

        var last = CreateSeat(9);
        last.IsDone = true;
        last.Guess = "witch";
        last.IsMe = true;
        seats.Add(last);
        seats.Add(new Seat(12, 96)
        {
            PlayerName = "嘉欣",
            Avatar = { Look = Face(3).Look },
            Votes = 12, Guess = "hunter", IsDone = true,
        });

        return new StagePanel(Theme.Game("werewolf"))
        {
            Top = GallerySamples.CreateTopBar("game_wolf"),
            Content = [new UIGrid { Columns = 7, CellSize = new(290, 232), Gap = Theme.TileGap, Children = [.. seats] }],
        };
    }

    /// <summary>Shows that the figures and the lamps are visible on every hue.</summary>
    static StagePanel Crew() => new()
    {
        Top = GallerySamples.CreateTopBar("ChooseGame_title"),
        Content =
        [
            new UIGrid
            {
                Columns = 4, CellSize = new(520, 240), Gap = Theme.Gap3,
                Children = [.. Theme.Games.Append(Theme.Hub).Append(Theme.Night).Select(h => new HuePatch(h)
                {
                    Children =
                    [
                        new Row
                        {
                            Gap = Theme.Gap4,
                            Children = [new WaitingIndicator(3, 100), new Lamp(), new Lamp { IsOn = true }],
                        },
                    ],
                })],
            },
        ],
    };

    sealed class HuePatch(Hue hue) : Widget, IHued
    {
        public Hue Hue => hue;

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, hue.Field);
            p.Box(Size.X * .58f, 0, Size.X * .42f, Size.Y, Theme.PanelRadius, hue.Deep);
        }
    }

    static StagePanel Table(int players) => new(Theme.Game("werewolf"))
    {
        Glow = new(-230, 640), Top = GallerySamples.CreateTopBar("game_wolf"),
        Content =
        [
            new RoundTable
            {
                Seats = [.. Enumerable.Range(1, players).Select(CreateSeat)],
                Middle =
                [
                    new PaperPanel
                    {
                        Anchor = Anchor.Fill,
                        Children =
                        [
                            new PlayerText("wolf_txt_day_start_killed")
                            {
                                Anchor = Anchor.FillTop,
                                Arguments = [new[] { Face(2), Face(1) }],
                            },
                            new Row
                            {
                                Anchor = Anchor.Bottom, Gap = Theme.Gap4,
                                Children = [new SoftButton("common_btn_cancel"), new PrimaryButton("wolf_txt_btn_vote_marker")],
                            },
                        ],
                    },
                ],
                Aside =
                [
                    new Column
                    {
                        Anchor = Anchor.FillTop, Gap = Theme.Gap4, Align = 0,
                        Children =
                        [
                            new GhostButton("Wolf_Playing_btn_note", "note") { Width = RoundTable.DefaultAsideWidth },
                            new GhostButton("Wolf_Playing_btn_record", "record") { Width = RoundTable.DefaultAsideWidth },
                        ],
                    },
                    new RoleCard("witch") { Anchor = Anchor.Bottom, Width = RoundTable.DefaultAsideWidth, Height = 620 },
                ],
            },
        ],
    };
}
