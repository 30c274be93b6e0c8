namespace Frolix.Games.Tiles;

partial class Rummi
{
    /// <summary>One tile on the board.</summary>
    public sealed class RummiTileData
    {
        public int id;

        /// <summary>Column and row; they grow to the right and upwards.</summary>
        public int x, y;
    }

    /// <summary>The board that all players share. The bounds are the outermost columns and rows in use.</summary>
    public sealed class RummiBoardData
    {
        public int minX = 2, maxX = 13, minY = 1, maxY = 4;
        public List<RummiTileData> tiles = [];

        /// <summary>Tiles that are marked as new; null for none.</summary>
        public List<int>? highlighted;

        public int width => maxX - minX + 1;

        public int height => maxY - minY + 1;

        /// <summary>Whether the board has a size that it can grow to, and each tile a cell of its own on it.</summary>
        public bool IsSound => HasSize && tiles.TrueForAll(tile => tile.x >= minX && tile.x <= maxX && tile.y >= minY && tile.y <= maxY)
            && tiles.DistinctBy(tile => (tile.x, tile.y)).Count() == tiles.Count;

        /// <summary>Seven rows for 160 tiles need fewer columns than this.</summary>
        public bool HasSize => minX is >= -40 and <= 2 && maxX is >= 13 and <= 17 && minY is 0 or 1 && maxY is >= 4 and < MostRows;

        public RummiTileData? Get(int id) => tiles.Find(tile => tile.id == id);

        public RummiTileData? Get(int x, int y) => tiles.Find(tile => tile.x == x && tile.y == y);

        public bool Contains(int id) => Get(id) != null;

        public bool HasSameTiles(RummiBoardData other) =>
            tiles.Count == other.tiles.Count && tiles.Select(tile => (tile.id, tile.x, tile.y)).ToHashSet().SetEquals(other.tiles.Select(tile => (tile.id, tile.x, tile.y)));

        /// <summary>In ascending order.</summary>
        public List<int> IDs() => [.. tiles.Select(tile => tile.id).Order()];

        /// <summary>Lays the tiles as the rows have them.</summary>
        public void UpdateBoard(IEnumerable<RummiRow> rows) =>
            tiles = [.. from set in ToSets(rows) from tile in set.ids.Index() select new RummiTileData { id = tile.Item, x = set.x + tile.Index, y = set.y }];
    }

    /// <summary>The rows from the top, each with what lies side by side in it.</summary>
    public static List<RummiRow> ToRows(RummiBoardData board)
    {
        List<RummiRow> rows = [];
        for (var y = board.maxY; y >= board.minY; y--)
        {
            var row = new RummiRow(y);
            rows.Add(row);
            foreach (var tile in board.tiles.Where(tile => tile.y == y && tile.x >= board.minX && tile.x <= board.maxX).OrderBy(tile => tile.x))
                if (row.sets is [.., var last] && last.lastX + 1 == tile.x)
                    last.ids.Add(tile.id);
                else
                    row.sets.Add(new(tile.x, y, tile.id));
        }
        return rows;
    }

    public static List<RummiSet> ToSets(IEnumerable<RummiRow> rows) => [.. rows.SelectMany(row => row.sets)];

    /// <summary>Whether everything lies in sets of three or more.</summary>
    /// <param name="wrong">What doesn't.</param>
    public static bool IsBoardValid(RummiBoardData board, out List<RummiSet> wrong)
    {
        wrong = ToSets(ToRows(board)).FindAll(set => set.length < 3 || !Fits(set.ids));
        return wrong.Count == 0;
    }
}
