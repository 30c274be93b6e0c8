using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>Changes the board when a tile is dropped on it.</summary>
partial class Rummi
{
    /// <summary>
    /// The change to a row when a tile is dropped on this column.
    /// If possible, the tile joins a set in this column or beside it.
    /// </summary>
    public static RummiUpdatePrompt InsertIntoRow(RummiRow row, int x, int id)
    {
        if (row.sets.Find(set => set.WithinSet(x)) is { } hit)
            return InsertIntoSet(hit, x, id);

        var left = row.sets.Find(set => set.lastX + 1 == x);
        var right = row.sets.Find(set => set.x == x + 1);
        if (left != null && right != null && Fits([.. left.ids, id, .. right.ids]))
            return new(new(left.x, row.y, [.. left.ids, id, .. right.ids]), left, right);
        if (right != null && Fits([id, .. right.ids]))
            return Prepend(right, x, id);
        if (left != null && Fits([.. left.ids, id]))
            return Append(left, id);
        return new(new(x, row.y, id));
    }

    static RummiUpdatePrompt InsertIntoSet(RummiSet set, int x, int id)
    {
        if (TypeOfSet(set.ids) == RummiSetType.SEQUENTIAL)
        {
            if (set.WithinFirstHalf(x) && TypeOfSet([id, .. set.ids]) == RummiSetType.SEQUENTIAL)
                return Prepend(set, x, id);
            if (set.WithinSecondHalf(x) && TypeOfSet([.. set.ids, id]) == RummiSetType.SEQUENTIAL)
                return Append(set, id);
        }

        var i = x - set.x;
        List<int> within = [.. set.ids];
        within.Insert(i, id);
        if (Fits(within))
            return new(new(set.x - i, set.y, within), set);

        // Splits the set after the tile in this column.
        int[] leftTiles = [.. set.ids.Take(i + 1)], rightTiles = [.. set.ids.Skip(i + 1)];
        if (Fits([.. leftTiles, id]) && Fits(rightTiles))
            return new(
                new(set.x, set.y, [.. leftTiles, id]), set,
                right: rightTiles.Length > 0 ? new(set.x, set.y, rightTiles) : null);
        if (Fits(leftTiles) && Fits([id, .. rightTiles]))
            return new(new(x, set.y, [id, .. rightTiles]), set, left: new(set.x, set.y, leftTiles));

        var whole = new RummiSet(set.x, set.y, set.ids);
        return set.WithinFirstHalf(x) ? new(new(x, set.y, id), set, right: whole) : new(new(x, set.y, id), set, left: whole);
    }

    static RummiUpdatePrompt Prepend(RummiSet set, int x, int id) => new(new(x, set.y, [id, .. set.ids]), set);

    static RummiUpdatePrompt Append(RummiSet set, int id) => new(new(set.x, set.y, [.. set.ids, id]), set);

    /// <summary>
    /// Moves a tile from the hand or the board to a cell, and makes room for it. For this, other sets move aside
    /// or to another row, or the board gets larger. The cell may be one row above or below the board.
    /// </summary>
    /// <param name="rows">The board's rows after the change.</param>
    /// <param name="log">Called with a message for each step that makes room for the tile.</param>
    /// <returns>The reason why the tile can't be put into the cell. Empty if the tile was moved.</returns>
    public static string BoardOp(RummiBoardData board, int id, int x, int y, out List<RummiRow> rows, Action<string>? log = null)
    {
        rows = ToRows(board);
        if (y < board.minY - 1 || y > board.maxY + 1 || y is < 0 or >= RummiBoardData.MaxRows)
            return "invalid insert";
        if (board.Get(id) is { } tile && tile.x == x && tile.y == y)
            return "invalid insert 4.";

        if (y < board.minY || y > board.maxY)
        {
            if (!TryFreeEdgeRow(board, rows, y > board.maxY, log))
                return "invalid insert 2";
            y = Math.Clamp(y, board.minY, board.maxY);
        }

        foreach (var from in rows)
            from.Remove(id);
        var row = rows.Find(row => row.y == y)!;
        MakeRoom(board, rows, row, InsertIntoRow(row, x, id), log);
        board.UpdateBoard(rows);
        return "";
    }

