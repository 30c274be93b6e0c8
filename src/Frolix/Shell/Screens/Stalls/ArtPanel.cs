using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>
/// The window of a stall: widgets in the coordinates of the games' pictures, 360 × 240 from the top left corner, as large as they fit and
/// standing on the counter.
/// </summary>
class ArtPanel : Panel
{
    const float Wide = 360, Tall = 240;

    readonly Dictionary<Widget, SKRect> places = [];

    protected float Ratio => Math.Min(Size.X / Wide, Size.Y / Tall);

    /// <summary>Puts a widget on top of the others.</summary>
    protected T Put<T>(T widget, float x = 0, float y = 0, float width = Wide, float height = Tall) where T : Widget
    {
        places[widget] = SKRect.Create(x, y, width, height);
        Add(widget);
        return widget;
    }

    protected override void ArrangeChildren()
    {
        foreach (var (widget, place) in places)
            if (widget.Active)
                PlaceChild(widget, new Vector2(place.MidX - Wide / 2, Tall - place.MidY) * Ratio - new Vector2(0, Size.Y / 2), new Vector2(place.Width, place.Height) * Ratio);
    }
}

/// <summary>The window of a game that has nothing more to show than some cards that turn over.</summary>
sealed class CardsPicture : ArtPanel, ILivingPicture
{
    const float Apart = .18f;

    CardsPicture(string art) => Put(new Sprite(art));

    CardsPicture()
    {
    }

    void Deal(float x, float y, float width, float height, float turn, FlipCard card)
    {
        card.Rotation = turn;
        Put(card, x - width / 2, y - height / 2, width, height);
    }

    public void Rest()
    {
        foreach (var card in Children.OfType<FlipCard>())
            card.Rest();
    }

    /// <summary>All cards, one shortly after the other.</summary>
    public float Play()
    {
        var delay = 0f;
        foreach (var card in Children.OfType<FlipCard>())
        {
            card.TurnOver(delay);
            delay += Apart;
        }
        return delay + FlipCard.TurnTime;
    }

    /// <summary>Nobody in the village knows who is who.</summary>
    public static CardsPicture Werewolf()
    {
        var picture = new CardsPicture("game/werewolf");
        picture.Deal(46, 176, 78, 108, 8, new FlipCard("ui/card-back", "role/peasant", "role/oracle", "role/hunter"));
        picture.Deal(314, 176, 78, 108, -8, new FlipCard("ui/card-back", "role/witch", "role/wolf", "role/guardian"));
        return picture;
    }

    /// <summary>Everybody has the same word, but for one.</summary>
    public static CardsPicture Undercover()
    {
        var picture = new CardsPicture("stall/spy");
        picture.Deal(282, 168, 138, 84, -6, new FlipCard("", "ChooseGame_cover_words"));
        return picture;
    }

    public static CardsPicture Tiles()
    {
        var picture = new CardsPicture();
        picture.Deal(92, 136, 92, 148, 14, new FlipCard("stall/tile-back", "stall/tile-7"));
        picture.Deal(268, 136, 92, 148, -14, new FlipCard("stall/tile-back", "stall/tile-9"));
        picture.Deal(180, 122, 92, 148, 0, new FlipCard("stall/tile-back", "stall/tile-8"));
        return picture;
    }

    public static CardsPicture Cheers()
    {
        var picture = new CardsPicture("stall/beer");
        picture.Deal(88, 126, 108, 158, 14, new FlipCard("ui/card-back", "stall/card-king"));
        picture.Deal(158, 118, 108, 158, -5, new FlipCard("ui/card-back", "stall/card-eight"));
        return picture;
    }
}
