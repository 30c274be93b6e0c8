/*
 * Shows the larger widgets with content that strains their layout: empty and long lists, mixed
 * scripts, long names and many buttons. Each sample is a lambda, so its widgets are built only
 * when it is run. Nearly all the work is in the small factories at the end, which make a button
 * row, a guide or a picker, and in Open, which puts the finished content on a stage.
 */
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Online;
using Frolix.Tools;

namespace Frolix.Devtools.Samples;

/// <summary>The larger shared widgets in use.</summary>
static class FrameworkWidgetSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Widgets/pickers", () => Open(Theme.Game("draw"), new PaperPanel
        {
            Width = 1500, Height = 400,
            Children =
            [
                new Row
                {
                    // Four cases side by side: 30 entries with a step of 9, ten digits with a step
                    // of 1, names of very different lengths, and an empty list, which the picker
                    // has to accept as well.
                    Gap = 24,
                    Children =
                    [
                        Picker(Enumerable.Range(1, 30).Select(i => $"{i * 10}"), 9),
                        Picker(Enumerable.Range(0, 10).Select(i => $"{i}"), 1),
                        Picker(["阿樂", "Karen", "肥仔大舊嘉欣Marco", "Yuki"], 3),
                        Picker([], 1),
                    ],
                },
            ],
        })),
        new("Widgets/guide", () => Open(
            Theme.Game("undercover"),
            new PaperPanel { Anchor = Anchor.Left, Width = 900, Height = 700, Children = [Guide(Theme.Ink)] },
            new Panel { Anchor = Anchor.FillRight, Width = 1000, Children = [Guide(Theme.White)] })),
        new("Widgets/guide-pictures", () => Open(Theme.Game("tiles"), new PaperPanel
        {
            Width = 1500, Height = 800,
            Children =
            [
                new AutoScrollGuide
                {
                    // The number i is used in both names, so page 3 pairs the text RM_guide_3 with
                    // the picture tiles-3. A new page needs both.
                    Anchor = Anchor.Fill,
                    Pages = [.. Enumerable.Range(1, 5).Select(i => new GuidePage($"RM_guide_{i}", $"tiles-{i}"))],
                },
            ],
        })),
        new("Widgets/rows", () => Open(Theme.Game("werewolf"), new Column
        {
            Gap = 28,
            Children =
            [
                Buttons("狼人", "預言家", "Skip this turn"),
                Buttons("是", "否"),
                Buttons("阿樂", "Karen", "肥仔", "詠詩", "Marco", "嘉欣", "大舊", "Yuki", "細蓉"),
                new BtnLayout
                {
                    minSpacing = 12,
                    Children =
                    [
                        new Label { Text = "尋晚", FontSize = Theme.H3 },
                        new Chip(ChipKind.Now, icon: "star") { Text = "3 肥仔" },
                        new Label { Text = "畀狼人襲擊。", FontSize = Theme.H3 },
                    ],
                },
                new BtnLayout
                {
                    Width = 1400, alignment = BtnLayout.Alignment.Right,
                    Children = [new PrimaryButton { Text = "1" }, new PaperButton { Text = "2" }],
                },
            ],
        })),
        new("Widgets/titles", () => Open(Theme.Game("song"), new Row
        {
            Gap = 80,
            Children =
            [
                new UIAdvLabel
                {
                    // Chinese and Latin letters in one text, so that the effects are seen on both.
                    // The theme colour passed to WinnerEffects is the one of the stage behind it.
                    Text = "估歌仔 Song", FontSize = Theme.Mega, Heavy = true,
                    effectList = UIAdvLabel.WinnerEffects(Theme.Game("song")),
                },
                new UIPizza
                {
                    Width = 500, Height = 500,
                    l_slices =
                    [
                        new() { to = .2f, color = Theme.Yolk },
                        new() { from = .2f, to = .55f, color = Theme.Jade },
                        new() { from = .55f, to = 1, color = Theme.Sky },
                    ],
                },
            ],
        })),
        new("Widgets/drawings", () =>
        {
            // Kept in an array because the same objects are needed twice, first as children of the
            // grid and then to be animated. A lazy query would create new sets on the second pass,
            // and those would not be on the screen.
            DrawingAnimationSet[] drawings =
                [.. DrawingAnimationSet.Names.Select(n => new DrawingAnimationSet(n) { Width = 480, Height = 320 })];
            Open(Theme.Game("relay"), new PaperPanel
            {
                Width = 1800, Height = 840,
                Children = [new UIGrid { Columns = 3, Gap = 60, Children = drawings }],
            });
            // Starts the animations only after Open has put the sets into the scene.
            foreach (var drawing in drawings)
                drawing.Animate();
        }),
    ];

    /// <summary>
    /// Makes one button per text, in the given order, with the same limits for each row. The
    /// samples pass two, three and nine texts to show how the layout shares out the width.
    /// </summary>
    static BtnLayout Buttons(params string[] texts) => new()
    {
        minWidth = 200, maxWidth = 500, maxDist = 1600,
        Children = [.. texts.Select(t => new PaperButton { Text = t })],
    };

    /// <summary>
    /// Builds four pages that differ only in their picture. The caller picks the text colour to
    /// suit the background: ink on paper, white on the plain panel. The text is longer than one
    /// line may hold, hence MaxLines.
    /// </summary>
    static AutoScrollGuide Guide(SkiaSharp.SKColor colour) => new()
    {
        Anchor = Anchor.Fill, Margin = Theme.Gap5,
        Pages = [.. new[] { "undercover", "draw", "code", "wheel" }.Select(g => new Column
        {
            Gap = 24,
            Children =
            [
                new Sprite("game/" + g) { Width = 500 },
                new Label
                {
                    Text = "每人有一個詞，其中一個人嘅唔同。輪流講一句，投票捉佢出嚟。",
                    FontSize = Theme.Lead, Colour = colour, MaxLines = 2, Width = 700,
                },
            ],
        })],
    };

    /// <summary>
    /// Init fills the picker before it is handed out, so the caller can put it straight into a list
    /// of children.
    /// </summary>
    static ScrollSteps Picker(IEnumerable<string> texts, int step)
    {
        var picker = new ScrollSteps();
        picker.Init(texts, step);
        return picker;
    }

    /// <summary>
    /// Adds a stage to the scene's root without removing what is there.
    /// </summary>
    static void Open(Hue hue, params SceneObject[] content) =>
        Platform.Current.Scene.Root.Add(new StagePanel(hue) { Top = new TopBar("common_btn_settings"), Content = content });
}
