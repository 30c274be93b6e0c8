using System.Numerics;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>
/// The position and rotation of a card. <c>Middle</c> is measured from the ring's middle, with y pointing up.
/// <c>Rotation</c> is in degrees, counter-clockwise.
/// </summary>
readonly record struct CardPlace(Vector2 Middle, float Rotation)
{
    /// <summary>
    /// The ring's outer edge is 500 from its middle.
    /// The cards are so wide that a gap usually opens only when three neighbouring cards are gone.
    /// </summary>
    public const float Width = 130, Height = 182, CornerRadius = 16, RingRadius = 500 - Height / 2;

    /// <summary>How far a card may be from its exact place in the ring, and by how many degrees it may be turned.</summary>
    const float MaxOffsetAcrossRing = 12, MaxOffsetAlongRing = 10, MaxTilt = 7;

    /// <summary>The middle of a round corner, from the card's middle.</summary>
    static readonly Vector2 CornerOffset = new(Width / 2 - CornerRadius, Height / 2 - CornerRadius);

    /// <summary>A slightly irregular place in the ring, as if a player had put the card there.</summary>
    public static CardPlace CreateRandom(int slot)
    {
        var angle = slot * 360f / FireGame.Cards;
        var offset = new Vector2(
            JUtils.Random.Next(-MaxOffsetAlongRing, MaxOffsetAlongRing),
            RingRadius + JUtils.Random.Next(-MaxOffsetAcrossRing, MaxOffsetAcrossRing));
        return new CardPlace(Rotate(offset, angle), angle + JUtils.Random.Next(-MaxTilt, MaxTilt));
    }

    static Vector2 Rotate(Vector2 v, float degrees) => Vector2.Transform(v, Matrix3x2.CreateRotation(degrees * MathF.PI / 180));

    /// <summary>The direction in which the card points, away from the ring's middle.</summary>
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

    /// <summary>Whether two cards touch or overlap.</summary>
    public bool Touches(CardPlace other) =>
        Vector2.DistanceSquared(Middle, other.Middle) <= Width * Width + Height * Height
        && (HasCornerOn(other) || other.HasCornerOn(this));

    /// <summary>
    /// Checks only this card's corners.
    /// If two cards overlap, a corner of one of them always touches the other, because cards are short.
    /// </summary>
    bool HasCornerOn(CardPlace other) => CornerMiddles.Any(corner =>
    {
        var position = Vector2.Abs(Rotate(corner - other.Middle, -other.Rotation));
        return Vector2.Max(position - CornerOffset, Vector2.Zero).Length() <= 2 * CornerRadius;
    });

    /// <summary>
    /// The range of angles that the card covers, as seen from the ring's middle.
    /// Degrees from this direction, counter-clockwise.
    /// </summary>
    public (float From, float To) CoveredAngles(Vector2 direction)
    {
        // AngularRadius is the radius of a round corner as an angle, as seen from the ring's middle.
        var corners = CornerMiddles
            .Select(c => (
                Angle: AngleBetween(direction, c),
                AngularRadius: MathF.Asin(Math.Min(1, CornerRadius / c.Length())) * 180 / MathF.PI))
            .ToArray();
        return (corners.Min(c => c.Angle - c.AngularRadius), corners.Max(c => c.Angle + c.AngularRadius));
    }

    /// <summary>The angle from one direction to another, from -180 to 180 degrees, counter-clockwise.</summary>
    public static float AngleBetween(Vector2 from, Vector2 to) =>
        MathF.Atan2(from.X * to.Y - from.Y * to.X, Vector2.Dot(from, to)) * 180 / MathF.PI;
}
