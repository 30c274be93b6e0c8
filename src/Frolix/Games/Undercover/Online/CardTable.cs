using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>Cards side by side, as they fell.</summary>
sealed class CardTable : Panel
{
    const float Largest = 316, DealtFrom = 1000;
    const float Steepest = 12;
    const float Apart = .09f;
    const int MostInLine = 9;

    public IEnumerable<CoverOnlineCard> Cards => Children.OfType<CoverOnlineCard>();

    /// <param name="isDealt">They lie there already; else they come with <see cref="Deal"/>.</param>
    public void Lay(int cards, Action<CoverOnlineCard> taken, bool isDealt)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        Clear();
        for (var i = 0; i < cards; i++)
        {
            var card = new CoverOnlineCard(i)
            {
                X = JUtils.Random.Next(-140f / cards, 140f / cards),
                Y = JUtils.Random.Next(-30f, 30f) / (cards > MostInLine ? 3 : 1),
                Rotation = JUtils.Random.Next(-Steepest, Steepest),
            };
            card.Tapped = () => taken(card);
            card.Visible = isDealt;
            Add(card);
        }
    }

    /// <summary>Those that don't lie there yet come flying one after another.</summary>
    public void Deal()
    {
        var deal = new Sequence(this, unscaled: true);
        foreach (var card in Cards.Where(card => !card.Visible))
        {
            deal.Wait(Apart).Call(() =>
            {
                AudioSet.playSFX("card_push");
                card.Visible = true;
                Tween.Toss(card, new Vector2(0, DealtFrom)).Play();
                Tween.Turn(card, card.Rotation - 120, card.Rotation, Motion.Scene).Play();
            });
        }
    }

    /// <summary>Somebody else takes a card.</summary>
    public static void Remove(CoverOnlineCard card)
    {
        card.Enabled = false;
        Tween.Shift(card, Vector2.Zero, new Vector2(0, DealtFrom), Motion.Show, ease: Ease.In).Play();
        new Sequence(card, unscaled: true).Wait(Motion.Show).Call(() => card.Active = false);
    }

    protected override void ArrangeChildren()
    {
        var cards = Children.Count;
        var lines = cards > MostInLine ? 2 : 1;
        var columns = (cards + lines - 1) / lines;
        var apart = Math.Min(Size.X / Math.Max(1, columns), Largest * 1.3f);
        var wide = Math.Min(Math.Min(Largest, apart * .85f), Size.Y / lines * .8f / CoverOnlineCard.Tall);
        for (var i = 0; i < cards; i++)
        {
            var (line, at) = Math.DivRem(i, columns);
            var inLine = Math.Min(columns, cards - line * columns);
            var x = (at - (inLine - 1) / 2f) * apart;
            var y = ((lines - 1) / 2f - line) * Size.Y / 2;
            PlaceChild((Widget)Children[i], new Vector2(x, y), new Vector2(wide, wide * CoverOnlineCard.Tall));
        }
    }
}
