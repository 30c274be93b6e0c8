using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Tiles;

/// <summary>
/// The table in front of the player: board, rack, and the tiles on them. It shows what it is given as movement, lets the
/// player arrange tiles, and says what has come of it. The rules are not its business, nor is the room.
/// </summary>
sealed partial class RummiController : Component
{
    /// <summary>Seconds that a held tile rests over a cell before the others make room, and that they take for it.</summary>
    const float PreviewDelay = .045f, PreviewMoveTime = .1f;

    /// <summary>Seconds between two tiles that are dealt.</summary>
    const float DealInterval = .05f;

    RummiBoardData boardData = new();
    List<int> rackData = [];
    IReadOnlyList<int> startHand = [];
    (Vector2, Vector2, Vector2, Vector2) lastLayout;

    /// <summary>What was refused, until the board changes.</summary>
    readonly HashSet<int> wrongTiles = [];

    // Where the held tile is, and what would come of dropping it there.
    (int X, int Y)? hoveredCell;
    RummiBoardData? preview;
    float hoverElapsed;
    bool isPreviewUpToDate;

    public RummiController()
    {
        factory.CanDrag = CanDrag;
        factory.EndDrag = tile =>
        {
            if (!EndDrag(tile))
                MoveAllTiles(RummiTileInstance.DropTime);
        };
        factory.LayoutChanged = FollowLayout;
    }

    /// <summary>Goes over board and rack.</summary>
    public RummiFactory factory { get; } = new();

    public RummiBoard board { get; } = new();

    public RummiRack rack { get; } = new();

    /// <summary>The player has moved something on the board.</summary>
    public Action? OnUpdate { get; set; }

    /// <summary>A tile of the rack was let go where it lay.</summary>
    public Action? OnTap { get; set; }

    /// <summary>The place in the scene that drawn tiles come from, and the one of whoever else moves tiles.</summary>
    public Func<Vector2>? GetPilePosition { get; set; }
    public Func<Vector2>? GetOpponentPosition { get; set; }

    public RummiBoardData BoardData => boardData;

    public IReadOnlyList<int> Hand => rackData;

    /// <summary>What the player has put on the board in this turn. Only that may go back to the hand.</summary>
    public IReadOnlyList<int> outted => [.. startHand.Except(rackData)];

    /// <summary>The player may arrange the board.</summary>
    public bool selfTurn { get; private set; }

    /// <param name="startHand">What the player had when the turn began.</param>
    public void UpdateSelfState(bool selfTurn, IReadOnlyList<int> startHand)
    {
        this.selfTurn = selfTurn;
        this.startHand = startHand;
        if (!selfTurn && factory.dragging_tile is { } tile && !rackData.Contains(tile.id))
            CancelDrag();
    }

    /// <summary>What the player holds goes back to where it came from.</summary>
    public void CancelDrag()
    {
        if (factory.dragging_tile == null)
            return;
        factory.CancelDrag();
        ClearPreview();
        MoveAllTiles(RummiTileInstance.DropTime);
    }

    /// <summary>Clears the table for another game. Everything lies there at once.</summary>
    public void Reset(RummiBoardData newBoard, IReadOnlyList<int> hand)
    {
        factory.RemoveAll();
        boardData = ObjectCopier.Clone(newBoard);
        rackData = [.. hand];
        rack.Arrangement.Reset(hand);
        wrongTiles.Clear();
        ClearPreview();
        lastLayout = default;
        FollowLayout();
    }

    /// <summary>Brings the table in line with the room, and shows how it came to that.</summary>
    public void UpdateBoardAndRack(RummiBoardData newBoard, IReadOnlyList<int> hand)
    {
        var drawn = hand.Except(rackData).Count(id => !boardData.Contains(id));
        var moved = !newBoard.HasSameTiles(boardData);
        if (moved)
            wrongTiles.Clear();
        var accepted = (newBoard.highlighted ?? []).Except(boardData.highlighted ?? []).ToArray();

        boardData = ObjectCopier.Clone(newBoard);
        rackData = [.. hand];
        rack.Arrangement.UpdateArrangement(rackData);
        ClearPreview();
        MoveAllTiles(selfTurn ? RummiTileInstance.DropTime : Motion.Move, drawn > 1 ? DealInterval : 0);

        if (drawn > 0)
            AudioSet.playSFX("rmDraw");
        else if (moved)
            AudioSet.playSFX("rmPut");
        Hop(accepted);
    }

