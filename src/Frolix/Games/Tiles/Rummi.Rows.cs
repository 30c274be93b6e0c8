using Frolix.Room;

namespace Frolix.Games.Tiles;

partial class Rummi
{
    /// <summary>Replaces the board's tiles by those of the rows.</summary>
    public static void UpdateBoard(this RummiBoardData board, IEnumerable<RummiRow> rows) =>
        board.tiles =
        [
            .. from set in ToSets(rows)
               from tile in set.ids.Index()
               select new RummiTileData { id = tile.Item, x = set.x + tile.Index, y = set.y },
        ];

    /// <summary>The board's rows from the top. Tiles that lie side by side are in one set.</summary>
    public static List<RummiRow> ToRows(RummiBoardData board)
    {
        List<RummiRow> rows = [];
        for (var y = board.maxY; y >= board.minY; y--)
        {
            var row = new RummiRow(y);
            rows.Add(row);
            var tiles = board.tiles.Where(tile => tile.y == y && tile.x >= board.minX && tile.x <= board.maxX);
            foreach (var tile in tiles.OrderBy(tile => tile.x))
            {
                if (row.sets is [.., var last] && last.lastX + 1 == tile.x)
                    last.ids.Add(tile.id);
                else
                    row.sets.Add(new(tile.x, y, tile.id));
            }
        }
        return rows;
    }

    public static List<RummiSet> ToSets(IEnumerable<RummiRow> rows) => [.. rows.SelectMany(row => row.sets)];

    /// <summary>Whether all tiles are in valid sets of three or more.</summary>
    /// <param name="wrong">The sets that aren't valid.</param>
    public static bool IsBoardValid(RummiBoardData board, out List<RummiSet> wrong)
    {
        wrong = ToSets(ToRows(board)).FindAll(set => set.length < 3 || !Fits(set.ids));
        return wrong.Count == 0;
    }
}
