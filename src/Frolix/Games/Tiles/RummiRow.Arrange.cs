namespace Frolix.Games.Tiles;

partial class Rummi
{
    /// <summary>Makes room in a row. There is always a free cell between two sets.</summary>
    partial class RummiRow
    {
        /// <summary>The sets that the change doesn't replace.</summary>
        IEnumerable<RummiSet> KeptSets(RummiUpdatePrompt prompt) =>
            sets.Where(set => set != prompt.replace && set != prompt.replace2 && set != prompt.self);

        IEnumerable<RummiSet> LeftOf(RummiUpdatePrompt prompt) => KeptSets(prompt).Where(set => set.x <= prompt.self.x);

        IEnumerable<RummiSet> RightOf(RummiUpdatePrompt prompt) => KeptSets(prompt).Where(set => set.x > prompt.self.x);

        static IEnumerable<RummiSet> WithoutNulls(params IEnumerable<RummiSet?> pieces) => pieces.OfType<RummiSet>();

        static int CellCountFor(IEnumerable<RummiSet> pieces) => pieces.Sum(piece => piece.length + 1) - 1;

        /// <summary>How many cells the row needs after the change.</summary>
        public int GetRequiredSpaces(RummiUpdatePrompt prompt) =>
            CellCountFor([.. KeptSets(prompt), .. WithoutNulls(prompt.left, prompt.self, prompt.right)]);

        /// <summary>How many cells are needed from the row's start to the end of the dropped tile's set.</summary>
        public int GetRequiredSpacesLeft(RummiUpdatePrompt prompt) =>
            CellCountFor([.. LeftOf(prompt), .. WithoutNulls(prompt.left, prompt.self)]);

        /// <summary>How many cells are needed from the start of the dropped tile's set to the row's end.</summary>
        public int GetRequiredSpacesRight(RummiUpdatePrompt prompt) =>
            CellCountFor([.. RightOf(prompt), .. WithoutNulls(prompt.right, prompt.self)]);

        /// <summary>Whether all sets fit if the dropped tile's set stays where it is.</summary>
        public bool CanRearrangeFromSelf(int minX, int maxX, RummiUpdatePrompt prompt) =>
            GetRequiredSpacesLeft(prompt) <= prompt.self.lastX - minX + 1
            && GetRequiredSpacesRight(prompt) <= maxX - prompt.self.x + 1;

        /// <summary>Whether all sets fit into the row.</summary>
        public bool CanRearrangeFromEdge(int minX, int maxX, RummiUpdatePrompt prompt) =>
            GetRequiredSpaces(prompt) <= maxX - minX + 1;

        /// <summary>Makes the change. The other sets move only as far as necessary.</summary>
        public void RearrangeFromSelf(RummiUpdatePrompt prompt)
        {
            Sort();
            var self = prompt.self;
            var end = self.lastX + 1;
            if (prompt.right is { } right)
            {
                right.x = end + 1;
                end = right.x + right.length;
            }
            foreach (var set in RightOf(prompt))
            {
                set.x = Math.Max(set.x, end + 1);
                end = set.x + set.length;
            }

            var start = self.x;
            if (prompt.left is { } left)
            {
                left.x = start - left.length - 1;
                start = left.x;
            }
            foreach (var set in LeftOf(prompt).Reverse())
            {
                set.x = Math.Min(set.x, start - set.length - 1);
                start = set.x;
            }

            Apply(prompt);
        }

        /// <summary>
        /// Makes the change if the dropped tile's set can't stay where it is.
        /// Packs the row from the edge that moves the sets less.
        /// </summary>
        public void RearrangeFromEdge(int minX, int maxX, RummiUpdatePrompt prompt)
        {
            Sort();
            var (left, right) = EdgeCosts(minX, maxX, prompt);
            foreach (var (set, x) in right < left ? PackFromRight(maxX, prompt) : PackFromLeft(minX, prompt))
                set.x = x;
            Apply(prompt);
            Confine(minX, maxX);
        }

        /// <summary>How far the sets move if the row is packed from the left and from the right edge.</summary>
        public (int Left, int Right) EdgeCosts(int minX, int maxX, RummiUpdatePrompt prompt) =>
            (Cost(PackFromLeft(minX, prompt), prompt.self), Cost(PackFromRight(maxX, prompt), prompt.self));

        /// <summary>How far the sets move in total. The dropped tile's set counts 1000 times.</summary>
        static int Cost(List<(RummiSet Set, int X)> places, RummiSet self) =>
            places.Sum(place => Math.Abs(place.X - place.Set.x) * (place.Set == self ? 1000 : 1));

