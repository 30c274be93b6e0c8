namespace Frolix.Games.Tiles;

/// <summary>
/// The arrangement of a hand on the rack: two rows of slots, with 0 for an empty slot.
/// Only the player changes the order. A tile that returns from the board gets its old slot if that is still empty.
/// </summary>
public sealed class RummiSlots
{
    const int MinSlotsPerRow = 10, MinSetLength = 3;

    readonly Dictionary<int, int> previousSlots = [];
    List<int> slots = [.. new int[2 * MinSlotsPerRow]];

    public IReadOnlyList<int> Slots => slots;

    /// <summary>How many slots a row has. The upper row comes first.</summary>
    public int SlotsPerRow => slots.Count / 2;

    /// <summary>Removes tiles that are no longer in the hand, and finds slots for new ones.</summary>
    public void UpdateArrangement(IReadOnlyCollection<int> hand)
    {
        for (var i = 0; i < slots.Count; i++)
            if (slots[i] != 0 && !hand.Contains(slots[i]))
            {
                previousSlots[slots[i]] = i;
                slots[i] = 0;
            }

        foreach (var id in hand)
            if (!slots.Contains(id))
            {
                var isFree = previousSlots.TryGetValue(id, out var previousSlot)
                    && previousSlot < slots.Count
                    && slots[previousSlot] == 0;
                Put(id, isFree ? previousSlot : slots.IndexOf(0));
            }
    }

    /// <summary>Fills the rack for a new game.</summary>
    public void Reset(IEnumerable<int> hand)
    {
        previousSlots.Clear();
        Fill([.. hand]);
    }

    /// <summary>Adds a tile to the nearest empty slot.</summary>
    public void Add(int id, int slot) =>
        Put(id, Enumerable.Range(0, slots.Count).Where(i => slots[i] == 0).OrderBy(i => Math.Abs(i - slot)).FirstOrDefault(-1));

    void Put(int id, int slot)
    {
        if (slot >= 0)
        {
            slots[slot] = id;
            return;
        }
        // Both rows grow by a slot, so that all other tiles keep their columns.
        slots.Insert(SlotsPerRow, id);
        slots.Add(0);
    }

    /// <summary>
    /// Moves a tile to this slot and swaps it with the tile there. False if the tile is already in this slot.
    /// </summary>
    public bool Swap(int id, int slot)
    {
        var from = slots.IndexOf(id);
        if (from < 0 || from == slot || slot < 0 || slot >= slots.Count)
            return false;
        (slots[from], slots[slot]) = (slots[slot], id);
        return true;
    }

    /// <summary>Puts groups together: tiles with the same number.</summary>
    public void SortByStack() => Sort(
        id => (Rummi.Value(id), (int)Rummi.Color(id)),
        (last, next) => Rummi.Value(next) == Rummi.Value(last) && Rummi.Color(next) != Rummi.Color(last));

    /// <summary>Puts runs together: consecutive numbers in one colour.</summary>
    public void SortBySequence() => Sort(
        id => ((int)Rummi.Color(id), Rummi.Value(id)),
        (last, next) => Rummi.Value(next) == Rummi.Value(last) + 1 && Rummi.Color(next) == Rummi.Color(last));

    /// <summary>
    /// Complete sets come first, each followed by an empty slot.
    /// Then come the jokers, and then the other tiles in order.
    /// </summary>
    void Sort(Func<int, (int, int)> order, Func<int, int, bool> follows)
    {
        List<int> sorted = [];
        List<int> rest = [.. slots.Where(id => id != 0).OrderByDescending(Rummi.IsJoker).ThenBy(order)];
        var i = 0;
        while (i < rest.Count)
        {
            List<int> set = [rest[i]];
            foreach (var next in rest.Skip(i + 1))
                if (follows(set[^1], next))
                    set.Add(next);
            if (set.Count < MinSetLength)
            {
                i++;
                continue;
            }
            sorted.AddRange([.. set, 0]);
            rest.RemoveAll(set.Contains);
        }

        sorted.AddRange(rest);
        if (sorted is [.., 0])
            sorted.RemoveAt(sorted.Count - 1);

        var perRow = SlotsPerRowFor(sorted.Count);
        if (sorted.Count > perRow && sorted[perRow] == 0)
            sorted.RemoveAt(perRow);
        Fill(sorted);
    }

    static int SlotsPerRowFor(int count) => Math.Max(MinSlotsPerRow, (count + 1) / 2);

    void Fill(List<int> tiles) => slots = [.. tiles, .. new int[2 * SlotsPerRowFor(tiles.Count) - tiles.Count]];
}
