using System.Numerics;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>Where a card lies: its middle from the ring's, y up, and how far it is turned to the left, in degrees.</summary>
readonly record struct CardPlace(Vector2 Middle, float Rotation)
{
    /// <summary>
    /// The ring's outer edge is 500 from its middle.
    /// Cards are so wide that two neighbours can mostly be spared, but not three.
    /// </summary>
    public const float Width = 130, Height = 182, CornerRadius = 16, RingRadius = 500 - Height / 2;

    /// <summary>How far a card may lie beside its place in the ring and along it, and how crooked.</summary>
    const float MaxOffsetAcrossRing = 12, MaxOffsetAlongRing = 10, MaxTilt = 7;

    /// <summary>The middles of the round corners.</summary>
    static readonly Vector2 CornerOffset = new(Width / 2 - CornerRadius, Height / 2 - CornerRadius);

    /// <summary>A place in the ring, as a hand would put a card there.</summary>
    public static CardPlace CreateRandom(int slot)
    {
        var angle = slot * 360f / FireGame.Cards;
        var offset = new Vector2(JUtils.Random.Next(-MaxOffsetAlongRing, MaxOffsetAlongRing), RingRadius + JUtils.Random.Next(-MaxOffsetAcrossRing, MaxOffsetAcrossRing));
        return new CardPlace(Rotate(offset, angle), angle + JUtils.Random.Next(-MaxTilt, MaxTilt));
    }

    static Vector2 Rotate(Vector2 v, float degrees) => Vector2.Transform(v, Matrix3x2.CreateRotation(degrees * MathF.PI / 180));

    /// <summary>Away from the ring, the way the card points.</summary>
    public Vector2 Outwards => Rotate(Vector2.UnitY, Rotation);

    /// <summary>The middles of the card's round corners, from the ring's middle.</summary>
    IEnumerable<Vector2> CornerMiddles
    {
        get
        {
            var card = this;
            return new Vector2[] { new(1, 1), new(1, -1), new(-1, -1), new(-1, 1) }
                .Select(c => card.Middle + Rotate(c * CornerOffset, card.Rotation));
        }
    }

    /// <summary>Whether two cards touch, as they are seen.</summary>
    public bool Touches(CardPlace other) =>
        Vector2.DistanceSquared(Middle, other.Middle) <= Width * Width + Height * Height
        && (HasCornerOn(other) || other.HasCornerOn(this));

    /// <summary>Cards are too short to cross each other with all of their corners apart.</summary>
    bool HasCornerOn(CardPlace other) => CornerMiddles.Any(corner =>
    {
        var position = Vector2.Abs(Rotate(corner - other.Middle, -other.Rotation));
        return Vector2.Max(position - CornerOffset, Vector2.Zero).Length() <= 2 * CornerRadius;
    });

    /// <summary>How far the card reaches to the right and to the left of a direction, in degrees.</summary>
    public (float From, float To) CoveredAngles(Vector2 direction)
    {
        // How wide a round corner looks from the middle of the ring.
        var corners = CornerMiddles
            .Select(c => (Angle: AngleBetween(direction, c), AngularRadius: MathF.Asin(Math.Min(1, CornerRadius / c.Length())) * 180 / MathF.PI))
            .ToArray();
        return (corners.Min(c => c.Angle - c.AngularRadius), corners.Max(c => c.Angle + c.AngularRadius));
    }

    /// <summary>From one direction to another, from -180 to 180, positive to the left.</summary>
    public static float AngleBetween(Vector2 from, Vector2 to) =>
        MathF.Atan2(from.X * to.Y - from.Y * to.X, Vector2.Dot(from, to)) * 180 / MathF.PI;
}
