using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>Role cards in two groups side by side, the wolf side and the good side, all of them as large as there is room for.</summary>
sealed class DeckTable : Widget
{
    const float Heading = 72, Gap = Theme.TileGap, Between = 96, Most = 560;

    readonly Label[] headings =
    [
        new("Wolf_Deck_wolf") { FontSize = Theme.Lead, Heavy = true },
        new("Wolf_Deck_good") { FontSize = Theme.Lead, Heavy = true },
    ];

    List<WolfDeckComponent_Card>[] sides = [[], []];

    public DeckTable()
    {
        Anchor = Anchor.Fill;
        foreach (var heading in headings)
            Add(heading);
    }

    protected override bool IsDrawn => false;

    public void Show(params List<WolfDeckComponent_Card>[] sides)
    {
        foreach (var gone in this.sides.SelectMany(side => side))
            gone.Destroy();
        this.sides = sides;
        foreach (var card in sides.SelectMany(side => side))
            Add(card);
    }

    /// <param name="lines">1, or 2 for sides with more than three cards.</param>
    static int Columns(int cards, int lines) => lines == 1 || cards <= 3 ? cards : (cards + 1) / 2;

    /// <summary>The size of a card when the sides lie in so many lines.</summary>
    Vector2 CardSize(List<WolfDeckComponent_Card>[] shown, int lines)
    {
        var across = shown.Sum(side => Columns(side.Count, lines));
        var height = Math.Min(Most, (Size.Y - Heading - Gap * (lines - 1)) / lines);
        var width = (Size.X - Between * (shown.Length - 1) - Gap * (across - shown.Length)) / across;
        return new(Math.Min(width, height * WolfDeckComponent_Card.Shape), Math.Min(height, width / WolfDeckComponent_Card.Shape));
    }

    protected override void ArrangeChildren()
    {
        var shown = sides.Where(side => side.Count > 0).ToArray();
        if (shown.Length == 0)
            return;

        var lines = CardSize(shown, 1).X >= CardSize(shown, 2).X ? 1 : 2;
        var card = CardSize(shown, lines);
        var across = shown.Sum(side => Columns(side.Count, lines));
        var x = -(across * (card.X + Gap) - shown.Length * Gap + Between * (shown.Length - 1)) / 2;
        for (var i = 0; i < sides.Length; i++)
        {
            var side = sides[i];
            headings[i].Active = side.Count > 0;
            if (side.Count == 0)
                continue;

            var columns = Columns(side.Count, lines);
            var wide = columns * (card.X + Gap) - Gap;
            var tall = lines * (card.Y + Gap) - Gap;
            var top = (tall + Heading) / 2;
            PlaceChild(headings[i], new Vector2(x + wide / 2, top - Heading / 2 + 8), new Vector2(Math.Max(wide, 420), Heading));

            for (var k = 0; k < side.Count; k++)
            {
                // The last line stands in the middle.
                var inLine = Math.Min(columns, side.Count - k / columns * columns);
                var left = x + (wide - inLine * (card.X + Gap) + Gap) / 2;
                PlaceChild(
                    side[k],
                    new Vector2(
                        left + k % columns * (card.X + Gap) + card.X / 2,
                        top - Heading - card.Y / 2 - k / columns * (card.Y + Gap)),
                    card);
            }
            x += wide + Between;
        }
    }
}

/// <summary>A role in play, and how often.</summary>
sealed class WolfDeckComponent_Card : Widget
{
    /// <summary>Its width for a height of 1.</summary>
    public const float Shape = .6f;

    readonly Chip? go_self;

    public WolfDeckComponent_Card(Wolf.JobID job, bool self, int count, Action onClick)
    {
        Add(card = new CardAnimation { Anchor = Anchor.Fill, Picked = onClick });
        card.Init(job, true);
        if (count > 1)
            card.Card.Label.Text = $"{Wolf.Helper.JobString(job)} × {count}";
        if (self)
            Add(go_self = new Chip(ChipKind.Now, "Wolf_Deck_self", size: Theme.Body) { Anchor = Anchor.Top, Y = 8 });
    }

    public CardAnimation card { get; }

    protected override bool IsDrawn => false;
}
