using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Tiles;

/// <summary>Lets the player drag tiles.</summary>
partial class RummiController
{
    /// <summary>The player can always arrange the rack, but the board only in their turn.</summary>
    bool CanDrag(int id) => rackData.Contains(id) || selfTurn && boardData.Contains(id);

    /// <summary>Handles a tile that was dropped. False if it has to go back.</summary>
    bool EndDrag(RummiTileInstance tile)
    {
        var id = tile.id;
        var isFromHand = rackData.Contains(id);
        var slot = rack.IsIntercept(rack.FromWorld(tile.WorldPosition));
        var cell = CellUnder(tile);
        ClearPreview();

        if (slot >= 0 && isFromHand)
        {
            if (!rack.Arrangement.Swap(id, slot))
            {
                OnTap?.Invoke();
                return false;
            }
            MoveRackTiles(RummiTileInstance.DropTime);
            AudioSet.playSFX("rmPut");
            return true;
        }

        // Only tiles that the player has put on the board in this turn can return to the rack.
        var isAllowed = selfTurn && (slot < 0 || outted.Contains(id));
        if (!isAllowed)
        {
            if (slot >= 0 || cell != null)
                OnMoveRefused?.Invoke();
            return false;
        }

        var newBoard = ObjectCopier.Clone(boardData);
        List<int> hand = [.. rackData];
        if (slot >= 0)
        {
            TakeFromBoard(newBoard, id);
            rack.Arrangement.Add(id, slot);
            hand.Add(id);
        }
        else
        {
            if (cell is not { } targetCell
                || Rummi.BoardOp(newBoard, id, targetCell.X, targetCell.Y, out _).Length > 0)
            {
                return false;
            }

            hand.Remove(id);
        }

        UpdateBoardAndRack(newBoard, hand);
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

    /// <summary>While a tile is dragged over the board, the others make room for it. They go back when it moves on.</summary>
    protected override void OnStep()
    {
        if (factory.dragging_tile is not { } tile)
            return;
        var slot = rack.IsIntercept(rack.FromWorld(tile.WorldPosition));
        var isForRack = slot >= 0 && (rackData.Contains(tile.id) || outted.Contains(tile.id));
        rack.Highlight(isForRack ? slot : -1);

        var cell = selfTurn && slot < 0 ? CellUnder(tile) : null;
        if (cell != hoveredCell)
            PreviewDrop(tile.id, cell);
        tile.SetHeldZoom(cell == null ? rack.TileZoom : board.TileZoom);

        hoverElapsed += Clocks.UnscaledDelta;
        if (isPreviewUpToDate || hoverElapsed < PreviewDelay)
            return;
        isPreviewUpToDate = true;
        // On a larger board, all cells would move, even the cell under the tile.
        // That's why a larger board isn't shown as a preview.
        MoveBoardTiles(preview != null && SameSize(preview, boardData) ? preview : boardData, PreviewMoveTime);
    }

    void PreviewDrop(int id, (int X, int Y)? cell)
    {
        hoveredCell = cell;
        hoverElapsed = 0;
        isPreviewUpToDate = false;
        preview = null;
        if (cell is { } targetCell)
        {
            var newBoard = ObjectCopier.Clone(boardData);
            if (Rummi.BoardOp(newBoard, id, targetCell.X, targetCell.Y, out _).Length == 0)
                preview = newBoard;
        }

        var origin = boardData.Get(id);
        var landing = preview == null ? null
            : SameSize(preview, boardData) ? preview.Get(id)
            : new() { x = cell!.Value.X, y = cell.Value.Y };
        board.Highlight(
            landing == null ? null : (landing.x, landing.y),
            origin == null ? null : (origin.x, origin.y));
    }

    void ClearPreview()
    {
        hoveredCell = null;
        preview = null;
        isPreviewUpToDate = true;
        hoverElapsed = 0;
        board.Highlight(null, null);
        rack.Highlight(-1);
    }

    static bool SameSize(RummiBoardData a, RummiBoardData b) =>
        (a.minX, a.maxX, a.minY, a.maxY) == (b.minX, b.maxX, b.minY, b.maxY);
}
