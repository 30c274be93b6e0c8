namespace Frolix.Tools.Calculators;

public enum Calc_Type { Big2, MJ_HK }

/// <summary>An entry in the list of score sheets.</summary>
public sealed class CalcData_History_Entry
{
    public string? id, name;
    public Calc_Type type;

    /// <summary>When the sheet was created, as a Windows file time.</summary>
    public long time;
}

/// <summary>A Big Two score sheet.</summary>
public sealed partial class CalcData_Big2_Entry
{
    public string? id, name;

    /// <summary>0: all players settle with each other. 1: only the winner is paid.</summary>
    public int mode;

    /// <summary>The money for each point.</summary>
    public float ratio;

    /// <summary>
    /// The numbers of remaining cards from which each card counts double, triple and quadruple. -1 for never.
    /// </summary>
    public int mul_2x = -1, mul_3x = -1, mul_4x = -1;

    public int players;
    public List<string> playerNames = [];
    public List<CalcData_Big2_Entry_Round> rounds = [];
}

/// <summary>The remaining cards of each seat. -1 for a free seat.</summary>
public sealed class CalcData_Big2_Entry_Round
{
    public int i_1 = -1, i_2 = -1, i_3 = -1, i_4 = -1;

    public int[] Cards => [i_1, i_2, i_3, i_4];

    /// <param name="cards">The cards of each seat that is taken.</param>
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

    /// <summary>The lowest faan that score, and the highest that count.</summary>
    public int min_f, max_f;

    /// <summary>
    /// The players who pay for a discard. 0: only the discarder. 1: the discarder pays half, the others a quarter each.
    /// </summary>
    public int mode;

    /// <summary>The index of the points table, and the index of the stake.</summary>
    public int mul, max_p;

    /// <summary>
    /// Whether the players use their own points.
    /// They are in <see cref="custom_p"/>, for 1 to 13 faan. 0 means the calculated value.
    /// </summary>
    public bool custom;

    public List<string> playerNames = [];
    public List<float> custom_p = [];
    public List<CalcData_MJ_Entry_Round> rounds = [];
}

/// <summary>One winning hand.</summary>
public sealed class CalcData_MJ_Entry_Round
{
    public int f;

    /// <summary>Whether the winner drew the tile, and whether one player pays for everybody.</summary>
    public bool tm, btm;

    /// <summary>The seats of winner and payer, from 0.</summary>
    public int i_from, i_to;
}
