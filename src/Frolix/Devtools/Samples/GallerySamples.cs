/*
 * Builds whole stages that show each widget in several states next to each other. Controls,
 * Players and Games return a new StagePanel on each call, and Open adds it to the scene, so one
 * stage can serve several samples: the dialog and the note are shown over Controls, and the motion
 * sample is Players with a component on its tiles. States that need input, such as pressed and
 * focused buttons, are produced by PressAndFocus, which sends real input events once the stage is
 * open.
 */
using System.Collections;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;

namespace Frolix.Devtools.Samples;

/// <summary>All shared widgets in all states.</summary>
static class GallerySamples
{
    /// <summary>
    /// The looks are shared by the stages. Fox and Bear are used by both Controls and Players, so a
    /// change to either shows in the dialog, note and motion samples too.
    /// </summary>
    static readonly AvatarLook Cat = AvatarLook.Of("cat", "tee-stripes");
    static readonly AvatarLook Dog = AvatarLook.Of("dog", "hoodie", "tiles");
    static readonly AvatarLook Fox = AvatarLook.Of("fox", "tang", "skyline");
    static readonly AvatarLook Bear = AvatarLook.Of("bear", "tuxedo", "leaves");
    static readonly AvatarLook Koala = AvatarLook.Of("koala", "apron", "awning");

    public static IEnumerable<Sample> All =>
    [
        new("Gallery/buttons", Buttons),
        new("Gallery/controls", () => Open(Controls())),
        new("Gallery/players", () => Open(Players())),
        new("Gallery/games", () => Open(Games())),
        new("Gallery/dialog", () => Open(AddOver(Controls(), new DialogPanel("Lobby_quit_ask")
        {
            Message = { Key = "Lobby_change_host_desc" },
            Buttons = [new SoftButton("common_btn_leave", "leave"), new PrimaryButton("common_btn_stay")],
        }))),
        new("Gallery/note", () =>
        {
            // The stage goes in first so that the note has something to appear over. The long name
            // tests how the message copes with its argument.
            Open(Controls());
            Toast.Show("Room_suspended", "Maximiliana Rose");
        }),
        new("Gallery/motion", () => Open(Moving())),
    ];

    /// <summary>
    /// Returns the stage it was given, so that a caller can add more after it is in the scene, as
    /// Buttons does.
    /// </summary>
    internal static StagePanel Open(StagePanel screen)
    {
        Platform.Current.Scene.Root.Add(screen);
        return screen;
    }

    /// <summary>
    /// Returns the stage so that the call can be nested inside Open. The widget is added last,
    /// after the stage's own content.
    /// </summary>
    static StagePanel AddOver(StagePanel screen, Widget widget)
    {
        screen.Add(widget);
        return screen;
    }

    /// <summary>
    /// The empty BackTapped handler gives the bar a back action that does nothing, so a tap on it
    /// does not leave the sample.
    /// </summary>
    internal static TopBar CreateTopBar(string key) => new(key)
    {
        BackTapped = () => { }, Subtitle = { Key = "common_btn_rules" },
        Right = [new Chip(ChipKind.Veil, "common_on", "online"), new TimerChip { Seconds = 47 }, new IconButton("settings")],
    };

    /// <summary>
    /// Shares its name with the type it returns. A call Row(...) means this method with its fixed
    /// gap, while new Row { ... } is used where another gap or an anchor is wanted.
    /// </summary>
    static Row Row(params SceneObject[] children) => new() { Gap = Theme.Gap4, Children = children };

    /// <summary>
    /// Shows one row of buttons for each ButtonKind. The rows are kept in a variable because they
    /// are needed twice: for the layout, and to pick the buttons that PressAndFocus acts on.
    /// </summary>
    static void Buttons()
    {
        // The first index is the kind, in the order of the enum's values, and the second is the
        // position in States. Reordering either one changes what the lines below pick out.
        Pressable[][] rows = [.. Enum.GetValues<ButtonKind>().Select(States)];
        var screen = Open(new StagePanel
        {
            Top = CreateTopBar("common_btn_settings"),
            Counter = new Counter
            {
                Children =
                [
                    new PrimaryButton("common_btn_start", "play") { Anchor = Anchor.Right, Width = 430, Height = 112 },
                    new GhostButton("common_btn_share", "share") { Anchor = Anchor.Right, X = -460, Height = 108 },
                    new IconButton("backspace", ButtonKind.Paper, 100) { Anchor = Anchor.Left },
                    new PaperButton("Lobby_btn_sg", "local")
                    {
                        Anchor = Anchor.Left, X = 130, Height = 112, Width = 520,
                        SecondLine = { Key = "Lobby_invite" },
                    },
                ],
            },
            Content =
            [
                new PaperPanel
                {
                    // The first three kinds stand on paper, the others directly on the stage. The
                    // slice needs at least three kinds, or it throws, and the order of the enum
                    // decides which kinds land here.
                    Anchor = Anchor.Top, Width = 1500, Height = 400,
                    Children = [new Column { Gap = Theme.TileGap, Children = [.. rows[..3].Select(r => Row(r))] }],
                },
                new Column
                {
                    Anchor = Anchor.Bottom, Gap = Theme.TileGap,
                    Children = [.. rows[3..].Select(r => Row(r))],
                },
            ],
        });
        // Presses position 1 in each row and focuses position 3 of the first row. These positions
        // must match States, where position 2 is the disabled button.
        screen.Add(new PressAndFocus([.. rows.Select(r => r[1])], rows[0][3]));

        // A normal button, then one to be pressed, a disabled one, and one for the keyboard focus.
        // The icon buttons are normal and disabled.
        static Pressable[] States(ButtonKind kind) =>
        [
            .. Enumerable.Range(0, 4).Select(i => new Button(kind, "common_btn_start", "play") { Width = 250, Enabled = i != 2 }),
            new IconButton("chat", kind),
            new IconButton("chat", kind) { Enabled = false },
        ];
    }

