using Frolix.Engine;

namespace Frolix.Games.CardRing;

/// <summary>
/// The cards that lie still, as one picture below those that move: drawn one by one, crooked as they lie, they would take longer than a
/// frame. It is painted anew when one of them leaves.
/// </summary>
sealed class LyingCards : Widget
{
    const string Kept = "fire ring";

    /// <summary>So many cards are drawn by themselves before they join the others, as long as the ring is being laid.</summary>
    const int Few = 8;

    readonly IReadOnlyList<FireCard> cards;
    int version;

    public LyingCards(IReadOnlyList<FireCard> cards)
    {
        this.cards = cards;
        Width = Height = 2 * (CardPlace.RingRadius + CardPlace.Height);
        Add(new Forgetting());
    }

    /// <summary>A card has come to rest or left.</summary>
    public void Changed(FireCard card)
    {
        if (card.IsInPicture == card.Lies || card.Lies && cards.Any(c => !c.Visible) && cards.Count(c => c.Lies && !c.IsInPicture) < Few)
            return;
        version++;
        Pictures.Release(Kept);
        foreach (var one in cards)
            one.IsInPicture = one.Lies;
    }

    protected override void Draw(Painter p)
    {
        if (!cards.Any(card => card.IsInPicture))
            return;
        p.Still($"{Kept} {version}", Size.X, Size.Y, inner =>
        {
            foreach (var card in cards.Where(card => card.IsInPicture))
            {
                inner.Canvas.Save();
                inner.Canvas.Translate(Size.X / 2 + card.Place.Middle.X, Size.Y / 2 - card.Place.Middle.Y);
                inner.Canvas.RotateDegrees(-card.Place.Rotation);
                inner.Canvas.Translate(-CardPlace.Width / 2, -CardPlace.Height / 2);
                FireFace.DrawBack(inner);
                inner.Canvas.Restore();
            }
        });
    }

    /// <summary>Each table is another one, so nobody needs the picture again.</summary>
    sealed class Forgetting : Component
    {
        protected override void OnDisable() => Pictures.Release(Kept);
    }
}
