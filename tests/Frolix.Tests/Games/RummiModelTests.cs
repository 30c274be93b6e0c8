using Frolix.Framework;
using Frolix.Games.Tiles;
using Frolix.Room;
using static Frolix.Games.Tiles.Rummi;

namespace Frolix.Tests.Games;

/// <summary>
/// Tiles are written as colour and number: K is black, R red, B blue, Y yellow.
/// A ' after the number means the second copy. J and J2 are the jokers.
/// </summary>
public class RummiModelTests
{
    [Theory]
    [InlineData("J B2 B3", RummiSetType.SEQUENTIAL)]
    [InlineData("J B1 B2", RummiSetType.INVALID)]
    [InlineData("K12 K13 J", RummiSetType.INVALID)]
    [InlineData("J K12 K13", RummiSetType.SEQUENTIAL)]
    [InlineData("K3 J K5 K6 K7", RummiSetType.SEQUENTIAL)]
    [InlineData("R5 J J2", RummiSetType.VALID)]
    [InlineData("R5", RummiSetType.VALID)]
    [InlineData("J J2", RummiSetType.VALID)]
    [InlineData("R7 R7'", RummiSetType.INVALID)]
    [InlineData("K7 J R7 J2", RummiSetType.STACK)]
    [InlineData("K7 R7 B7 Y7 J", RummiSetType.INVALID)]
    [InlineData("K3 R4 K5", RummiSetType.INVALID)]
    public void The_type_of_a_set_is_recognised(string tiles, RummiSetType type) => Assert.Equal(type, TypeOfSet(Ids(tiles)));

    [Theory]
    [InlineData("J B5 B6", "J", 4)]
    [InlineData("J K9 R9", "J K9", 18)]
    [InlineData("J", "J", 0)]
    [InlineData("K9 R9 B9", "J R9 K13", 22)]
    public void A_joker_on_the_table_counts_as_the_tile_that_it_replaces(string set, string tiles, int value) =>
        Assert.Equal(value, TotalValueInBoard(Ids(tiles), [new RummiSet(3, 1, Ids(set))]));

    [Fact]
    public void A_joker_in_the_hand_counts_thirty_points() =>
        Assert.Equal((43, 0), (TotalValueInRack(Ids("K13 J")), TotalValueInRack(null)));

    [Theory]
    [InlineData("K4 K5 K6 . R9 B9 Y9", "")]
    [InlineData("K4 K5 . . R9 B9 Y9", "K4 K5")]
    [InlineData("K4 K5 R6 R7", "K4 K5 R6 R7")]
    public void Only_the_invalid_sets_of_a_board_are_reported(string row, string invalidTiles)
    {
        Assert.Equal(invalidTiles.Length == 0, IsBoardValid(Board(row), out var sets));
        Assert.Equal(invalidTiles, string.Join(" ", sets.SelectMany(set => set.ids).Select(Name)));
    }

    /// <summary>
    /// Rows are written from the top, and the first column is 2.
    /// The dropped tile comes from the hand if it isn't on the board.
    /// </summary>
    [Theory]
    // The tile joins a set that it fits, no matter on which tile of the set it is dropped.
    [InlineData(". . . K4 K5 K6", "K3", 6, ". . . . K3 K4 K5 K6")]
    [InlineData(". . . K4 K5 K6", "K7", 7, ". . . K4 K5 K6 K7")]
    [InlineData(". . . K4 K5 K6", "J", 5, ". . . J K4 K5 K6")]
    [InlineData(". . . K4 B4", "R4", 6, ". . K4 R4 B4")]
    [InlineData("K3 K4 . K6 K7", "K5", 4, "K3 K4 K5 K6 K7")]
    [InlineData("K3 K4 . . . . . .", "K5", 4, "K3 K4 K5")]
    // A long run is split in two for a second copy of a tile.
    [InlineData("K1 K2 K3 K4 K5 K6", "K4'", 4, "K1 K2 K3 K4' . K4 K5 K6")]
    // A tile that doesn't fit pushes the set aside, or stands alone with a gap.
    [InlineData(". . . K4 K5 K6", "R5", 6, ". . . . R5 . K4 K5 K6")]
    [InlineData(". . . K4 K5 K6", "R9", 7, ". K4 K5 K6 . R9")]
    [InlineData("K4 K5 K6", "R9", 5, "K4 K5 K6 . R9")]
    [InlineData(". . . . . . . . . K4 K5 K6", "R9", 10, ". . . . . . . R9 . K4 K5 K6")]
    // If a tile is taken from the table, a run keeps the gap and a group closes it.
    [InlineData("K3 K4 K5 . . . . .", "K4", 9, "K3 . K5 . . . . K4")]
    [InlineData("K3 R3 B3 . . . . .", "R3", 9, "K3 B3 . . . . . R3")]
    [InlineData("K3 R3 B3 . . . . .", "K3", 9, ". R3 B3 . . . . K3")]
    public void A_dropped_tile_joins_a_set_that_fits_or_stands_alone(string row, string tile, int x, string expected)
    {
        var board = Board(row);
        Assert.Equal("", BoardOp(board, Ids(tile)[0], x, 4, out _));
        Assert.Equal(expected, Text(board));
    }