    /// <summary>Presses some widgets with a finger, then focuses another one by keyboard.</summary>
    sealed class PressAndFocus(Widget[] pressed, Widget focused) : Component
    {
        /// <summary>
        /// The steps are spread over several frames, so they run as a routine and not in one go.
        /// </summary>
        protected override void OnStart() => StartRoutine(Steps());

        IEnumerator Steps()
        {
            // Waits for a step first, because the presses are aimed at WorldPosition, which
            // depends on the layout of the new stage.
            yield return null;
            // Each press gets its own pointer number, 100, 101 and so on, so that they count as
            // separate fingers. No release follows here, so the buttons stay held.
            for (var i = 0; i < pressed.Length; i++)
                Platform.Current.Input.PointerDown(pressed[i].WorldPosition, 100 + i);
            // Lets the presses take effect before the focus moves. The focus is marked as coming
            // from the keyboard, since that is the state to be shown.
            yield return null;
            yield return null;
            Platform.Current.Input.Focus(focused, byKeyboard: true);
        }
    }

    /// <summary>
    /// Builds the stage from new widgets on each call, which matters because three samples open it.
    /// The left sheet holds the loose controls, and the two on the right hold setting rows and a
    /// text with players in it.
    /// </summary>
    static StagePanel Controls() => new(Theme.Game("draw"))
    {
        Glow = new(400, 600),
        Top = CreateTopBar("game_draw"),
        Content =
        [
            new PaperPanel
            {
                Anchor = Anchor.FillLeft, Width = 1050,
                Children =
                [
                    new Column
                    {
                        // Each line puts variants of a control together, for example a toggle that
                        // is off, one that is on, and one that is on but disabled. The line of
                        // chips leaves out the last ChipKind through [..^1], so a kind added at
                        // the end of the enum would replace the omission and bring the present
                        // last one into view.
                        Gap = Theme.Gap4, Align = 0, Anchor = Anchor.FillTop,
                        Children =
                        [
                            Row(new InputField("Lobby_room") { Width = 300 }, new InputField { Width = 300, Text = "K7QM" }),
                            Row(new Segments("common_btn_back", "common_btn_next", "common_btn_add") { Width = 600, Selected = 1 }, new Stepper { Value = 8 }),
                            Row(new SliderBar { Value = .62f, Width = 500 }, new Toggle(), new Toggle { IsOn = true }, new Toggle { IsOn = true, Enabled = false }),
                            Row(new Checkbox("common_btn_save") { IsOn = true }, new Checkbox(), new Checkbox { IsOn = true, Enabled = false }),
                            new Row { Gap = Theme.Gap2, Children = [.. Enum.GetValues<ChipKind>()[..^1].Select(k => new Chip(k, "common_new", "star"))] },
                            Row(new CodeTiles { Code = "K7QM" }, new WaitingIndicator()),
                        ],
                    },
                ],
            },
            new PaperPanel
            {
                Anchor = Anchor.TopRight, Width = 1066, Padding = new(32, 14),
                Children =
                [
                    new Column
                    {
                        // Each row has a different right side: a value with a tap action, a
                        // toggle, a stepper limited to 1 to 6, segments, and a disabled row. The
                        // last one turns its line off, as no row follows it.
                        Anchor = Anchor.FillTop,
                        Children =
                        [
                            new SettingRow("common_btn_rules", "help") { Value = { Key = "common_no_limit" }, Tapped = () => { } },
                            new SettingRow("Remote_Menu_title", "mic") { Control = new Toggle { IsOn = true } },
                            new SettingRow("common_btn_dice", "dice") { Control = new Stepper { Value = 2, MinValue = 1, MaxValue = 6 } },
                            new SettingRow("common_btn_profile", "player") { Control = new Segments("common_on", "common_new") { Width = 360 } },
                            new SettingRow("common_btn_settings", "settings") { Enabled = false, Value = { Key = "common_no_limit" }, HasLine = false },
                        ],
                    },
                ],
            },
            new PaperPanel
            {
                Anchor = Anchor.BottomRight, Width = 1066, Height = 400,
                Children =
                [
                    new PlayerText("wolf_txt_day_start_killed")
                    {
                        // The outer brackets hold a single argument, which is itself an array of
                        // two faces. The text therefore gets one list of players, not two separate
                        // arguments.
                        Anchor = Anchor.FillMiddle,
                        Arguments = [new[] { new PlayerFace("Marco", Fox, 5), new PlayerFace("大舊", Bear, 7) }],
                    },
                ],
            },
        ],
    };

