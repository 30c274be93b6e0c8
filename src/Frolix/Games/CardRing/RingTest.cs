using System.Numerics;

namespace Frolix.Games.CardRing;

/// <summary>Whether one can get out of the ring between the cards: where it is closed, cards touch each other all the way.</summary>
static class RingTest
{
    /// <summary>Whether no chain of touching cards leads once round the middle.</summary>
    public static bool IsOpen(IReadOnlyList<CardPlace> cards)
    {
        // Each card's angle, counted on over full turns. Who meets an angle of another turn has been all the way round.
        var turned = new float[cards.Count];
        Array.Fill(turned, float.NaN);
        var next = new Queue<int>();

        for (var first = 0; first < cards.Count; first++)
        {
            if (!float.IsNaN(turned[first]))
                continue;
            turned[first] = 0;
            next.Enqueue(first);
            while (next.TryDequeue(out var at))
                for (var i = 0; i < cards.Count; i++)
                {
                    if (i == at || !cards[at].Touches(cards[i]))
                        continue;

                    var angle = turned[at] + CardPlace.Angle(cards[at].Middle, cards[i].Middle);
                    if (float.IsNaN(turned[i]))
                    {
                        turned[i] = angle;
                        next.Enqueue(i);
                    }
                    else if (MathF.Abs(angle - turned[i]) > 180)
                    {
                        return false;
                    }
                }
        }
        return true;
    }

    /// <summary>Whether there is a gap within so many degrees around a direction.</summary>
    public static bool IsOpen(IReadOnlyList<CardPlace> cards, Vector2 direction, float window)
    {
        var half = window / 2;
        var left = cards
            .Select(c => (Card: c, Reach: c.Reach(direction)))
            .Where(c => c.Reach.To >= -half && c.Reach.From <= half && c.Reach.To - c.Reach.From < 180)
            .ToList();

        var next = new Queue<(CardPlace Card, (float From, float To) Reach)>(left.Where(c => c.Reach.From <= -half));
        left.RemoveAll(next.Contains);

        while (next.TryDequeue(out var at))
        {
            if (at.Reach.To >= half)
                return false;
            foreach (var touching in left.FindAll(c => c.Card.Touches(at.Card)))
            {
                left.Remove(touching);
                next.Enqueue(touching);
            }
        }
        return true;
    }
}