    [Fact]
    public void A_full_row_moves_its_farthest_set_to_free_cells_or_the_board_grows()
    {
        var board = Board("K1 K2 K3 . R1 R2 R3 . B1 B2 B3 .", "Y1 Y2 Y3 . . . . . . . . .");
        List<string> log = [];
        BoardOp(board, Ids("Y9")[0], 4, 4, out _, log.Add);
        Assert.Contains("Rearrange from self after movement: 5, 5, False", log);
        Assert.Equal("K1 K2 K3 . Y9 . R1 R2 R3\nY1 Y2 Y3 . . . . . B1 B2 B3", Text(board));

        var fullRow = "K1 K2 K3 . R1 R2 R3 . B1 B2 B3 .";
        board = Board(
            fullRow,
            fullRow.Replace('1', '4').Replace('2', '5').Replace('3', '6'),
            fullRow.Replace('1', '7').Replace('2', '8').Replace('3', '9'),
            "K10 K11 K12 . R10 R11 R12 . B10 B11 B12 .");
        BoardOp(board, Ids("Y9")[0], 7, 4, out _, log.Add);
        Assert.Contains("Expand", log);
        Assert.Equal((1, 15, 0, 4), (board.minX, board.maxX, board.minY, board.maxY));
        Assert.Equal(37, board.tiles.Count);
    }

    [Fact]
    public void A_tile_above_or_below_the_board_uses_an_empty_row_or_adds_one()
    {
        List<string> log = [];
        var board = Board("K1", "R1", "", "B1");
        BoardOp(board, Ids("Y9")[0], 5, 5, out _, log.Add);
        Assert.Equal("(1, 4) . . . Y9\nK1\nR1\nB1", $"{(board.minY, board.maxY)} {Text(board)}");

        BoardOp(board, Ids("Y10")[0], 5, 5, out _);
        BoardOp(board, Ids("Y11")[0], 5, 0, out _, log.Add);
        Assert.Equal(["push down for insert", "expand down for insert"], log.Where(line => line.EndsWith("insert")));
        Assert.Equal((0, 5, 2, 13), (board.minY, board.maxY, board.minX, board.maxX));

        BoardOp(board, Ids("Y12")[0], 9, 6, out _);
        foreach (var (x, y) in new[] { (5, 7), (5, -1), (9, 6) })
            Assert.NotEqual("", BoardOp(board, Ids("Y12")[0], x, y, out _));
        Assert.Equal(7, board.tiles.Count);
    }

    /// <summary>After any move, no tile is lost, covered or outside of the board, and sets stay separate.</summary>
    [Fact]
    public void Random_moves_never_lose_a_tile()
    {
        var random = new Random(5);
        for (var game = 0; game < 300; game++)
        {
            var board = new RummiBoardData();
            List<int> hand = [.. Enumerable.Range(-2, game % 3 == 0 ? 159 : 107).Where(id => id != 0)];
            var tileCount = hand.Count;
            for (var drag = 0; drag < 120; drag++)
            {
                var fromHand = hand.Count > 0 && (board.tiles.Count == 0 || random.Next(10) < 7);
                var id = fromHand ? hand[random.Next(hand.Count)] : board.tiles[random.Next(board.tiles.Count)].id;
                var countBefore = board.tiles.Count;
                var boardAfter = ObjectCopier.Clone(board);
                var x = random.Next(board.minX, board.maxX + 1);
                var y = random.Next(Math.Max(0, board.minY - 1), Math.Min(6, board.maxY + 1) + 1);
                var error = BoardOp(boardAfter, id, x, y, out var rows);
                if (error.Length > 0)
                    continue;

                board = boardAfter;
                if (fromHand)
                    hand.Remove(id);
                Assert.Equal(tileCount, hand.Concat(board.tiles.Select(tile => tile.id)).Distinct().Count());
                Assert.Equal(countBefore + (fromHand ? 1 : 0), board.tiles.DistinctBy(tile => (tile.x, tile.y)).Count());
                Assert.All(board.tiles, tile => Assert.True(
                    tile.x >= board.minX && tile.x <= board.maxX
                    && tile.y >= board.minY && tile.y <= board.maxY
                    && tile.y is >= 0 and <= 6));
                Assert.Equal(ToSets(rows).Count, ToSets(ToRows(board)).Count);
            }
        }
    }