        List<(RummiSet Set, int X)> PackFromLeft(int minX, RummiUpdatePrompt prompt)
        {
            List<(RummiSet, int)> places = [];
            var next = minX;
            foreach (var set in (RummiSet[])[.. LeftOf(prompt), .. WithoutNulls(prompt.left, prompt.self, prompt.right)])
                Put(set, next);
            foreach (var set in RightOf(prompt))
                Put(set, Math.Max(next, set.x));
            return places;

            void Put(RummiSet set, int x)
            {
                places.Add((set, x));
                next = x + set.length + 1;
            }
        }

        List<(RummiSet Set, int X)> PackFromRight(int maxX, RummiUpdatePrompt prompt)
        {
            List<(RummiSet, int)> places = [];
            var last = maxX;
            foreach (var set in (RummiSet[])[.. RightOf(prompt).Reverse(), .. WithoutNulls(prompt.right, prompt.self, prompt.left)])
                Put(set, last - set.length + 1);
            foreach (var set in LeftOf(prompt).Reverse())
                Put(set, Math.Min(set.x, last - set.length + 1));
            return places;

            void Put(RummiSet set, int x)
            {
                places.Add((set, x));
                last = x - 2;
            }
        }

        /// <summary>Moves sets back that are beyond an edge. The row is long enough for all of them.</summary>
        void Confine(int minX, int maxX)
        {
            foreach (var set in sets)
            {
                set.x = Math.Max(set.x, minX);
                minX = set.x + set.length + 1;
            }
            foreach (var set in Enumerable.Reverse(sets))
            {
                set.x = Math.Min(set.x, maxX - set.length + 1);
                maxX = set.x - 2;
            }
        }

        void Apply(RummiUpdatePrompt prompt)
        {
            sets.RemoveAll(set => set == prompt.replace || set == prompt.replace2);
            sets.AddRange(WithoutNulls(prompt.left, prompt.self, prompt.right));
            Sort();
        }

        /// <summary>
        /// Makes the change without the dropped tile's set, for which the row isn't long enough yet.
        /// Returns the rest of the change.
        /// </summary>
        public RummiUpdatePrompt ReplaceWithPromptExceptSelf(RummiUpdatePrompt prompt)
        {
            var self = prompt.self;
            sets.RemoveAll(set => set == prompt.replace || set == prompt.replace2);

            // Both sets only have to be on the correct side. The gaps are added later.
            if (prompt.left is { } left)
            {
                left.x = Math.Min(left.x, self.x - 1);
                sets.Add(left);
            }
            if (prompt.right is { } right)
            {
                right.x = Math.Max(right.x, self.lastX + 1);
                sets.Add(right);
            }
            Sort();
            return new(self);
        }

        /// <summary>The free cells of this row that another set could use.</summary>
        public IEnumerable<RummiFreeSpace> GetFreeSpaces(int minX, int maxX)
        {
            var start = minX;
            foreach (var set in sets)
            {
                if (set.x - start - 1 > 0)
                    yield return new(start, y, set.x - start - 1);
                start = set.lastX + 2;
            }
            if (start <= maxX)
                yield return new(start, y, maxX - start + 1);
        }
    }

    /// <summary>Free cells in a row, from column <c>x</c> on.</summary>
    public readonly record struct RummiFreeSpace(int x, int y, int length)
    {
        /// <summary>How many columns a set has to move to fit into these cells. Negative to the left.</summary>
        public int ColumnOffsetFor(RummiSet set)
        {
            var right = Math.Max(0, x - set.x);
            var left = Math.Max(0, set.x + set.length - x - length);
            return left > right ? -left : right;
        }
    }

    /// <summary>The move of a set to another row, to make room.</summary>
    public readonly record struct RummiMovement(RummiSet set, int toX, int toY)
    {
        /// <summary>
        /// The move to free cells near the set. Cells replace the earlier choice
        /// if they are no farther away, neither in columns nor in rows. Null if the set fits nowhere.
        /// </summary>
        public static RummiMovement? GetShortest(RummiSet set, IEnumerable<RummiFreeSpace> spaces)
        {
            int bestX = int.MaxValue, bestY = int.MaxValue;
            RummiMovement? best = null;
            foreach (var space in spaces.Where(space => space.length >= set.length))
            {
                var x = space.ColumnOffsetFor(set);
                var y = space.y - set.y;
                if (Math.Abs(x) > bestX || Math.Abs(y) > bestY)
                    continue;
                bestX = Math.Abs(x);
                bestY = Math.Abs(y);
                best = new(set, set.x + x, space.y);
            }
            return best;
        }
    }
}
