using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>Where a card lies on the screen, how large it is there and how it is turned.</summary>
readonly record struct CardPose(Vector2 Middle, Vector2 Size, float Angle)
{
    public static CardPose Of(Widget place)
    {
        var middle = place.WorldPosition;
        var right = place.ToWorld(new Vector2(place.Size.X / 2, 0)) - middle;
        var up = place.ToWorld(new Vector2(0, place.Size.Y / 2)) - middle;
        return new(middle, 2 * new Vector2(right.Length(), up.Length()), MathF.Atan2(right.Y, right.X) * 180 / MathF.PI);
    }
}

/// <summary>A card on its way, over all screens. It finds its place even when that still moves, as in a screen that comes in.</summary>
sealed class CardFlight : Widget
{
    /// <summary>The part of the way on which the card turns over.</summary>
    const float TurnsFrom = .25f, TurnsUntil = .8f;

    /// <summary>How far the card comes towards the eyes on its way.</summary>
    const float Lift = .1f;

    readonly CardAnimation home;
    readonly CardPose from;
    readonly Widget? via;
    readonly float seconds;
    readonly bool turns;
    Vector2 size;
    float t;

    public CardFlight(CardAnimation home, CardPose from, Widget? via, float seconds)
    {
        this.home = home;
        this.from = from;
        this.via = via;
        this.seconds = seconds;
        Width = 0;
        Height = 0;
        turns = home.isShowing == home.Card.IsFaceDown;
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren() => PlaceChild(home.Card, default, size);

    public void Begin()
    {
        Add(home.Card);
        Pose();
        StartAnimating();
    }

    protected override bool Animate(float elapsed)
    {
        t = Math.Min(1, t + elapsed / seconds);
        if (t < 1)
            Pose();
        else
            home.Reset();
        return t < 1;
    }

    void Pose()
    {
        var to = CardPose.Of(home);
        if (to.Size.X <= 0)
            to = from;
        if (home.Size.X > 0)
            Change(ref size, home.Size);
        else if (size.X <= 0)
            Change(ref size, from.Size);

        var card = home.Card;
        // From rest to rest.
        var way = t * t * (3 - 2 * t);
        var middle = via == null ? (from.Middle + to.Middle) / 2 : via.WorldPosition;
        card.Shift = Vector2.Lerp(from.Middle, to.Middle, way) + 4 * way * (1 - way) * (middle - (from.Middle + to.Middle) / 2);
        // Upright before it can be read.
        card.Rotation = MathF.IEEERemainder(from.Angle - to.Angle, 360) * (1 - way) * (1 - way) + to.Angle;

        var scale = Vector2.Lerp(from.Size, to.Size, way) / size * (1 + Lift * Ease.Swell(way));
        if (turns)
        {
            var turn = Math.Clamp((t - TurnsFrom) / (TurnsUntil - TurnsFrom), 0, 1);
            card.IsFaceDown = home.isShowing == turn < .5f;
            scale *= Motion.Turn(turn);
        }
        card.Scale = scale;
    }
}
