using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Devtools.Samples;

/// <summary>The pictures in which the look was decided, built from the shared widgets: to compare them side by side.</summary>
static class PictureSamples
{
    const float W = Theme.StageWidth;

    static readonly (string Name, AvatarLook Look)[] Crew =
    [
        ("阿樂", AvatarLook.Of("cat", "tee-stripes")), ("Karen", AvatarLook.Of("dog", "hoodie", "tiles")), ("肥仔", AvatarLook.Of("panda", "overalls", "waves")),
        ("詠詩", AvatarLook.Of("rabbit", "sailor", "dots")), ("Marco", AvatarLook.Of("fox", "tang", "skyline")), ("嘉欣", AvatarLook.Of("koala", "apron", "awning")),
        ("大舊", AvatarLook.Of("bear", "tuxedo", "leaves")), ("Yuki", AvatarLook.Of("penguin", "puffer", "confetti")), ("細蓉", AvatarLook.Of("pig", "pinafore", "tiles")),
        ("阿奀", AvatarLook.Of("frog", "aloha")), ("Tommy", AvatarLook.Of("tiger", "jersey", "waves")), ("嵐姐", AvatarLook.Of("owl", "scarf", "dots")),
    ];

    public static IEnumerable<Sample> All =>
    [
        new("Pictures/01-title", () => Open(Title())),
        new("Pictures/02-games", () => Open(Games())),
        new("Pictures/03-lobby", () => Open(Lobby())),
        new("Pictures/04-code", () => Open(Code())),
        new("Pictures/06-dialog", () =>
        {
            var lobby = Lobby();
            lobby.Add(Dialog());
            Open(lobby);
        }),
    ];

    static void Open(StagePanel screen) => Platform.Current.Scene.Root.Add(screen);

    /// <summary>Puts a widget where the picture has it: distances from the top left corner.</summary>
    static T At<T>(T widget, float x, float y, float width = float.NaN, float height = float.NaN) where T : Widget
    {
        widget.Anchor = Anchor.TopLeft;
        (widget.X, widget.Y) = (x, -y);
        if (!float.IsNaN(width))
            widget.Width = width;
        if (!float.IsNaN(height))
            widget.Height = height;
        return widget;
    }

    /// <summary>A line of text around this height.</summary>
    static Label Text(string text, float x, float middle, float size, SKColor colour, TextAlign align = TextAlign.Left, bool heavy = false) =>
        At(new Label { Text = text, FontSize = size, Colour = colour, Align = align, Heavy = heavy }, x - align switch { TextAlign.Left => 0, TextAlign.Right => 1000, _ => 500 }, middle - 50, 1000, 100);

    static StagePanel Title()
    {
        string[] heads = ["koala", "tiger", "rabbit", "dog", "panda", "fox", "cat", "penguin", "frog"];
        string[] bodies = ["apron", "tang", "sailor", "hoodie", "overalls", "varsity", "tee-stripes", "puffer", "aloha"];
        var screen = new StagePanel { Glow = new(0, 560) };
        // Those who stand further back are taller and behind the others.
        foreach (var i in Enumerable.Range(0, 9).OrderBy(i => i % 2 == 0))
            foreach (var part in new[] { "avatar/body-" + bodies[i], "avatar/head-" + heads[i] })
                screen.Add(At(new Sprite(part), W / 2 - 236 * 4 - 165 + i * 236, i % 2 == 1 ? 556 : 600, 330, 330));
        screen.Add(new Counter(880, isThick: true));
        foreach (var x in new[] { 250, 560, W - 560, W - 250 })
            screen.Add(At(new Lamp(190) { On = true }, x - 95, 160));
        screen.Add(new Awning { Anchor = Anchor.FillTop, Height = 196, Stripes = 21 });
        screen.Add(At(new Sprite("ui/logo"), W / 2 - 500, 110, 1000, 384));
        screen.Add(Text("朋友齊齊嚟，開檔玩遊戲", W / 2, 520, Theme.Lead, Theme.White, TextAlign.Centre, true));
        screen.Add(At(new PrimaryButton(icon: "local") { Text = "同場玩", Sub = { Text = "圍住同一個畫面" } }, 172, 976, 620, 150));
        screen.Add(At(new PaperButton(icon: "online") { Text = "線上玩", Sub = { Text = "開房或者入房" } }, 828, 976, 620, 150));
        screen.Add(At(new PaperButton(icon: "tools") { Text = "派對工具", Sub = { Text = "骰仔・轉盤・計分" } }, 1484, 976, 620, 150));
        screen.Add(At(new Avatar(64) { Look = Crew[0].Look, Radius = 18 }, 172, 1178));
        screen.Add(Text("阿樂", 256, 1210, Theme.Body, Theme.White, heavy: true));
        screen.Add(Text("改造型", 340, 1210, Theme.Small, Colours.Fade(Theme.White, .75f)));
        var right = 2104 - 64f;
        foreach (var icon in new[] { "settings", "language", "sound", "help" })
        {
            screen.Add(At(new IconButton(icon, size: 64), right, 1178));
            right -= 80;
        }
        return screen;
    }

