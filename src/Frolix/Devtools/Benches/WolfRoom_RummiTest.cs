using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Tiles;
using Frolix.Room;

namespace Frolix.Devtools.Benches;

/// <summary>
/// Creates a Rummy board from a text and drops tiles on it.
/// Logs the sets that the game recognises, and how other tiles move aside. Tiles can also be dealt to the rack.
/// </summary>
sealed class WolfRoom_RummiTest : Component
{
    const float BoardHeight = 370;

    readonly ToolPage page = new(
        "Tile board bench",
        "Rows of tile ids from the top, split by /, with 0 for a free cell. "
        + "Ids 1 to 13 are black, then red, blue and yellow; negative ones are jokers.");

    readonly InputField data, insert, move;
    readonly RummiController controller = new();
    readonly List<int> newTileIds = [.. JUtils.Shuffle([-2, -1, .. Enumerable.Range(1, 52)])];
    readonly Panel table = new() { Anchor = Anchor.FillTop, Height = BoardHeight + 260 };
    double nextTileAt = double.PositiveInfinity;

    WolfRoom_RummiTest()
    {
        data = page.AddField("Board", "1,2,3 / 0,0,0 / 14,15,16");
        insert = page.AddField("Drop: id, column, row", "4, 5, 3");
        move = page.AddField("Or move: from column, row, to column, row");
        page.AddButton("Lay and drop", d_debug);
        page.AddButton("Deal one tile", AddTile);
        page.AddButton("Deal one a second, or stop", () =>
            nextTileAt = double.IsPositiveInfinity(nextTileAt) ? Clocks.Time : double.PositiveInfinity);
    }

    public static StagePanel CreateScreen()
    {
        var bench = new WolfRoom_RummiTest();
        var screen = bench.page.Screen;
        var side = bench.page.LogPanel.Parent!;
        bench.page.LogPanel.Margin = new(0, bench.table.Height + Theme.PanelGap, 0, 0);
        bench.controller.board.Anchor = Anchor.FillTop;
        bench.controller.board.Height = BoardHeight;
        bench.controller.rack.Anchor = Anchor.FillBottom;

        bench.table.Add(bench.controller.board);
        bench.table.Add(bench.controller.rack);
        side.Add(bench.table);

        bench.controller.GetPilePosition = bench.controller.GetOpponentPosition =
            () => bench.table.ToWorld(new Vector2(0, -bench.table.Size.Y));
        bench.controller.factory.Add(bench.controller);
        screen.Add(bench.controller.factory);
        screen.Add(bench);
        return screen;
    }

    protected override void OnStart() => d_debug();

    protected override void OnStep()
    {
        if (Clocks.Time < nextTileAt)
            return;
        nextTileAt = Clocks.Time + 1;
        AddTile();
    }

    /// <summary>Deals a random tile that isn't on the board or the rack yet.</summary>
    void AddTile()
    {
        if (newTileIds.Find(id => !controller.Hand.Contains(id) && !controller.BoardData.Contains(id)) is not 0 and var next)
            controller.UpdateBoardAndRack(controller.BoardData, [.. controller.Hand, next]);
    }

    void d_debug()
    {
        page.ClearLog();
        var board = ParseBoard(data.Text.Split('/'));
        foreach (var set in Rummi.ToSets(Rummi.ToRows(board)))
            page.Log($"{set.y}: {set.x} - {set.lastX} {Rummi.TypeOfSet(set.ids)}   {string.Join("  ", set.ids.Select(NameOf))}");

        var drop = ParseNumbers(insert.Text);
        var moved = ParseNumbers(move.Text);
        if (moved.Length == 4)
            drop = board.Get(moved[0], moved[1]) is { } tile ? [tile.id, moved[2], moved[3]] : [];
        if (drop.Length == 3 && drop[0] != 0)
            Drop(board, drop[0], drop[1], drop[2]);

        controller.Reset(board, [.. controller.Hand.Where(id => !board.Contains(id))]);
    }

    void Drop(RummiBoardData board, int id, int x, int y)
    {
        page.Log($"{NameOf(id)} on {x}, {y}:");
        if (Rummi.BoardOp(board, id, x, y, out var rows, page.Log) is { Length: > 0 } refusal)
            page.Log(refusal);
        foreach (var row in rows)
        {
            var ids = Enumerable.Range(board.minX, board.width).Select(column => board.Get(column, row.y)?.id ?? 0);
            page.Log($"ROW {row.y} - {string.Join(",", ids)}");
        }
    }

    static RummiBoardData ParseBoard(string[] rows)
    {
        var board = new RummiBoardData { maxY = rows.Length };
        for (var row = 0; row < rows.Length; row++)
            foreach (var (column, id) in ParseNumbers(rows[row]).Index())
                if (id != 0 && !board.Contains(id) && board.minX + column <= board.maxX)
                    board.tiles.Add(new() { id = id, x = board.minX + column, y = rows.Length - row });
        return board;
    }

    static int[] ParseNumbers(string text)
    {
        return text.Trim().Length == 0 ? [] : [.. text.Split(',').Select(Number)];

        static int Number(string part) =>
            int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : 0;
    }

    static string NameOf(int id) => Rummi.IsJoker(id) ? "JOKER" : $"{Rummi.Color(id)} {Rummi.Value(id)}";
}
