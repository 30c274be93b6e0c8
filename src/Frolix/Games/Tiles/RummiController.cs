using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Tiles;

/// <summary>
/// The table in front of the player: the board, the rack and their tiles.
/// It animates changes, lets the player arrange tiles and reports the result.
/// It doesn't decide whether a turn is valid, and it doesn't use the room.
/// </summary>
sealed partial class RummiController : Component
{
    /// <summary>Seconds that a dragged tile has to stay over a cell before the other tiles make room.</summary>
    const float PreviewDelay = .045f;

    /// <summary>Seconds that the other tiles take to make room.</summary>
    const float PreviewMoveTime = .1f;

    /// <summary>Seconds between two tiles that are dealt.</summary>
    const float DealInterval = .05f;

    RummiBoardData boardData = new();
    List<int> rackData = [];
    IReadOnlyList<int> startHand = [];
    (Vector2, Vector2, Vector2, Vector2) lastLayout;

    /// <summary>The tiles that are marked as wrong until the board changes.</summary>
    readonly HashSet<int> wrongTiles = [];

    // The cell under the dragged tile, and how the board would look after a drop there.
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

    /// <summary>The layer with all tiles, above the board and the rack.</summary>
    public RummiFactory factory { get; } = new();

    public RummiBoard board { get; } = new();

    public RummiRack rack { get; } = new();

    /// <summary>Called when the player has changed the board.</summary>
    public Action? OnUpdate { get; set; }

    /// <summary>Called when a tile of the rack was released in its old slot, for example after a tap.</summary>
    public Action? OnTap { get; set; }

    /// <summary>
    /// Called when the player tries to take a tile of an earlier turn from the board,
    /// or to put a tile on the board in another player's turn.
    /// </summary>
    public Action? OnMoveRefused { get; set; }

    /// <summary>The position of the pile in the scene. The tiles that the player draws start there.</summary>
    public Func<Vector2>? GetPilePosition { get; set; }

    /// <summary>
    /// The position of the player whose turn it is, in the scene.
    /// The tiles that other players put on the board start there, and the tiles that they take back fly there.
    /// </summary>
    public Func<Vector2>? GetOpponentPosition { get; set; }

    public RummiBoardData BoardData => boardData;

    public IReadOnlyList<int> Hand => rackData;

    /// <summary>The tiles that the player has put on the board in this turn. Only these can go back to the hand.</summary>
    public IReadOnlyList<int> outted => [.. startHand.Except(rackData)];

    /// <summary>Whether the player can arrange the board.</summary>
    public bool selfTurn { get; private set; }

    /// <param name="startHand">The player's hand at the beginning of the turn.</param>
    public void UpdateSelfState(bool selfTurn, IReadOnlyList<int> startHand)
    {
        this.selfTurn = selfTurn;
        this.startHand = startHand;
        if (!selfTurn && factory.dragging_tile is { } tile && !rackData.Contains(tile.id))
            CancelDrag();
    }

    /// <summary>Ends a drag. The tile goes back to where it came from.</summary>
    public void CancelDrag()
    {
        if (factory.dragging_tile == null)
            return;
        factory.CancelDrag();
        ClearPreview();
        MoveAllTiles(RummiTileInstance.DropTime);
    }

    /// <summary>Shows another game without any animation.</summary>
    public void Reset(RummiBoardData newBoard, IReadOnlyList<int> hand)
    {
        factory.RemoveAll();
        boardData = ObjectCopier.Clone(newBoard);
        rackData = [.. hand];
        startHand = [];
        rack.Arrangement.Reset(hand);
        wrongTiles.Clear();
        ClearPreview();
        lastLayout = default;
        FollowLayout();
    }

    /// <summary>Shows this board and this hand, and animates the changes.</summary>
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

    /// <summary>Lets these tiles jump for joy, one after another from the left.</summary>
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

    /// <summary>Lets all tiles on the board jump for joy.</summary>
    public void Cheer() => Hop(boardData.IDs());

    /// <summary>Sorts the tiles on the rack.</summary>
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

    // ---- positions of the tiles

    /// <summary>The position of a widget in the layer of the tiles. It doesn't change while the screen moves in.</summary>
    Vector2 PositionInLayer(SceneObject widget)
    {
        var position = Vector2.Zero;
        for (var o = widget; o != null && o != factory.Parent; o = o.Parent)
            position += o.Position;
        return position;
    }

    (Vector2 Place, float Zoom) TargetOnBoard(RummiTileData tile) =>
        (PositionInLayer(board) + board.PositionOf(tile.x, tile.y), board.TileZoom);

    (Vector2 Place, float Zoom) TargetInRack(int slot) => (PositionInLayer(rack) + rack.PositionOf(slot), rack.TileZoom);

    Vector2 OpponentPositionInLayer => factory.FromWorld(GetOpponentPosition?.Invoke() ?? board.WorldPosition);

    void MoveAllTiles(float seconds, float interval = 0)
    {
        MoveBoardTiles(boardData, seconds);
        MoveRackTiles(seconds, interval);
    }

    /// <summary>Moves all tiles to their cells on this board, which may be only a preview.</summary>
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
            var tile = factory.GetTile(
                id,
                () => (factory.FromWorld(GetPilePosition?.Invoke() ?? rack.WorldPosition), rack.TileZoom));
            if (Send(tile, TargetInRack(slot), seconds, wait))
                wait += interval;
            tile.Mark = TileMark.None;
        }
    }

    /// <summary>
    /// Lets the tile fly to its place, or puts it there at once if <c>seconds</c> is 0. True if the tile flies.
    /// </summary>
    static bool Send(RummiTileInstance tile, (Vector2 Place, float Zoom) to, float seconds, float delay = 0)
    {
        if (seconds > 0)
            return tile.FlyTo(to.Place, to.Zoom, seconds, delay);
        tile.PlaceAt(to.Place, to.Zoom);
        return false;
    }

    /// <summary>Puts all tiles into their new places after the layout has changed.</summary>
    void FollowLayout()
    {
        var currentLayout = (PositionInLayer(board), board.Size, PositionInLayer(rack), rack.Size);
        if (currentLayout == lastLayout || board.Size.X <= 0 || rack.Size.X <= 0)
            return;
        lastLayout = currentLayout;
        MoveAllTiles(0);
    }
}
