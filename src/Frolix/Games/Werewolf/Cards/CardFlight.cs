using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>The position of a card on the screen, its size and its rotation.</summary>
readonly record struct CardPose(Vector2 Middle, Vector2 Size, float Angle)
{
    public static CardPose Of(Widget widget)
    {
        var middle = widget.WorldPosition;
        var right = widget.ToWorld(new Vector2(widget.Size.X / 2, 0)) - middle;
        var up = widget.ToWorld(new Vector2(0, widget.Size.Y / 2)) - middle;
        return new(middle, 2 * new Vector2(right.Length(), up.Length()), MathF.Atan2(right.Y, right.X) * 180 / MathF.PI);
    }
}

/// <summary>
/// Lets a card fly to its destination, above all screens.
/// The destination may move meanwhile, for example with a screen that slides in.
/// </summary>
sealed class CardFlight : Widget
{
    /// <summary>The part of the flight in which the card turns over, from 0 to 1.</summary>
    const float FlipStartProgress = .25f, FlipEndProgress = .8f;

    /// <summary>How much larger the card gets during the flight, as a fraction.</summary>
    const float MaxEnlargement = .1f;

    readonly CardAnimation destination;
    readonly CardPose startPose;
    readonly Widget? via;
    readonly float flightTime;
    readonly bool isFlipping;
    Vector2 cardSize;
    float progress;

    public CardFlight(CardAnimation destination, CardPose startPose, Widget? via, float flightTime)
    {
        this.destination = destination;
        this.startPose = startPose;
        this.via = via;
        this.flightTime = flightTime;
        Width = 0;
        Height = 0;
        isFlipping = destination.isShowing == destination.Card.IsFaceDown;
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren() => PlaceChild(destination.Card, default, cardSize);

    public void Begin()
    {
        Add(destination.Card);
        UpdatePose();
        StartAnimating();
    }

    protected override bool Animate(float elapsed)
    {
        progress = Math.Min(1, progress + elapsed / flightTime);
        if (progress < 1)
            UpdatePose();
        else
            destination.Reset();
        return progress < 1;
    }

    void UpdatePose()
    {
        var to = CardPose.Of(destination);
        if (to.Size.X <= 0)
            to = startPose;
        if (destination.Size.X > 0)
            SetAndRelayout(ref cardSize, destination.Size);
        else if (cardSize.X <= 0)
            SetAndRelayout(ref cardSize, startPose.Size);

        var card = destination.Card;
        // The flight starts and ends slowly.
        var eased = progress * progress * (3 - 2 * progress);
        var middle = via == null ? (startPose.Middle + to.Middle) / 2 : via.WorldPosition;
        card.Shift = Vector2.Lerp(startPose.Middle, to.Middle, eased)
            + 4 * eased * (1 - eased) * (middle - (startPose.Middle + to.Middle) / 2);
        // The card becomes upright early, so that it can be read.
        card.Rotation = MathF.IEEERemainder(startPose.Angle - to.Angle, 360) * (1 - eased) * (1 - eased) + to.Angle;

        var scale = Vector2.Lerp(startPose.Size, to.Size, eased) / cardSize * (1 + MaxEnlargement * Ease.Swell(eased));
        if (isFlipping)
        {
            var flipProgress = Math.Clamp((progress - FlipStartProgress) / (FlipEndProgress - FlipStartProgress), 0, 1);
            card.IsFaceDown = destination.isShowing == flipProgress < .5f;
            scale *= Motion.FlipScale(flipProgress);
        }
        card.Scale = scale;
    }
}
