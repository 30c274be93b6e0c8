using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Tiles;

/// <summary>What the player's hand does with the tiles.</summary>
partial class RummiController
{
    /// <summary>The rack can be arranged at any time, the board in the own turn.</summary>
    bool CanDrag(int id) => rackData.Contains(id) || selfTurn && boardData.Contains(id);

    /// <summary>A tile was let go where it is. False when it has to go back.</summary>
    bool EndDrag(RummiTileInstance tile)
    {
        var id = tile.id;
        var isFromHand = rackData.Contains(id);
        var slot = rack.IsIntercept(rack.FromWorld(tile.WorldPosition));
        var cell = CellUnder(tile);
        StopHovering();

        if (slot >= 0 && isFromHand)
        {
            if (!rack.Arrangement.Swap(id, slot))
            {
                OnTap?.Invoke();
                return false;
            }
            MoveRack(RummiTileInstance.Settling);
            AudioSet.playSFX("rmPut");
            return true;
        }

        if (!selfTurn)
            return false;
        var after = ObjectCopier.Clone(boardData);
        List<int> hand = [.. rackData];
        if (slot >= 0 && outted.Contains(id))
        {
            TakeFromBoard(after, id);
            rack.Arrangement.Add(id, slot);
            hand.Add(id);
        }
        else
        {
            if (slot >= 0 || cell is not { } at || Rummi.BoardOp(after, id, at.X, at.Y, out _).Length > 0)
                return false;
            hand.Remove(id);
        }

        UpdateBoardAndRack(after, hand);
        OnUpdate?.Invoke();
        return true;
    }

    static void TakeFromBoard(RummiBoardData from, int id)
    {
        var rows = Rummi.ToRows(from);
        foreach (var row in rows)
            row.Remove(id);
        from.UpdateBoard(rows);
    }

    (int X, int Y)? CellUnder(RummiTileInstance tile) => board.IsIntercept(board.FromWorld(tile.WorldPosition));

    /// <summary>While a tile is held over the board the others make room for it, and go back when it moves on.</summary>
    protected override void OnStep()
    {
        if (factory.dragging_tile is not { } tile)
            return;
        var slot = rack.IsIntercept(rack.FromWorld(tile.WorldPosition));
        var isForRack = slot >= 0 && (rackData.Contains(tile.id) || outted.Contains(tile.id));
        rack.Light(isForRack ? slot : -1);

        var cell = selfTurn && slot < 0 ? CellUnder(tile) : null;
        if (cell != hovered)
            Hover(tile.id, cell);
        tile.Hold(cell == null ? rack.TileZoom : board.TileZoom);

        rested += Clocks.UnscaledDelta;
        if (madeRoom || rested < Dwell)
            return;
        madeRoom = true;
        // On a larger board all cells would be elsewhere, also the one under the tile.
        MoveBoard(preview != null && SameSize(preview, boardData) ? preview : boardData, Aside);
    }

    void Hover(int id, (int X, int Y)? cell)
    {
        hovered = cell;
        rested = 0;
        madeRoom = false;
        preview = null;
        if (cell is { } at)
        {
            var after = ObjectCopier.Clone(boardData);
            if (Rummi.BoardOp(after, id, at.X, at.Y, out _).Length == 0)
                preview = after;
        }

        var own = boardData.Get(id);
        var landing = preview == null ? null
            : SameSize(preview, boardData) ? preview.Get(id)
            : new() { x = cell!.Value.X, y = cell.Value.Y };
        board.Light(
            landing == null ? null : (landing.x, landing.y),
            own == null ? null : (own.x, own.y));
    }

    void StopHovering()
    {
        hovered = null;
        preview = null;
        madeRoom = true;
        rested = 0;
        board.Light(null, null);
        rack.Light(-1);
    }

    static bool SameSize(RummiBoardData a, RummiBoardData b) =>
        (a.minX, a.maxX, a.minY, a.maxY) == (b.minX, b.maxX, b.minY, b.maxY);
}
