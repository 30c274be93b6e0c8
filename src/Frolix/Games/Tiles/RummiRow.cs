namespace Frolix.Games.Tiles;

partial class Rummi
{
    /// <summary>Tiles that lie side by side. They needn't be a valid set.</summary>
    public sealed class RummiSet(int x, int y, params IEnumerable<int> ids)
    {
        /// <summary>From left to right.</summary>
        public readonly List<int> ids = [.. ids];

        /// <summary>The column of the first tile, and the row.</summary>
        public int x = x, y = y;

        public int length => ids.Count;

        public int lastX => x + length - 1;

        public bool WithinSet(int column) => x <= column && column <= lastX;

        /// <summary>The middle column belongs to both halves.</summary>
        public bool WithinFirstHalf(int column) => x <= column && column <= (x + lastX) / 2;

        public bool WithinSecondHalf(int column) => (x + lastX) / 2 <= column && column <= lastX;
    }

    /// <summary>
    /// The change to a row when a tile is dropped on it. The new set contains the tile and replaces up to two old ones.
    /// </summary>
    /// <param name="left">An old set, or a part of it, that must be at the left of the new set.</param>
    /// <param name="right">An old set, or a part of it, that must be at the right of the new set.</param>
    public sealed record RummiUpdatePrompt(
        RummiSet self,
        RummiSet? replace = null, RummiSet? replace2 = null,
        RummiSet? left = null, RummiSet? right = null);

    /// <summary>A row of the board with its sets from left to right.</summary>
    public sealed partial class RummiRow(int y)
    {
        public readonly List<RummiSet> sets = [];

        public int y { get; private set; } = y;

        public void SetY(int row)
        {
            y = row;
            foreach (var set in sets)
                set.y = row;
        }

        public void Sort()
        {
            // Keeps the list object, and the order of sets in the same column.
            RummiSet[] order = [.. sets.OrderBy(set => set.x)];
            sets.Clear();
            sets.AddRange(order);
        }

        /// <summary>Removes a tile. A group closes the gap, and a run is split.</summary>
        public void Remove(int id)
        {
            var set = sets.Find(set => set.ids.Contains(id));
            if (set == null)
                return;
            var i = set.ids.IndexOf(id);
            if (i > 0 && IsStack(set.ids))
            {
                set.ids.RemoveAt(i);
                return;
            }

            sets.Remove(set);
            if (i > 0)
                sets.Add(new(set.x, y, set.ids.Take(i)));
            if (i < set.length - 1)
                sets.Add(new(set.x + i + 1, y, set.ids.Skip(i + 1)));
            Sort();
        }
    }
}
