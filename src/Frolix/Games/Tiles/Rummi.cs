using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>
/// The model of the tile game: what a tile is, which tiles make a set, and what they are worth.
/// A tile is its id. Those from 1 on run through the numbers 1 to 13 in each of four colours,
/// and again for each further copy; negative ids are jokers.
/// </summary>
public static partial class Rummi
{
    public const int MaxNumber = 13;

    /// <summary>What a joker in the hand is worth.</summary>
    const int JokerValue = 30;

    /// <summary>What a player's first play must be worth.</summary>
    const int MinFirstMeldValue = 30;

    public enum RummiColor { BLACK, RED, BLUE, YELLOW }

    /// <summary>
    /// What a row of tiles is: VALID both a group and a run, as a lone tile;
    /// STACK one number in different colours; SEQUENTIAL a run.
    /// </summary>
    public enum RummiSetType { UNKNOWN, VALID, STACK, SEQUENTIAL, INVALID }

    public static bool IsJoker(int id) => id < 0;

    public static int Value(int id) => IsJoker(id) ? JokerValue : (id - 1) % MaxNumber + 1;

    public static RummiColor Color(int id) => (RummiColor)(IsJoker(id) ? -id % 2 : (id - 1) / MaxNumber % 4);

    /// <summary>
    /// Numbers that follow one another in one colour; jokers stand for what is missing, but for nothing below 1 or above 13.
    /// </summary>
    public static bool IsSequential(IReadOnlyList<int> ids)
    {
        var first = IndexOfFirstNumber(ids);
        if (first < 0)
            return true;
        var start = Value(ids[first]) - first;
        if (start < 1 || start + ids.Count - 1 > MaxNumber)
            return false;

        for (var i = first; i < ids.Count; i++)
            if (!IsJoker(ids[i]) && (Value(ids[i]) != start + i || Color(ids[i]) != Color(ids[first])))
                return false;
        return true;
    }

    /// <summary>One number in at most four different colours; jokers stand for the colours that are missing.</summary>
    public static bool IsStack(IReadOnlyList<int> ids)
    {
        if (ids.Count > 4)
            return false;
        int value = 0, colours = 0;
        foreach (var id in ids)
        {
            if (IsJoker(id))
                continue;
            var colour = 1 << (int)Color(id);
            if (value != 0 && Value(id) != value)
                return false;
            if ((colours & colour) != 0)
                return false;
            value = Value(id);
            colours |= colour;
        }
        return true;
    }

    public static RummiSetType TypeOfSet(IReadOnlyList<int> ids)
    {
        if (ids.Count == 1)
            return RummiSetType.VALID;
        return (IsSequential(ids), IsStack(ids)) switch
        {
            (true, true) => RummiSetType.VALID,
            (true, false) => RummiSetType.SEQUENTIAL,
            (false, true) => RummiSetType.STACK,
            _ => RummiSetType.INVALID,
        };
    }

    /// <summary>Whether the tiles may lie side by side.</summary>
    static bool Fits(params IReadOnlyList<int> ids) => TypeOfSet(ids) != RummiSetType.INVALID;

    /// <summary>What a hand costs at the end; nothing when there is none.</summary>
    public static int TotalValueInRack(IEnumerable<int>? ids) => ids?.Sum(Value) ?? 0;

    /// <summary>What these tiles are worth on the table, where a joker counts what it stands for.</summary>
    public static int TotalValueInBoard(IEnumerable<int> ids, IReadOnlyList<RummiSet> sets) =>
        ids.Sum(id => !IsJoker(id) ? Value(id)
            : sets.FirstOrDefault(set => set.ids.Contains(id)) is { } set ? ValueOfJokerInBoard(id, set)
            : 0);

    /// <summary>No set mixes these tiles with others.</summary>
    public static bool IsInitialMeld(RummiBoardData board, IReadOnlyCollection<int> ownTiles) =>
        ToSets(ToRows(board)).TrueForAll(set => set.ids.TrueForAll(ownTiles.Contains) || !set.ids.Exists(ownTiles.Contains));

    /// <summary>These tiles are worth enough where they lie.</summary>
    public static bool IsWorthFirstMeld(RummiBoardData board, IReadOnlyCollection<int> ownTiles) =>
        TotalValueInBoard(ownTiles, ToSets(ToRows(board))) >= MinFirstMeldValue;

    /// <summary>The number that a joker stands for; 0 where that can't be told.</summary>
    public static int ValueOfJokerInBoard(int id, RummiSet set)
    {
        var first = IndexOfFirstNumber(set.ids);
        if (first < 0)
            return 0;
        return TypeOfSet(set.ids) switch
        {
            RummiSetType.VALID or RummiSetType.STACK => Value(set.ids[first]),
            RummiSetType.SEQUENTIAL => Value(set.ids[first]) + set.ids.IndexOf(id) - first,
            _ => 0,
        };
    }

    /// <summary>The place of the first tile that is no joker; -1 without one.</summary>
    static int IndexOfFirstNumber(IReadOnlyList<int> ids)
    {
        for (var i = 0; i < ids.Count; i++)
            if (!IsJoker(ids[i]))
                return i;
        return -1;
    }
}