    static StagePanel Players() => new(Theme.Game("werewolf"))
    {
        Top = CreateTopBar("game_wolf"),
        Counter = new Counter
        {
            Children =
            [
                new Row
                {
                    // The first five of the eight lamps are on, i = 0 to 4, so both states are
                    // visible.
                    Anchor = Anchor.TopLeft, Gap = Theme.Gap1,
                    Children = [.. Enumerable.Range(0, 8).Select(i => new Lamp { IsOn = i < 5 })],
                },
            ],
        },
        Content =
        [
            new Row
            {
                // Each tile differs in state, microphone, talking or size, with an empty seat
                // among them. Below it, seven seats numbered 1 to 7 come from TableSamples.
                Anchor = Anchor.Top, Gap = Theme.TileGap,
                Children =
                [
                    new PlayerTile { PlayerName = "阿樂", Avatar = { Look = Cat }, State = PlayerState.Ready, IsMe = true, LobbyRoleKey = "Lobby_host" },
                    new PlayerTile { PlayerName = "Karen", Avatar = { Look = Dog }, State = PlayerState.Waiting, HasMic = true },
                    new PlayerTile { PlayerName = "Bartholomew", Avatar = { Look = Fox }, State = PlayerState.Offline, IsMuted = true },
                    new PlayerTile { PlayerName = "大舊", Avatar = { Look = Bear }, TalkingStrength = 1 },
                    new FreeSeat(),
                    new PlayerTile { PlayerName = "嘉欣", Avatar = { Look = Koala }, State = PlayerState.Ready, Width = 200, Height = 300 },
                ],
            },
            new Row
            {
                Anchor = Anchor.Bottom, Gap = Theme.Gap1,
                Children = [.. Enumerable.Range(1, 7).Select(i => TableSamples.CreateSeat(i))],
            },
        ],
    };

    static StagePanel Games() => new(Theme.Game("code"))
    {
        Top = CreateTopBar("game_mastermind"),
        Counter = new Counter(Theme.TrayTop)
        {
            Children =
            [
                new Row
                {
                    // Counts nine values upwards from Peg.None, so the empty peg comes first and
                    // eight others follow it.
                    Gap = Theme.Gap4,
                    Children =
                    [
                        .. Enumerable.Range(Peg.None, 9).Select(i => new Peg(i)),
                        new Marks { RightPlaceCount = 1, WrongPlaceCount = 2 },
                    ],
                },
            ],
        },
        Content =
        [
            new Row
            {
                // The same card in three states: plain, chosen with a subtitle, and face down.
                Gap = Theme.TileGap,
                Children =
                [
                    new RoleCard("witch"),
                    new RoleCard("wolf-king") { IsChosen = true, Subtitle = { Key = "common_new" } },
                    new RoleCard("oracle") { IsFaceDown = true },
                ],
            },
        ],
    };

    /// <summary>Many moving widgets, for measuring the speed.</summary>
    static StagePanel Moving()
    {
        // Starts from the finished Players stage and only adds to it, so new tiles there move here
        // as well.
        var screen = Players();
        var heads = new Row
        {
            Anchor = Anchor.BottomRight, Gap = Theme.Gap4,
            Children = [new WaitingIndicator(5), new WaitingIndicator(5)],
        };
        // Players sets a Counter, so it is not null here.
        screen.Counter!.Add(heads);
        // ToArray finishes the walk through the tree before anything is added to it. Without it,
        // the loop would change the tree while still reading it. Only the content is searched, so
        // the lamps in the counter stay still.
        foreach (var tile in screen.ContentPanel.Tree().OfType<Widget>().Where(w => w is PlayerTile or Seat).ToArray())
            tile.Add(new Bobbing());
        return screen;
    }

    sealed class Bobbing : Component
    {
        /// <summary>
        /// Moves up and down by 10, about once in 1.6 units of time. The X position shifts the
        /// phase, so neighbours do not move together.
        /// </summary>
        protected override void OnStep() =>
            Object.Shift = new Vector2(0, 10 * MathF.Sin((float)Clocks.Time * 4 + Object.Position.X));
    }
}
