using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Mastermind;

/// <summary>How to play Mastermind, in four pictures.</summary>
static class MMGuide
{
    const float Large = 190, Beside = 130;

    public static IReadOnlyList<GuidePage> Pages() =>
    [
        new("MM_guide_1", Line([.. Enumerable.Range(0, 4).Select(_ => new Unknown(Large))])),
        new("MM_guide_2", Line(new Peg(3, Large), new Peg(0, Large), new Peg(4, Large), new Peg(Peg.None, Large) { IsNow = true })),
        new("MM_guide_3", Line(
            new Peg(3, Beside), new Peg(0, Beside), new Peg(4, Beside), new Peg(1, Beside),
            new Marks(4, 28) { Right = 1, Elsewhere = 2, Margin = new Edges(40, 0, 0, 0) },
            Legend())),
        new("MM_guide_4", new Row
        {
            Gap = 36, Align = 1,
            Children = [Winner("penguin", "puffer", 200, "2"), Winner("fox", "tang", 280, "1"), Winner("panda", "overalls", 170, "3")],
        }),
    ];

    static Row Line(params Widget[] pegs) => new() { Gap = 28, Children = pegs };

    static Column Legend() => new()
    {
        Gap = 28, Align = 0, Margin = new Edges(12, 0, 0, 0),
        Children =
        [
            Says(new Marks(1, 24) { Right = 1 }, "MM_Playing_peg_place"),
            Says(new Marks(1, 24) { Elsewhere = 1 }, "MM_Playing_peg_colour"),
        ],
    };

    static Row Says(Marks mark, string key) => new()
    {
        Gap = Theme.Gap3,
        Children = [mark, new Label(key) { FontSize = Theme.Lead, Colour = Theme.Ink }],
    };

    static Avatar Winner(string head, string body, float size, string place) => new(size)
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

/// <summary>A colour of the code that nobody knows yet.</summary>
sealed class Unknown : Widget
{
    public Unknown(float size)
    {
        Width = Height = size;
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
