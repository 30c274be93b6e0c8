using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>Role cards in two groups, the wolf side and the good side. The cards are as large as possible.</summary>
sealed class DeckTable : Widget
{
    const float HeadingHeight = 72, CardGap = Theme.TileGap, SideGap = 96, MaxCardHeight = 560;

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

    /// <param name="rowCount">1 or 2. With 1 to 3 cards, a side always has one row.</param>
    static int ColumnCount(int cardCount, int rowCount) => rowCount == 1 || cardCount <= 3 ? cardCount : (cardCount + 1) / 2;

    /// <summary>The size of a card if the sides have this number of rows.</summary>
    Vector2 CardSizeFor(List<WolfDeckComponent_Card>[] shownSides, int rowCount)
    {
        var totalColumns = shownSides.Sum(side => ColumnCount(side.Count, rowCount));
        var height = Math.Min(MaxCardHeight, (Size.Y - HeadingHeight - CardGap * (rowCount - 1)) / rowCount);
        var width = (Size.X - SideGap * (shownSides.Length - 1) - CardGap * (totalColumns - shownSides.Length)) / totalColumns;
        return new(
            Math.Min(width, height * WolfDeckComponent_Card.AspectRatio),
            Math.Min(height, width / WolfDeckComponent_Card.AspectRatio));
    }

    protected override void ArrangeChildren()
    {
        var shownSides = sides.Where(side => side.Count > 0).ToArray();
        if (shownSides.Length == 0)
            return;

        var rowCount = CardSizeFor(shownSides, 1).X >= CardSizeFor(shownSides, 2).X ? 1 : 2;
        var cardSize = CardSizeFor(shownSides, rowCount);
        var totalColumns = shownSides.Sum(side => ColumnCount(side.Count, rowCount));
        var x = -(totalColumns * (cardSize.X + CardGap) - shownSides.Length * CardGap + SideGap * (shownSides.Length - 1)) / 2;
        for (var i = 0; i < sides.Length; i++)
        {
            var side = sides[i];
            headings[i].Active = side.Count > 0;
            if (side.Count == 0)
                continue;

            var columns = ColumnCount(side.Count, rowCount);
            var sideWidth = columns * (cardSize.X + CardGap) - CardGap;
            var sideHeight = rowCount * (cardSize.Y + CardGap) - CardGap;
            var top = (sideHeight + HeadingHeight) / 2;
            PlaceChild(
                headings[i],
                new Vector2(x + sideWidth / 2, top - HeadingHeight / 2 + 8),
                new Vector2(Math.Max(sideWidth, 420), HeadingHeight));

            for (var k = 0; k < side.Count; k++)
            {
                // The last row is centred.
                var cardsInRow = Math.Min(columns, side.Count - k / columns * columns);
                var left = x + (sideWidth - cardsInRow * (cardSize.X + CardGap) + CardGap) / 2;
                PlaceChild(
                    side[k],
                    new Vector2(
                        left + k % columns * (cardSize.X + CardGap) + cardSize.X / 2,
                        top - HeadingHeight - cardSize.Y / 2 - k / columns * (cardSize.Y + CardGap)),
                    cardSize);
            }
            x += sideWidth + SideGap;
        }
    }
}

/// <summary>A role in the game, with the number of its cards.</summary>
sealed class WolfDeckComponent_Card : Widget
{
    /// <summary>Width divided by height.</summary>
    public const float AspectRatio = .6f;

    readonly Chip? go_self;

    public WolfDeckComponent_Card(Wolf.JobID job, bool self, int count, Action onClick)
    {
        Add(card = new CardAnimation { Anchor = Anchor.Fill, Picked = onClick });
        card.Init(job, true);
        if (count > 1)
            card.Card.Label.Text = $"{Wolf.Helper.JobString(job)} × {count}";
        if (self)
            Add(go_self = new Chip(ChipKind.Now, "Wolf_Deck_self", fontSize: Theme.Body) { Anchor = Anchor.Top, Y = 8 });
    }

    public CardAnimation card { get; }

    protected override bool IsDrawn => false;
}