    /// <summary>These tiles jump for joy, one after another from the left: their turn has counted.</summary>
    void Hop(IReadOnlyCollection<int> ids)
    {
        var hopping = boardData.tiles.FindAll(data => ids.Contains(data.id));
        foreach (var data in hopping)
            if (factory.GetExistingTile(data.id) is { } tile)
            {
                _ = new Sequence(tile, unscaled: true)
                    .Wait((data.x - hopping.Min(other => other.x)) * .05)
                    .Run(.34, t => tile.Shift = new Vector2(0, 34 * Ease.Swell(t)));
            }
    }

    /// <summary>The whole table cheers.</summary>
    public void Cheer() => Hop(boardData.IDs());

    /// <summary>Puts the tiles of the rack in order.</summary>
    public void Sort(Action<RummiSlots> order)
    {
        order(rack.Arrangement);
        MoveRackTiles(Motion.Move);
        AudioSet.playSFX("rmPut");
    }

    /// <summary>Marks the tiles of these sets until the board changes.</summary>
    public void ShowWrong(IEnumerable<Rummi.RummiSet> sets)
    {
        wrongTiles.UnionWith(sets.SelectMany(set => set.ids));
        foreach (var id in wrongTiles)
            if (factory.GetExistingTile(id) is { } tile)
            {
                tile.Mark = TileMark.Wrong;
                Motion.Shake(tile);
            }
    }

    // ---- where the tiles are

    /// <summary>Where a widget rests on the screen that the layer covers, also while the screen moves in.</summary>
    Vector2 PositionInLayer(SceneObject widget)
    {
        var position = Vector2.Zero;
        for (var o = widget; o != null && o != factory.Parent; o = o.Parent)
            position += o.Position;
        return position;
    }

    (Vector2 Place, float Zoom) TargetOnBoard(RummiTileData tile) => (PositionInLayer(board) + board.PositionOf(tile.x, tile.y), board.TileZoom);

    (Vector2 Place, float Zoom) TargetInRack(int slot) => (PositionInLayer(rack) + rack.PositionOf(slot), rack.TileZoom);

    Vector2 OpponentPositionInLayer => factory.FromWorld(GetOpponentPosition?.Invoke() ?? board.WorldPosition);

    void MoveAllTiles(float seconds, float interval = 0)
    {
        MoveBoardTiles(boardData, seconds);
        MoveRackTiles(seconds, interval);
    }

    /// <summary>Sends all tiles to their cells on this board, which may be only what would come of a drop.</summary>
    void MoveBoardTiles(RummiBoardData shown, float seconds)
    {
        board.RefreshScale(shown);
        var added = outted;
        foreach (var data in shown.tiles)
        {
            var tile = factory.GetTile(data.id, () => (OpponentPositionInLayer, rack.TileZoom));
            Send(tile, TargetOnBoard(data), seconds);
            if (shown == boardData)
            {
                tile.Mark = wrongTiles.Contains(data.id) ? TileMark.Wrong
                    : added.Contains(data.id) ? TileMark.New
                    : shown.highlighted?.Contains(data.id) == true ? TileMark.Highlight
                    : TileMark.None;
            }
        }

        foreach (var id in factory.IDs.Where(id => !shown.Contains(id) && !rackData.Contains(id)).ToArray())
            factory.RemoveTile(id, OpponentPositionInLayer);
    }

    /// <param name="interval">Seconds from one tile to the next.</param>
    void MoveRackTiles(float seconds, float interval = 0)
    {
        rack.Redraw();
        var wait = 0f;
        foreach (var (slot, id) in rack.Arrangement.Slots.Index().Where(place => place.Item != 0))
        {
            var tile = factory.GetTile(id, () => (factory.FromWorld(GetPilePosition?.Invoke() ?? rack.WorldPosition), rack.TileZoom));
            if (Send(tile, TargetInRack(slot), seconds, wait))
                wait += interval;
            tile.Mark = TileMark.None;
        }
    }

    /// <summary>In no time, it is there at once.</summary>
    static bool Send(RummiTileInstance tile, (Vector2 Place, float Zoom) to, float seconds, float delay = 0)
    {
        if (seconds > 0)
            return tile.FlyTo(to.Place, to.Zoom, seconds, delay);
        tile.PlaceAt(to.Place, to.Zoom);
        return false;
    }

    /// <summary>After a change of the window's shape everything lies where it belongs, at once.</summary>
    void FollowLayout()
    {
        var currentLayout = (PositionInLayer(board), board.Size, PositionInLayer(rack), rack.Size);
        if (currentLayout == lastLayout || board.Size.X <= 0 || rack.Size.X <= 0)
            return;
        lastLayout = currentLayout;
        MoveAllTiles(0);
    }
}
