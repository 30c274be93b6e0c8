namespace Frolix.Tools.Calculators;

public enum Calc_Type { Big2, MJ_HK }

/// <summary>A line of the list of score sheets.</summary>
public sealed class CalcData_History_Entry
{
    public string? id, name;
    public Calc_Type type;

    /// <summary>When it was made, as a Windows file time.</summary>
    public long time;
}

/// <summary>A Big Two score sheet.</summary>
public sealed partial class CalcData_Big2_Entry
{
    public string? id, name;

    /// <summary>0: every player settles with every other; 1: only the winner collects.</summary>
    public int mode;

    /// <summary>Money for a point.</summary>
    public float ratio;

    /// <summary>From how many cards left on the count is doubled, tripled, quadrupled; -1 is never.</summary>
    public int mul_2x = -1, mul_3x = -1, mul_4x = -1;

    public int players;
    public List<string> playerNames = [];
    public List<CalcData_Big2_Entry_Round> rounds = [];
}

/// <summary>The cards left in each seat's hand; -1 for a seat that nobody has.</summary>
public sealed class CalcData_Big2_Entry_Round
{
    public int i_1 = -1, i_2 = -1, i_3 = -1, i_4 = -1;

    public int[] Cards => [i_1, i_2, i_3, i_4];

    /// <param name="cards">For each seat that somebody has.</param>
    public static CalcData_Big2_Entry_Round Of(IReadOnlyList<int> cards)
    {
        return new CalcData_Big2_Entry_Round { i_1 = CardsOf(0), i_2 = CardsOf(1), i_3 = CardsOf(2), i_4 = CardsOf(3) };

        int CardsOf(int seat) => seat < cards.Count ? cards[seat] : -1;
    }
}

/// <summary>A mahjong score sheet.</summary>
public sealed partial class CalcData_MJ_Entry
{
    public string? id, name;

    /// <summary>The fewest faan that score, and the most that count.</summary>
    public int min_f, max_f;

    /// <summary>Who pays for a discard: 0 the discarder alone, 1 half of it, the others a quarter each.</summary>
    public int mode;

    /// <summary>The table of points, and the stake.</summary>
    public int mul, max_p;

    /// <summary>The user's own points for 1 to 13 faan count; 0 in them means the computed value.</summary>
    public bool custom;

    public List<string> playerNames = [];
    public List<float> custom_p = [];
    public List<CalcData_MJ_Entry_Round> rounds = [];
}

/// <summary>One winning hand.</summary>
public sealed class CalcData_MJ_Entry_Round
{
    public int f;

    /// <summary>The winner drew the tile himself; one player pays for the whole hand.</summary>
    public bool tm, btm;

    /// <summary>The seats of winner and payer, from 0.</summary>
    public int i_from, i_to;
}
