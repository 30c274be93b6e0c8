using Frolix.Engine;

namespace Frolix.Shell;

/// <summary>The picture for a game that only shows some cards. The cards flip from time to time.</summary>
sealed class CardsPicture : ArtPanel, IAnimatedPicture
{
    const float FlipInterval = .18f;

    /// <param name="art">A picture from assets behind the cards. Empty for none.</param>
    public CardsPicture(string art = "")
    {
        if (art.Length > 0)
            AddAt(new Sprite(art));
    }

    /// <summary>Adds a card above the others. The position is its middle.</summary>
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

    /// <summary>Flips all cards, one shortly after another.</summary>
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
