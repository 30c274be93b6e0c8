using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>Cards on a table, side by side and slightly untidy.</summary>
sealed class CardTable : Panel
{
    const float MaxCardWidth = 316, DealDistance = 1000;
    const float MaxRotation = 12;
    const float DealInterval = .09f;
    const int MaxCardsForOneRow = 9;

    public IEnumerable<CoverOnlineCard> Cards => Children.OfType<CoverOnlineCard>();

    /// <param name="isDealt">Whether the cards are already on the table. Otherwise <see cref="Deal"/> deals them.</param>
    public void SetCards(int count, Action<CoverOnlineCard> onTapped, bool isDealt)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        Clear();
        for (var i = 0; i < count; i++)
        {
            var card = new CoverOnlineCard(i)
            {
                X = JUtils.Random.Next(-140f / count, 140f / count),
                Y = JUtils.Random.Next(-30f, 30f) / (count > MaxCardsForOneRow ? 3 : 1),
                Rotation = JUtils.Random.Next(-MaxRotation, MaxRotation),
            };
            card.Tapped = () => onTapped(card);
            card.Visible = isDealt;
            Add(card);
        }
    }

    /// <summary>Deals the cards that aren't on the table yet, one after another.</summary>
    public void Deal()
    {
        var deal = new Sequence(this, unscaled: true);
        foreach (var card in Cards.Where(card => !card.Visible))
        {
            deal.Wait(DealInterval).Call(() =>
            {
                AudioSet.playSFX("card_push");
                card.Visible = true;
                Tween.Toss(card, new Vector2(0, DealDistance)).Play();
                Tween.Rotate(card, card.Rotation - 120, card.Rotation, Motion.Scene).Play();
            });
        }
    }

    /// <summary>Shows that another player takes the card.</summary>
    public static void FlyAway(CoverOnlineCard card)
    {
        card.Enabled = false;
        Tween.Shift(card, Vector2.Zero, new Vector2(0, DealDistance), Motion.Show, ease: Ease.In).Play();
        new Sequence(card, unscaled: true).Wait(Motion.Show).Call(() => card.Active = false);
    }

    protected override void ArrangeChildren()
    {
        var cards = Children.Count;
        var rows = cards > MaxCardsForOneRow ? 2 : 1;
        var columns = (cards + rows - 1) / rows;
        var distance = Math.Min(Size.X / Math.Max(1, columns), MaxCardWidth * 1.3f);
        var cardWidth = Math.Min(Math.Min(MaxCardWidth, distance * .85f), Size.Y / rows * .8f / CoverOnlineCard.HeightRatio);
        for (var i = 0; i < cards; i++)
        {
            var (row, column) = Math.DivRem(i, columns);
            var cardsInRow = Math.Min(columns, cards - row * columns);
            var x = (column - (cardsInRow - 1) / 2f) * distance;
            var y = ((rows - 1) / 2f - row) * Size.Y / 2;
            PlaceChild((Widget)Children[i], new Vector2(x, y), new Vector2(cardWidth, cardWidth * CoverOnlineCard.HeightRatio));
        }
    }
}