    /// <summary>
    /// Gives the board an empty row at the top or the bottom.
    /// It moves an empty row there or adds a new one. False if neither is possible.
    /// </summary>
    static bool TryFreeEdgeRow(RummiBoardData board, List<RummiRow> rows, bool atTop, Action<string>? log)
    {
        var edge = atTop ? board.maxY : board.minY;
        var empty = atTop ? rows.Find(row => row.sets.Count == 0) : rows.FindLast(row => row.sets.Count == 0);
        if (empty == null && rows.Count >= RummiBoardData.MaxRows)
            return false;

        log?.Invoke($"{(empty == null ? "expand" : "push")} {(atTop == (empty == null) ? "up" : "down")} for insert");
        if (empty == null && atTop)
        {
            rows.Add(new(++board.maxY));
        }
        else if (empty == null)
        {
            rows.Add(new(--board.minY));
        }
        else
        {
            foreach (var row in rows.Where(row => atTop ? row.y > empty.y : row.y < empty.y).ToArray())
                row.SetY(row.y + (atTop ? -1 : 1));
            empty.SetY(edge);
        }
        SortFromTop(rows);
        return true;
    }

    static void SortFromTop(List<RummiRow> rows) => rows.Sort((a, b) => b.y - a.y);

    static void MakeRoom(RummiBoardData board, List<RummiRow> rows, RummiRow row, RummiUpdatePrompt prompt, Action<string>? log)
    {
        var when = "";
        while (!Rearrange(board, row, prompt, when, log))
        {
            prompt = row.ReplaceWithPromptExceptSelf(prompt);
            if (FindSetToMove(board, rows, row, prompt) is { } movement)
            {
                row.sets.Remove(movement.set);
                movement.set.x = movement.toX;
                movement.set.y = movement.toY;
                var other = rows.Find(r => r.y == movement.toY)!;
                other.sets.Add(movement.set);
                other.Sort();
                when = " after movement";
            }
            else
            {
                log?.Invoke("Expand");
                ExpandBoard(board, rows);
                when = "";
            }
        }
    }

    static bool Rearrange(RummiBoardData board, RummiRow row, RummiUpdatePrompt prompt, string logSuffix, Action<string>? log)
    {
        var fromSelf = row.CanRearrangeFromSelf(board.minX, board.maxX, prompt);
        var fromEdge = row.CanRearrangeFromEdge(board.minX, board.maxX, prompt);
        log?.Invoke(
            $"Rearrange from self{logSuffix}: {row.GetRequiredSpacesLeft(prompt)}, {row.GetRequiredSpacesRight(prompt)}, {fromSelf}");
        log?.Invoke($"Rearrange from edge{logSuffix}: {fromEdge}, {row.EdgeCosts(board.minX, board.maxX, prompt)}");

        if (fromSelf)
            row.RearrangeFromSelf(prompt);
        else if (fromEdge)
            row.RearrangeFromEdge(board.minX, board.maxX, prompt);
        return fromSelf || fromEdge;
    }

    /// <summary>
    /// Finds a set to move from a full row to another, so that the row has enough free cells.
    /// It is the set that is farthest from the dropped tile's set.
    /// If several are equally far, it is the set with the shortest way. Null if there is no such set.
    /// </summary>
    static RummiMovement? FindSetToMove(RummiBoardData board, List<RummiRow> rows, RummiRow row, RummiUpdatePrompt prompt)
    {
        var self = prompt.self;
        var others = rows.Where(other => other != row);
        RummiFreeSpace[] spaces = [.. others.SelectMany(other => other.GetFreeSpaces(board.minX, board.maxX))];
        var missing = row.GetRequiredSpaces(prompt) - board.width;
        return row.sets.Where(set => set.length + 1 >= missing)
            .Select(set => RummiMovement.GetShortest(set, spaces))
            .OfType<RummiMovement>()
            .OrderByDescending(m => Math.Min(Math.Abs(self.x - m.set.lastX), Math.Abs(self.lastX - m.set.x)))
            .ThenBy(m => Math.Abs(m.toX - m.set.x))
            .ThenBy(m => Math.Abs(m.toY - m.set.y))
            .Select(m => (RummiMovement?)m)
            .FirstOrDefault();
    }

    /// <summary>Adds rows and columns. A board with seven rows gets only columns.</summary>
    public static void ExpandBoard(RummiBoardData board, List<RummiRow> rows)
    {
        var count = rows.Count;
        if (count >= RummiBoardData.MaxRows)
        {
            board.minX -= 2;
            return;
        }

        for (var y = 0; y <= count; y++)
        {
            if (y >= board.minY && y <= board.maxY)
                continue;
            board.minY = Math.Min(board.minY, y);
            board.maxY = Math.Max(board.maxY, y);
            rows.Add(new(y));
        }

        count = rows.Count;
        board.minX = 6 - count;
        board.maxX = count + (count > 4 ? 10 : 9);
        SortFromTop(rows);
    }
}