    static StagePanel Games()
    {
        string[] names = ["狼人", "臥底詞", "畫畫估估", "以畫傳話", "扮嘢估估", "估歌仔", "破解密碼", "數字牌", "飲杯牌", "決定轉盤", "擲骰", "計分"];
        string[] english = ["Werewolf", "Undercover", "Draw & Guess", "Sketch Relay", "Charades", "Song Guess", "Code Break", "Number Tiles", "Cheers Cards", "Decision Wheel", "Dice", "Score Keeper"];
        string[] players = ["6–12", "4–12", "3–10", "4–10", "4–20", "2–12", "1–8", "2–4", "3–12", "1+", "1+", "2+"];
        var screen = new StagePanel
        {
            Top = new TopBar
            {
                Text = "揀個遊戲", Subtitle = { Text = "12 檔" }, Back = () => { },
                Right = [new PrimaryButton(icon: "random") { Text = "幫我揀", Width = 232, Height = 70, Y = 3, Margin = new(0, 0, 8, 0) }, new IconButton("settings")],
            },
            Children = [At(new Row { Gap = 16, Children = [.. new[] { "全部", "講嘢同推理", "畫畫同扮嘢", "牌同數字", "工具" }.Select((t, i) => new PillButton { Text = t, Selected = i == 0 })] }, 64, 178)],
        };
        const float width = (W - 128 - 32 * 5) / 6;
        for (var i = 0; i < 12; i++)
            screen.Add(At(new GameStall(Theme.Games[i].Id) { Text = names[i], Sub = { Text = english[i] }, Players = { Text = players[i] }, IsChosen = i == 2 },
                64 + i % 6 * (width + 32), 268 + i / 6 * 504, width, 474));
        return screen;
    }