    [Theory]
    [InlineData(false, "R5 K5 B5 K5' Y9", "K5 R5 B5 . K5' Y9")]
    [InlineData(true, "B3 B4 B6 B5 R1", "B3 B4 B5 B6 . R1")]
    [InlineData(true, "R9 J K3", "J K3 R9")]
    public void Sorting_the_rack_puts_complete_sets_first(bool sortsBySequence, string hand, string sorted)
    {
        var rack = new RummiSlots();
        rack.Reset(Ids(hand));
        if (sortsBySequence)
            rack.SortBySequence();
        else
            rack.SortByStack();
        Assert.Equal(sorted, Text(rack));
    }

    [Fact]
    public void Tiles_keep_their_places_on_the_rack_when_the_hand_changes()
    {
        var rack = new RummiSlots();
        List<int> hand = [.. Enumerable.Range(1, 14)];
        rack.Reset(hand);
        Assert.True(rack.Swap(3, 17));
        Assert.False(rack.Swap(3, 17));
        Assert.True(rack.Swap(1, 17));
        Assert.Equal("K3 K2 . K4 K5 K6 K7 K8 K9 K10 K11 K12 K13 R1 . . . K1", Text(rack));

        // A tile that returns from the table gets its old place, and a drawn tile the first free one.
        hand.Remove(5);
        rack.UpdateArrangement(hand);
        rack.UpdateArrangement([.. hand, 20, 5]);
        Assert.Equal("K3 K2 R7 K4 K5 K6 K7 K8 K9 K10 K11 K12 K13 R1 . . . K1", Text(rack));
        rack.Add(30, 12);
        Assert.Equal(30, rack.Slots[14]);

        hand = [.. Enumerable.Range(1, 20)];
        rack.Reset(hand);
        rack.UpdateArrangement([.. hand, 21]);
        Assert.Equal((11, 21, 11), (rack.SlotsPerRow, rack.Slots[10], rack.Slots[11]));
    }

    static string Text(RummiSlots rack) => string.Join(' ', rack.Slots.Select(id => id == 0 ? "." : Name(id))).TrimEnd(' ', '.');

    static int[] Ids(string tiles) => [.. tiles.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(Id)];

    static int Id(string tile) => tile switch
    {
        "J" => -1,
        "J2" => -2,
        _ => "KRBY".IndexOf(tile[0]) * 13 + int.Parse(tile[1..].TrimEnd('\'')) + (tile.EndsWith('\'') ? 52 : 0),
    };

    static string Name(int id) => id switch
    {
        -1 => "J",
        -2 => "J2",
        _ => $"{"KRBY"[(int)Color(id)]}{Value(id)}{(id > 52 ? "'" : "")}",
    };

    static RummiBoardData Board(params string[] rows) => new()
    {
        tiles =
        [
            .. from row in rows.Index()
               from tile in row.Item.Split(' ').Index()
               where tile.Item is not ("." or "")
               select new RummiTileData { id = Id(tile.Item), x = 2 + tile.Index, y = 4 - row.Index },
        ],
    };

    static string Text(RummiBoardData board)
    {
        return string.Join('\n', Enumerable.Range(0, board.height).Select(row => Row(board.maxY - row))).TrimEnd('\n');

        string Row(int y)
        {
            var cells = Enumerable.Range(board.minX, board.width).Select(x => board.Get(x, y) is { } tile ? Name(tile.id) : ".");
            return string.Join(' ', cells).TrimEnd(' ', '.');
        }
    }
}
