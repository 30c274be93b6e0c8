using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>The cards on the table, face down. Each is a little off its place and has a random rotation.</summary>
sealed class CardSpread : Widget
{
    /// <summary>Seconds before the first card is dealt, and between two cards.</summary>
    const double delay_card = .4, intv_card = .05;

    /// <summary>This distance, divided by the number of cards, is how far each card may be off its place.</summary>
    const float MaxTotalOffset = 140;

    const float MaxCardHeight = 460;
    const float CardAspectRatio = .62f;

    readonly List<(WolfJobCard Card, Vector2 Offset)> cards = [];

    public CardSpread()
    {
        Anchor = Anchor.Fill;
        this.Tweens["taken"] = [Tween.Fade(this, 1, 0)];
    }

    public IEnumerable<WolfJobCard> l_cards => cards.Select(c => c.Card);

    public int Count => cards.Count;

    protected override bool IsDrawn => false;

    /// <param name="onPicked">Called with the card that the player has tapped.</param>
    public void Init(int count, Action<WolfJobCard> onPicked)
    {
        Clear();
        cards.Clear();
        for (var i = 0; i < count; i++)
        {
            var card = new WolfJobCard(i, JUtils.Random.Next(0f, 360f));
            card.Tapped = () => onPicked(card);
            cards.Add((card, new Vector2(RandomOffset(), RandomOffset())));
            Add(card);
        }

        float RandomOffset() => JUtils.Random.Next(-MaxTotalOffset / count, MaxTotalOffset / count);
    }

    /// <summary>The cards fly in one after another, from all sides.</summary>
    public void Deal()
    {
        foreach (var (card, _) in cards)
        {
            card.Visible = false;
            new Sequence(this).Wait(delay_card + intv_card * card.id).Call(() =>
            {
                if (card.IsDestroyed)
                    return;
                card.Visible = true;
                card.Tweens.Play("Rotate");
                Services.AudioSet.playSFX("card_push");
            });
        }
    }

    protected override void ArrangeChildren()
    {
        var columns = 1;
        for (var columnCount = 2; columnCount <= cards.Count; columnCount++)
            if (CellSizeFor(columnCount) > CellSizeFor(columns))
                columns = columnCount;
        var rows = (cards.Count + columns - 1) / Math.Max(1, columns);
        // With this height, a card covers little of its neighbours at any rotation.
        var height = Math.Min(MaxCardHeight, CellSizeFor(columns) * 1.02f);

        for (var i = 0; i < cards.Count; i++)
        {
            var cardsInRow = Math.Min(columns, cards.Count - i / columns * columns);
            var position = new Vector2(
                (i % columns - (cardsInRow - 1) / 2f) * Size.X / columns,
                ((rows - 1) / 2f - i / columns) * Size.Y / rows);
            position += cards[i].Offset;
            // A rotated card must not cover the heading above.
            var (sin, cos) = MathF.SinCos(cards[i].Card.Rotation * MathF.PI / 180);
            position.Y = Math.Min(position.Y, (Size.Y - height * (Math.Abs(cos) + CardAspectRatio * Math.Abs(sin))) / 2);
            PlaceChild(cards[i].Card, position, new Vector2(height * CardAspectRatio, height));
        }

        float CellSizeFor(int columnCount) =>
            Math.Min(Size.X / columnCount, Size.Y / ((cards.Count + columnCount - 1) / columnCount));
    }
}