    static StagePanel Lobby()
    {
        var screen = new StagePanel(Theme.Game("draw"))
        {
            Glow = new(1400 - W / 2, 600),
            Top = new TopBar
            {
                Text = "畫畫估估", Subtitle = { Text = "等人齊就開檔" }, Back = () => { },
                Right = [new Chip(ChipKind.Veil, icon: "online") { Text = "已連線" }, new IconButton("settings")],
            },
            Counter = new Counter
            {
                Children =
                [
                    .. Enumerable.Range(0, 8).Select(i => At(new Lamp { On = i < 6 }, -6 + i * 74, -4)),
                    Text("6 / 8 人準備好", 636, 70, Theme.H3, Theme.White, heavy: true),
                    Text("仲等緊嘉欣同 Yuki", 636, 122, Theme.Small, Theme.WhiteText2),
                    new GhostButton(icon: "speak") { Text = "出聲催佢哋", Anchor = Anchor.Right, X = -458, Y = -2, Width = 330, Height = 108, FontSize = Theme.Lead },
                    new PrimaryButton(icon: "play") { Text = "開始遊戲", Anchor = Anchor.Right, Width = 430, Height = 112, FontSize = Theme.H3 + 4 },
                ],
            },
            Content =
            [
                At(new PaperPanel
                {
                    Padding = default,
                    Children =
                    [
                        Text("房號", 36, 44, Theme.Body, Theme.Ink2), Text("話畀朋友知", 548, 44, Theme.Small, Theme.Ink2, TextAlign.Right),
                        At(new CodeTiles { Code = "K7QM" }, 36, 84, 512),
                        At(new SoftButton(icon: "copy") { Text = "複製" }, 36, 258, 248, 72), At(new SoftButton(icon: "qr") { Text = "掃碼" }, 300, 258, 248, 72),
                    ],
                }, 0, 0, 584, 366),
                At(new PaperPanel
                {
                    Padding = new(32, 14),
                    Children =
                    [
                        new Column
                        {
                            Anchor = Anchor.FillTop,
                            Children =
                            [
                                new SettingRow(icon: "random") { Text = "回合", Value = { Text = "3 轉" }, Tapped = () => { } },
                                new SettingRow(icon: "timer") { Text = "每人作畫", Value = { Text = "80 秒" }, Tapped = () => { } },
                                new SettingRow(icon: "rules") { Text = "詞庫", Value = { Text = "港式日常" }, Tapped = () => { } },
                                new SettingRow(icon: "eye") { Text = "公開房間", Control = new Toggle { On = true }, HasLine = false },
                            ],
                        },
                    ],
                }, 0, 402, 584, 420),
            ],
        };
        const float width = (W - 64 - 684 - 28 * 4) / 5;
        for (var i = 0; i < 10; i++)
            screen.Stage.Add(At<Widget>(i >= 8 ? new FreeSeat("") { Text = "叫多個朋友" } : new PlayerTile
            {
                PlayerName = Crew[i].Name + (i == 0 ? "（你）" : ""), Avatar = { Look = Crew[i].Look }, State = i is 5 or 7 ? PlayerState.Waiting : PlayerState.Ready,
                IsMe = i == 0, OfficeKey = i == 0 ? "Lobby_host" : "",
            }, 620 + i % 5 * (width + 28), i / 5 * 425, width, 397));
        return screen;
    }

