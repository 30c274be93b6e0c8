namespace Frolix.Tools.Calculators;

/// <summary>Who pays whom at the end.</summary>
static class Settlement
{
    public readonly record struct Trans(int From, int To, decimal Cost);

    /// <summary>Whoever owes most pays whoever gets most, and so on: few payments, and everybody is even.</summary>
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

                // Nobody pays less than a cent.
                var paid = Math.Round(cost, 2);
                if (paid > 0)
                    payments.Add(new Trans(debtor, creditor, paid));
            }
        return payments;
    }
}
