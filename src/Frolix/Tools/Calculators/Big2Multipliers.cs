namespace Frolix.Tools.Calculators;

/// <summary>From how many cards left on the count is doubled, tripled, quadrupled. Each begins later than the one before.</summary>
sealed class Big2Multipliers
{
    const int Last = CalcData_Big2_Entry.MostCards;

    /// <summary>What a new game starts with, and a multiplier that was never on.</summary>
    static readonly int[] Usual = [8, 10, 13];

    readonly int[] from = [.. Usual];
    readonly bool[] on = [true, true, true];

    /// <param name="stored">-1 for one that is off; it keeps the place that it had.</param>
    public void Init(params ReadOnlySpan<int> stored)
    {
        for (var i = 0; i < 3; i++)
        {
            on[i] = stored[i] is >= 1 and <= Last;
            from[i] = on[i] ? stored[i] : Usual[i];
        }
    }

    public bool IsOn(int i) => on[i];

    public int From(int i) => from[i];

    /// <summary>What is stored.</summary>
    public int this[int i] => on[i] ? from[i] : -1;

    /// <summary>The numbers of cards that count so; null when there are none.</summary>
    public (int From, int To)? Range(int i)
    {
        if (!on[i])
            return null;
        var to = Last;
        for (var above = i + 1; above < 3; above++)
            if (on[above])
                to = Math.Min(to, from[above] - 1);
        return to < from[i] ? null : (from[i], to);
    }

    public void Move(int i, int cards)
    {
        if (from[i] == cards)
            return;
        from[i] = cards;
        Validate(i);
    }

    /// <summary>Turns one on or off. One for which no card is left above those below it stays off.</summary>
    public void Toggle(int i)
    {
        if (!on[i])
        {
            for (var below = 0; below < i; below++)
                if (on[below] && from[below] == Last)
                    return;
        }

        on[i] = !on[i];
        if (!on[i])
            return;
        for (var k = 0; k <= i; k++)
            Validate(k);
    }

    void Validate(int i)
    {
        if (!on[i])
            return;
        switch (i)
        {
            case 0:
                if (on[1] && from[0] >= from[1] && Push(1, from[0]))
                    Validate(1);
                break;
            case 1:
                var wanted = from[1];
                if (on[2] && wanted >= from[2])
                    Push(2, wanted);
                if (on[0] && from[0] >= wanted)
                    Push(1, from[0]);
                break;
            case 2:
                if (on[1] && from[1] >= from[2])
                    Push(2, from[1]);
                else if (on[0] && from[0] >= from[2])
                    Push(2, from[0]);
                break;
        }
    }

    /// <summary>Begins after the one below; behind the last card there is nothing, so it goes off. Whether it is still on.</summary>
    bool Push(int i, int below)
    {
        if (below < Last)
            from[i] = below + 1;
        else
            on[i] = false;
        return on[i];
    }
}
