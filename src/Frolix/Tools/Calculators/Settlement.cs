namespace Frolix.Tools.Calculators;

/// <summary>Calculates the payments at the end of a game.</summary>
static class Settlement
{
    public readonly record struct Trans(int From, int To, decimal Cost);

    /// <summary>
    /// The player with the largest debt pays the player with the largest credit first, and so on.
    /// This needs few payments.
    /// </summary>
    public static List<Trans> Of(IReadOnlyList<decimal> amounts)
    {
        var balances = amounts.Select(Amounts.Rounded).ToArray();
        var seats = Enumerable.Range(0, balances.Length).ToArray();
        var creditors = seats.Where(s => balances[s] > 0).OrderByDescending(s => balances[s]).ToArray();

        List<Trans> payments = [];
        foreach (var debtor in seats.Where(s => balances[s] < 0).OrderBy(s => balances[s]).ToArray())
            foreach (var creditor in creditors)
            {
                var cost = Math.Min(-balances[debtor], balances[creditor]);
                if (cost <= 0)
                    continue;
                balances[debtor] += cost;
                balances[creditor] -= cost;

                // Payments are rounded to cents.
                var paid = Math.Round(cost, 2);
                if (paid > 0)
                    payments.Add(new Trans(debtor, creditor, paid));
            }
        return payments;
    }
}
