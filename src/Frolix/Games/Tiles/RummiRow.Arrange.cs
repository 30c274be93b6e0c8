namespace Frolix.Games.Tiles;

partial class Rummi
{
    /// <summary>Making room in a row: between two sets a cell stays free.</summary>
    partial class RummiRow
    {
        /// <summary>The sets that stay when the change is made.</summary>
        IEnumerable<RummiSet> KeptSets(RummiUpdatePrompt prompt) =>
            sets.Where(set => set != prompt.replace && set != prompt.replace2 && set != prompt.self);

        IEnumerable<RummiSet> LeftOf(RummiUpdatePrompt prompt) => KeptSets(prompt).Where(set => set.x <= prompt.self.x);

        IEnumerable<RummiSet> RightOf(RummiUpdatePrompt prompt) => KeptSets(prompt).Where(set => set.x > prompt.self.x);

        static IEnumerable<RummiSet> WithoutNulls(params IEnumerable<RummiSet?> pieces) => pieces.OfType<RummiSet>();

        static int CellCountFor(IEnumerable<RummiSet> pieces) => pieces.Sum(piece => piece.length + 1) - 1;

        /// <summary>The cells that all pieces need.</summary>
        public int GetRequiredSpaces(RummiUpdatePrompt prompt) =>
            CellCountFor([.. KeptSets(prompt), .. WithoutNulls(prompt.left, prompt.self, prompt.right)]);

        /// <summary>The same up to the end of the dropped tile's set.</summary>
        public int GetRequiredSpacesLeft(RummiUpdatePrompt prompt) =>
            CellCountFor([.. LeftOf(prompt), .. WithoutNulls(prompt.left, prompt.self)]);

        /// <summary>The same from its start.</summary>
        public int GetRequiredSpacesRight(RummiUpdatePrompt prompt) =>
            CellCountFor([.. RightOf(prompt), .. WithoutNulls(prompt.right, prompt.self)]);

        /// <summary>Everything finds room while the dropped tile's set stays where it is.</summary>
        public bool CanRearrangeFromSelf(int minX, int maxX, RummiUpdatePrompt prompt) =>
            GetRequiredSpacesLeft(prompt) <= prompt.self.lastX - minX + 1
            && GetRequiredSpacesRight(prompt) <= maxX - prompt.self.x + 1;

        /// <summary>Everything finds room in the row at all.</summary>
        public bool CanRearrangeFromEdge(int minX, int maxX, RummiUpdatePrompt prompt) =>
            GetRequiredSpaces(prompt) <= maxX - minX + 1;

        /// <summary>Makes the change. The others move aside only as far as they must.</summary>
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

        /// <summary>Makes the change where the dropped tile's set can't stay: packs the row from the edge that moves it less.</summary>
        public void RearrangeFromEdge(int minX, int maxX, RummiUpdatePrompt prompt)
        {
            Sort();
            var (left, right) = EdgeCosts(minX, maxX, prompt);
            foreach (var (set, x) in right < left ? PackFromRight(maxX, prompt) : PackFromLeft(minX, prompt))
                set.x = x;
            Apply(prompt);
            Confine(minX, maxX);
        }

        /// <summary>What it costs to pack the row from its left and from its right edge.</summary>
        public (int Left, int Right) EdgeCosts(int minX, int maxX, RummiUpdatePrompt prompt) =>
            (Cost(PackFromLeft(minX, prompt), prompt.self), Cost(PackFromRight(maxX, prompt), prompt.self));

        /// <summary>How far the sets move. The dropped tile's own counts more than all others.</summary>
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

        /// <summary>Brings back what was pushed over an edge; there is room for all.</summary>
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
        /// Makes the change but for the dropped tile's set itself, for which the row has no room yet.
        /// What is left of it comes back.
        /// </summary>
        public RummiUpdatePrompt ReplaceWithPromptExceptSelf(RummiUpdatePrompt prompt)
        {
            var self = prompt.self;
            sets.RemoveAll(set => set == prompt.replace || set == prompt.replace2);

            // On their side of it; the gaps follow.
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

        /// <summary>Where another set could lie in this row.</summary>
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

    /// <summary>So many free cells from a column on.</summary>
    public readonly record struct RummiFreeSpace(int x, int y, int length)
    {
        /// <summary>How many columns a set has to move to lie in it.</summary>
        public int ColumnOffsetFor(RummiSet set)
        {
            var right = Math.Max(0, x - set.x);
            var left = Math.Max(0, set.x + set.length - x - length);
            return left > right ? -left : right;
        }
    }

    /// <summary>A set that makes room by going to another row.</summary>
    public readonly record struct RummiMovement(RummiSet set, int toX, int toY)
    {
        /// <summary>
        /// To the free cells that are nearest in both directions; of equal ones to the later ones.
        /// Null when there is no room for it.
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
