namespace Frolix.Tools.Calculators;

/// <summary>
/// Calculates the points for the remaining cards. Points aren't stored, so changed settings apply to all rounds.
/// </summary>
partial class CalcData_Big2_Entry
{
    public const int MaxCards = 13, Seats = 4;

    /// <summary>Whether a loaded sheet is valid.</summary>
    public bool IsUsable =>
        players is >= 2 and <= Seats
        && playerNames.Count == players
        && id != null
        && rounds.TrueForAll(r => r.Cards.All(c => c is >= -1 and <= MaxCards));

    /// <summary>
    /// The number of cards after multiplication, and the multiplier. The highest multiplier that applies is used.
    /// </summary>
    public (int Count, int Mul) GetMul(int cards)
    {
        var mul = Applies(mul_4x) ? 4
            : Applies(mul_3x) ? 3
            : Applies(mul_2x) ? 2
            : 1;
        return (cards * mul, mul);

        bool Applies(int from) => from >= 0 && cards >= from;
    }

    /// <summary>The points of each seat for a round. 0 for a free seat.</summary>
    public int[] GetPoints(CalcData_Big2_Entry_Round round)
    {
        var counts = round.Cards.Take(players).Where(c => c >= 0).Select(c => GetMul(c).Count).ToArray();
        var sum = counts.Sum();
        var seatCount = counts.Length;
        return [.. round.Cards.Select(PointsOf)];

        int PointsOf(int cards, int seat)
        {
            if (seat >= players || cards < 0)
                return 0;
            var ownCount = GetMul(cards).Count;
            // 0: each player settles the difference with every other player. 1: only the winner is paid.
            if (mode == 0)
                return sum - seatCount * ownCount;
            return cards == 0 ? sum : -ownCount;
        }
    }

    /// <summary>The total points of each seat.</summary>
    public int[] GetPoints()
    {
        var totals = new int[Seats];
        foreach (var points in rounds.Select(GetPoints))
            for (var seat = 0; seat < Seats; seat++)
                totals[seat] += points[seat];
        return totals;
    }

    /// <summary>The money for these points.</summary>
    public decimal Cash(int points) => Amounts.Rounded(Amounts.ToDecimal(ratio) * points);
}
