namespace Frolix.Tools.Calculators;

/// <summary>Calculates the points for winning hands. Points aren't stored, so changed settings apply to all hands.</summary>
partial class CalcData_MJ_Entry
{
    public const int MaxFaan = 13, Seats = 4;

    /// <summary>
    /// The points for 0 to 13 faan.
    /// In this table they double with each faan. In the next one, they double with every second faan from 4 on.
    /// </summary>
    static readonly int[] mul_a = [1, 2, 4, 8, 16, 32, 64, 128, 256, 512, 1024, 2048, 4096, 8192];
    static readonly int[] mul_b = [1, 2, 4, 8, 16, 24, 32, 48, 64, 96, 128, 192, 256, 384];

    /// <summary>The factor for each stake.</summary>
    static readonly float[] max_pp = [.25f, .5f, 1, 1.5f, 2, 2.5f, 3, 3.5f, 4, 4.5f];

    public static int StakeCount => max_pp.Length;

    /// <summary>Whether a loaded sheet is valid.</summary>
    public bool IsUsable =>
        id != null
        && playerNames.Count == Seats
        && min_f is >= 1 and <= MaxFaan
        && max_f >= min_f && max_f <= MaxFaan
        && max_p >= 0 && max_p < StakeCount
        && rounds.TrueForAll(r => r is { f: >= 0 and <= MaxFaan, i_from: >= 0 and < Seats, i_to: >= 0 and < Seats });

    public static float getP(int mul, int f, int max_p) => (mul == 0 ? mul_a : mul_b)[f] * max_pp[max_p];

    /// <summary>
    /// The points for this many faan: the players' own points if they have entered any, otherwise the calculated ones.
    /// </summary>
    public float BasePoints(int f)
    {
        var ownPoints = custom && f > 0 ? custom_p.ElementAtOrDefault(f - 1) : 0;
        return ownPoints != 0 ? ownPoints : getP(mul, f, max_p);
    }

    /// <summary>The points that each of the three others pays if the winner has drawn the tile.</summary>
    public decimal PaymentForSelfDrawn(int f) =>
        // The division must use floats, because this decides how halves are rounded.
        Amounts.ToDecimal((float)Math.Round((double)(BasePoints(f) * 1.5f / 3), 1));

    public void AddRound(int f, bool tm, bool btm, int from, int to) =>
        rounds.Add(new CalcData_MJ_Entry_Round { f = f, tm = tm, btm = btm, i_from = from, i_to = to });

    /// <summary>The points of each seat for a hand.</summary>
    public decimal[] GetPoints(CalcData_MJ_Entry_Round hand)
    {
        var points = new decimal[Seats];
        if (hand.f < min_f)
            return points;

        var faan = Math.Min(hand.f, max_f);
        if (hand is { tm: true, btm: false })
        {
            var payment = PaymentForSelfDrawn(faan);
            Array.Fill(points, -payment);
            points[hand.i_from] = 3 * payment;
            return points;
        }

        var fullPoints = Amounts.ToDecimal(BasePoints(faan) * (hand.tm ? 1.5f : 1));
        if (mode == 0 || hand.btm)
        {
            points[hand.i_to] = -fullPoints;
        }
        else if (mode == 1)
        {
            Array.Fill(points, -fullPoints / 4);
            points[hand.i_to] = -fullPoints / 2;
        }
        else
        {
            return points;
        }

        points[hand.i_from] = fullPoints;
        return points;
    }

    /// <summary>The total points of each seat.</summary>
    public decimal[] GetPoints()
    {
        var totals = new decimal[Seats];
        foreach (var points in rounds.Select(GetPoints))
            for (var seat = 0; seat < Seats; seat++)
                totals[seat] += points[seat];
        return [.. totals.Select(Amounts.Rounded)];
    }
}
