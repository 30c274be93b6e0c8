using Frolix.Engine;

namespace Frolix.Shell;

/// <summary>The window of a game that has nothing more to show than some cards that turn over.</summary>
sealed class CardsPicture : ArtPanel, IAnimatedPicture
{
    const float FlipInterval = .18f;

    /// <param name="art">A picture behind the cards, from assets; empty for none.</param>
    public CardsPicture(string art = "")
    {
        if (art.Length > 0)
            AddAt(new Sprite(art));
    }

    /// <summary>Puts a card on top, by its middle.</summary>
    public CardsPicture AddCard(float x, float y, float width, float height, float rotation, FlipCard card)
    {
        card.Rotation = rotation;
        AddAt(card, x - width / 2, y - height / 2, width, height);
        return this;
    }

    public void Reset()
    {
        foreach (var card in Children.OfType<FlipCard>())
            card.Reset();
    }

    /// <summary>All cards, one shortly after the other.</summary>
    public float Play()
    {
        var delay = 0f;
        foreach (var card in Children.OfType<FlipCard>())
        {
            card.FlipTwice(delay);
            delay += FlipInterval;
        }
        return delay + FlipCard.TotalTime;
    }
}
