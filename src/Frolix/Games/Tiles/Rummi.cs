using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>
/// The model of the tile game: the tiles, which of them make a set, and their points. A tile is represented by its id.
/// Ids from 1 on count through the numbers 1 to 13 in each of the four colours, and then again for each further copy.
/// Negative ids are jokers.
/// </summary>
public static partial class Rummi
{
    public const int MaxNumber = 13;

    /// <summary>The points for a joker in the hand.</summary>
    const int JokerValue = 30;

    /// <summary>The minimum points for a player's first play.</summary>
    const int MinFirstMeldValue = 30;

    public enum RummiColor { BLACK, RED, BLUE, YELLOW }

    /// <summary>
    /// The kind of a set. SEQUENTIAL is a run, and STACK is a group, which has one number in different colours.
    /// VALID is both, for example a single tile.
    /// </summary>
    public enum RummiSetType { UNKNOWN, VALID, STACK, SEQUENTIAL, INVALID }

    public static bool IsJoker(int id) => id < 0;

    public static int Value(int id) => IsJoker(id) ? JokerValue : (id - 1) % MaxNumber + 1;

    public static RummiColor Color(int id) => (RummiColor)(IsJoker(id) ? -id % 2 : (id - 1) / MaxNumber % 4);

    /// <summary>
    /// Whether the tiles are a run: consecutive numbers in one colour.
    /// Jokers replace missing numbers, but none below 1 or above 13.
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

    /// <summary>
    /// Whether the tiles are a group: one number in up to four different colours. Jokers replace missing colours.
    /// </summary>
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

    /// <summary>Whether the tiles can be side by side, as a set or a part of one.</summary>
    static bool Fits(params IReadOnlyList<int> ids) => TypeOfSet(ids) != RummiSetType.INVALID;

    /// <summary>The points for the tiles that are left in a hand; 0 for null.</summary>
    public static int TotalValueInRack(IEnumerable<int>? ids) => ids?.Sum(Value) ?? 0;

    /// <summary>The points for these tiles on the board. A joker counts like the tile that it replaces.</summary>
    public static int TotalValueInBoard(IEnumerable<int> ids, IReadOnlyList<RummiSet> sets) =>
        ids.Sum(id => !IsJoker(id) ? Value(id)
            : sets.FirstOrDefault(set => set.ids.Contains(id)) is { } set ? ValueOfJokerInBoard(id, set)
            : 0);

    /// <summary>Whether no set mixes these tiles with others. This is necessary for a player's first play.</summary>
    public static bool IsInitialMeld(RummiBoardData board, IReadOnlyCollection<int> ownTiles) =>
        ToSets(ToRows(board)).TrueForAll(set => set.ids.TrueForAll(ownTiles.Contains) || !set.ids.Exists(ownTiles.Contains));

    /// <summary>Whether these tiles have enough points for a player's first play.</summary>
    public static bool IsWorthFirstMeld(RummiBoardData board, IReadOnlyCollection<int> ownTiles) =>
        TotalValueInBoard(ownTiles, ToSets(ToRows(board))) >= MinFirstMeldValue;

    /// <summary>The number that a joker replaces; 0 if the set isn't valid or has only jokers.</summary>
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

    /// <summary>The index of the first tile that isn't a joker; -1 if there is none.</summary>
    static int IndexOfFirstNumber(IReadOnlyList<int> ids)
    {
        for (var i = 0; i < ids.Count; i++)
            if (!IsJoker(ids[i]))
                return i;
        return -1;
    }
}