    static StagePanel Code()
    {
        int[][] guesses = [[0, 0, 1, 1], [2, 0, 3, 4], [3, 2, 0, 5], [3, 0, 6, 2], [3, 7, 0, 2], [3, 4, 0, 2]];
        (int Right, int Elsewhere)[] marks = [(0, 1), (0, 4), (2, 1), (2, 1), (3, 0)];
        var board = At(new PaperPanel { Padding = default }, 0, 0, 1560, 748);
        for (var i = 0; i < 10; i++)
        {
            var (x, isNow) = (36 + i * 128f, i == 5);
            if (isNow || i % 2 == 0)
                board.Add(At(new Box { Colour = isNow ? Theme.Yolk : Theme.PaperStripe, Radius = 24 }, x + 7, 28, 114, 692));
            board.Add(Text($"{i + 1}", x + 64, 68, Theme.Lead, i > 5 ? Colours.Rgb(0x8A9A9E) : Theme.Ink, TextAlign.Centre, true));
            for (var j = 0; j < 4; j++)
                board.Add(At(new Peg(i <= 5 ? guesses[i][j] : Peg.None), x + 18, 104 + j * 112));
            board.Add(At(new Box { Colour = isNow ? Theme.YolkDeep : Theme.Line }, x + 24, 558, 80, 3));
            board.Add(At(new Marks { Right = i < 5 ? marks[i].Right : 0, Elsewhere = i < 5 ? marks[i].Elsewhere : 0, IsNow = isNow }, x + 22, 590));
        }
        var (hue, secret) = (Theme.Game("code"), At(new Box { Colour = Theme.Game("code").Field, Radius = 24 }, 1348, 28, 176, 692));
        secret.Add(At(new Icon("lock", 40), 68, 20));
        for (var j = 0; j < 4; j++)
            secret.Add(At(new Box { Colour = hue.Bright, Radius = 46, Ledge = 7, LedgeColour = hue.Deep, Children = [new Label { Text = "?", FontSize = 60, Heavy = true }] }, 42, 76 + j * 112, 92, 92));
        secret.Add(Text("Secret", 88, 604, Theme.Small + 2, Theme.White, TextAlign.Centre, true));
        board.Add(secret);
        var others = At(new PaperPanel { Padding = default }, 1596, 0, 552, 748);
        others.Add(Text("Others", 32, 54, Theme.Lead, Theme.Ink, heavy: true));
        others.Add(Text("last marks", 512, 54, Theme.Small, Theme.Ink2, TextAlign.Right));
        (int Who, string Name, int Guesses, bool IsDone, int Right, int Elsewhere)[] rows = [(1, "Karen", 6, false, 3, 0), (4, "Marco", 6, true, 0, 0), (3, "Wing Sze", 4, false, 2, 1), (7, "Yuki", 3, false, 2, 0)];
        for (var i = 0; i < rows.Length; i++)
        {
            var row = rows[i];
            others.Add(At(new Box
            {
                Colour = row.IsDone ? Theme.JadeTint : Theme.PaperStripe, Radius = 24,
                Children =
                [
                    At(new Avatar(118) { Look = Crew[row.Who].Look }, 14, 14), Text(row.Name, 152, 38, Theme.Body + 2, Theme.Ink, heavy: true),
                    Text(row.IsDone ? $"Solved in {row.Guesses}" : $"Guess {row.Guesses + 1}", 152, 78, Theme.Small, row.IsDone ? Theme.JadeDeep : Theme.Ink2),
                    .. Enumerable.Range(0, 10).Select(j => At(new Box { Radius = 7, Colour = j >= row.Guesses ? Colours.Rgb(0xDDD1BB) : row.IsDone ? Theme.Jade : Theme.Ink }, 152 + j * 25, 106, 20, 14)),
                    row.IsDone ? At(new Badge(60) { Icon = "check", Fill = Theme.Jade }, 424, 32) : At(new Marks(4, 12.5f) { Right = row.Right, Elsewhere = row.Elsewhere }, 424, 32),
                ],
            }, 20, 104 + i * 158, 512, 146));
        }
        return new StagePanel(hue)
        {
            Glow = new(800 - W / 2, 560),
            Top = new TopBar
            {
                Text = "Code Break", Subtitle = { Text = "Find the four hidden pegs" }, Back = () => { },
                Right = [Legend(), new TimerChip { Seconds = 102 }, new IconButton("help")],
            },
            Content = [board, others],
            Counter = new Counter(Theme.TrayTop)
            {
                Children =
                [
                    .. Enumerable.Range(0, 8).Select(i => At(new Box
                    {
                        Colour = Colours.Fade(Theme.White, .13f), Radius = 24, Children = [At(new Peg(i, 86), 11, 27)],
                    }, 2 + i * 124, 46, 108, 140)),
                    At(new IconButton("backspace", ButtonKind.Paper, 100), 1040, 66),
                    At(new PrimaryButton(icon: "check") { Text = "Check" }, 1174, 62, 386, 112),
                    Text("Guess 6 of 10", 2148, 96, Theme.H3, Theme.White, TextAlign.Right, true), Text("All four pegs are in", 2148, 152, Theme.Small, Theme.WhiteText2, TextAlign.Right),
                ],
            },
        };
    }

    static Box Legend() => new()
    {
        Colour = Theme.Paper, Radius = 32, Width = 640, Height = 64, Margin = new(0, 0, 8, 0),
        Children =
        [
            At(new Marks(1, 15) { Right = 1 }, 25, 17), Text("right place", 68, 32, Theme.Small, Theme.Ink), At(new Marks(1, 15) { Elsewhere = 1 }, 253, 17),
            Text("right colour, other place", 296, 32, Theme.Small, Theme.Ink),
        ],
    };

    static DialogPanel Dialog() => new()
    {
        Text = "真係要走？", Message = { Text = "你係房主。你走咗，Karen 會接手做房主，\n大家可以繼續玩。" },
        Extra = new Checkbox(box: 46) { Text = "幫我留返個位 5 分鐘", On = true }, Peeks = AvatarLook.Of("monkey", "raincoat"),
        Buttons = [new SoftButton(icon: "leave") { Text = "離開房間" }, new PrimaryButton { Text = "留低繼續玩" }],
    };
}
