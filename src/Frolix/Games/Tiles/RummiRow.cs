namespace Frolix.Games.Tiles;

partial class Rummi
{
    /// <summary>Tiles that lie side by side, whether they belong together or not.</summary>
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

    /// <summary>What a dropped tile does to its row: one set, in which it lies then, comes in the place of none, one or two.</summary>
    /// <param name="left">What has to lie left of it.</param>
    /// <param name="right">What has to lie right of it.</param>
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
            // In place, but stable.
            RummiSet[] order = [.. sets.OrderBy(set => set.x)];
            sets.Clear();
            sets.AddRange(order);
        }

        /// <summary>Takes a tile out. A group closes up behind it, a run falls apart.</summary>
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
