namespace Frolix.Tools.Calculators;

/// <summary>
/// The numbers of remaining cards from which each card counts double, triple and quadruple.
/// Each threshold is higher than the previous one.
/// </summary>
sealed class Big2Multipliers
{
    const int MaxCards = CalcData_Big2_Entry.MaxCards;

    /// <summary>The thresholds of a new game, and of multipliers that are off.</summary>
    static readonly int[] DefaultThresholds = [8, 10, 13];

    readonly int[] thresholds = [.. DefaultThresholds];
    readonly bool[] isEnabled = [true, true, true];

    /// <param name="stored">The stored thresholds. -1 if a multiplier is off.</param>
    public void Init(params ReadOnlySpan<int> stored)
    {
        for (var i = 0; i < 3; i++)
        {
            isEnabled[i] = stored[i] is >= 1 and <= MaxCards;
            thresholds[i] = isEnabled[i] ? stored[i] : DefaultThresholds[i];
        }
    }

    public bool IsOn(int i) => isEnabled[i];

    public int ThresholdOf(int i) => thresholds[i];

    /// <summary>The threshold as it is stored. -1 if the multiplier is off.</summary>
    public int this[int i] => isEnabled[i] ? thresholds[i] : -1;

    /// <summary>The numbers of cards to which the multiplier applies. Null if there are none.</summary>
    public (int From, int To)? RangeOf(int i)
    {
        if (!isEnabled[i])
            return null;
        var to = MaxCards;
        for (var next = i + 1; next < 3; next++)
            if (isEnabled[next])
                to = Math.Min(to, thresholds[next] - 1);
        return to < thresholds[i] ? null : (thresholds[i], to);
    }

    public void SetThreshold(int i, int cards)
    {
        if (thresholds[i] == cards)
            return;
        thresholds[i] = cards;
        AdjustOthers(i);
    }

    /// <summary>Turns a multiplier on or off. It stays off if a lower one already begins at the last card.</summary>
    public void Toggle(int i)
    {
        if (!isEnabled[i])
        {
            for (var below = 0; below < i; below++)
                if (isEnabled[below] && thresholds[below] == MaxCards)
                    return;
        }

        isEnabled[i] = !isEnabled[i];
        if (!isEnabled[i])
            return;
        for (var k = 0; k <= i; k++)
            AdjustOthers(k);
    }

    void AdjustOthers(int i)
    {
        if (!isEnabled[i])
            return;
        switch (i)
        {
            case 0:
                if (isEnabled[1] && thresholds[0] >= thresholds[1] && TryPlaceAfter(1, thresholds[0]))
                    AdjustOthers(1);
                break;
            case 1:
                var wanted = thresholds[1];
                if (isEnabled[2] && wanted >= thresholds[2])
                    TryPlaceAfter(2, wanted);
                if (isEnabled[0] && thresholds[0] >= wanted)
                    TryPlaceAfter(1, thresholds[0]);
                break;
            case 2:
                if (isEnabled[1] && thresholds[1] >= thresholds[2])
                    TryPlaceAfter(2, thresholds[1]);
                else if (isEnabled[0] && thresholds[0] >= thresholds[2])
                    TryPlaceAfter(2, thresholds[0]);
                break;
        }
    }

    /// <summary>
    /// Puts a threshold after the previous one.
    /// If no cards are left for it, turns the multiplier off and returns false.
    /// </summary>
    bool TryPlaceAfter(int i, int previousThreshold)
    {
        if (previousThreshold < MaxCards)
            thresholds[i] = previousThreshold + 1;
        else
            isEnabled[i] = false;
        return isEnabled[i];
    }
}
