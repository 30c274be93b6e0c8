using System.Numerics;

namespace Frolix.Games.CardRing;

/// <summary>Checks whether the ring has a gap. The ring is closed if cards touch each other all the way round.</summary>
static class RingGapFinder
{
    /// <summary>Whether no chain of touching cards leads all the way round the middle.</summary>
    public static bool HasGap(IReadOnlyList<CardPlace> cards)
    {
        // The angle of each card, which continues beyond a full turn.
        // If a chain reaches a card again with another angle, it has gone all the way round.
        var angles = new float[cards.Count];
        Array.Fill(angles, float.NaN);
        var queue = new Queue<int>();

        for (var first = 0; first < cards.Count; first++)
        {
            if (!float.IsNaN(angles[first]))
                continue;
            angles[first] = 0;
            queue.Enqueue(first);
            while (queue.TryDequeue(out var current))
                for (var i = 0; i < cards.Count; i++)
                {
                    if (i == current || !cards[current].Touches(cards[i]))
                        continue;

                    var angle = angles[current] + CardPlace.AngleBetween(cards[current].Middle, cards[i].Middle);
                    if (float.IsNaN(angles[i]))
                    {
                        angles[i] = angle;
                        queue.Enqueue(i);
                    }
                    else if (MathF.Abs(angle - angles[i]) > 180)
                    {
                        return false;
                    }
                }
        }
        return true;
    }

    /// <summary>Whether there is a gap within this angle around a direction. Degrees.</summary>
    public static bool HasGap(IReadOnlyList<CardPlace> cards, Vector2 direction, float searchAngle)
    {
        var halfAngle = searchAngle / 2;
        var remaining = cards
            .Select(c => (Card: c, Angles: c.CoveredAngles(direction)))
            .Where(c => c.Angles.To >= -halfAngle && c.Angles.From <= halfAngle && c.Angles.To - c.Angles.From < 180)
            .ToList();

        var queue = new Queue<(CardPlace Card, (float From, float To) Angles)>(remaining.Where(c => c.Angles.From <= -halfAngle));
        remaining.RemoveAll(queue.Contains);

        while (queue.TryDequeue(out var current))
        {
            if (current.Angles.To >= halfAngle)
                return false;
            foreach (var touching in remaining.FindAll(c => c.Card.Touches(current.Card)))
            {
                remaining.Remove(touching);
                queue.Enqueue(touching);
            }
        }
        return true;
    }
}
