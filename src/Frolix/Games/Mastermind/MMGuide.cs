using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Mastermind;

/// <summary>The guide to Mastermind, in four pictures.</summary>
static class MMGuide
{
    const float PegSize = 190, SmallPegSize = 130;

    public static IReadOnlyList<GuidePage> CreatePages() =>
    [
        new("MM_guide_1", CreatePegRow([.. Enumerable.Range(0, 4).Select(_ => new HiddenPeg(PegSize))])),
        new("MM_guide_2", CreatePegRow(
            new Peg(3, PegSize), new Peg(0, PegSize), new Peg(4, PegSize),
            new Peg(Peg.None, PegSize) { IsCurrent = true })),
        new("MM_guide_3", CreatePegRow(
            new Peg(3, SmallPegSize), new Peg(0, SmallPegSize), new Peg(4, SmallPegSize), new Peg(1, SmallPegSize),
            new Marks(4, 28) { RightPlaceCount = 1, WrongPlaceCount = 2, Margin = new Edges(40, 0, 0, 0) },
            CreateLegend())),
        new("MM_guide_4", new Row
        {
            Gap = 36, Align = 1,
            Children =
            [
                CreateWinner("penguin", "puffer", 200, "2"),
                CreateWinner("fox", "tang", 280, "1"),
                CreateWinner("panda", "overalls", 170, "3"),
            ],
        }),
    ];

    static Row CreatePegRow(params Widget[] pegs) => new() { Gap = 28, Children = pegs };

    static Column CreateLegend() => new()
    {
        Gap = 28, Align = 0, Margin = new Edges(12, 0, 0, 0),
        Children =
        [
            CreateLegendLine(new Marks(1, 24) { RightPlaceCount = 1 }, "MM_Playing_peg_place"),
            CreateLegendLine(new Marks(1, 24) { WrongPlaceCount = 1 }, "MM_Playing_peg_colour"),
        ],
    };

    static Row CreateLegendLine(Marks mark, string key) => new()
    {
        Gap = Theme.Gap3,
        Children = [mark, new Label(key) { FontSize = Theme.Lead, Colour = Theme.Ink }],
    };

    static Avatar CreateWinner(string head, string body, float size, string place) => new(size)
    {
        Look = AvatarLook.Of(head, body, "confetti"),
        Children =
        [
            new Badge(size * .36f)
            {
                Anchor = Anchor.TopLeft, X = -size * .1f, Y = size * .1f,
                Fill = place == "1" ? Theme.Yolk : Theme.Paper,
                Children = [new Label { Text = place, FontSize = size * .24f, Heavy = true, Colour = Theme.Ink }],
            },
        ],
    };
}

/// <summary>A colour of the code that is still hidden.</summary>
sealed class HiddenPeg : Widget
{
    public HiddenPeg(float size)
    {
        Width = Height = size;
        Bleed = new Edges(0, 0, 0, size * .08f);
        Add(new Label { Text = "?", FontSize = size * .62f, Heavy = true });
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        var r = Size.X / 2;
        p.Dot(r, r * 1.16f, r, hue.Deep);
        p.Dot(r, r, r, hue.Field);
    }
}
