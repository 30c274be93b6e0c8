using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Tiles;

/// <summary>
/// The layer that contains all tiles, so that they can move between the board and the rack.
/// It has only one tile of each id, and only one can be dragged at a time.
/// </summary>
sealed class RummiFactory : Panel
{
    readonly Dictionary<int, RummiTileInstance> d_tiles = [];

    public RummiTileInstance? dragging_tile { get; private set; }

    /// <summary>Whether the player can pick up the tile.</summary>
    public Func<int, bool>? CanDrag { get; set; }

    /// <summary>Called when a tile was released.</summary>
    public Action<RummiTileInstance>? EndDrag { get; set; }

    /// <summary>Called when the position or size of this layer, the board or the rack may have changed.</summary>
    public Action? LayoutChanged { get; set; }

    /// <summary>Finds a tile or creates it. A new tile starts at the position from <c>getStart</c>.</summary>
    public RummiTileInstance GetTile(int id, Func<(Vector2 Place, float Zoom)> getStart)
    {
        if (d_tiles.TryGetValue(id, out var tile))
            return tile;
        d_tiles[id] = tile = new(id)
        {
            onDragStart = onStartDrag,
            onDragEnd = onEndDrag,
            CanDrag = other => dragging_tile == null && CanDrag?.Invoke(other) == true,
        };
        Add(tile);
        var (startPosition, zoom) = getStart();
        tile.PlaceAt(startPosition, zoom);
        return tile;
    }

    public RummiTileInstance? GetExistingTile(int id) => d_tiles.GetValueOrDefault(id);

    public IEnumerable<int> IDs => d_tiles.Keys;

    /// <summary>Removes the tile after it has flown to this place.</summary>
    public void RemoveTile(int id, Vector2 target)
    {
        if (!d_tiles.Remove(id, out var tile))
            return;
        CancelDrag(tile);
        tile.Touchable = false;
        tile.FlyTo(target, .6f, Motion.Move, onLanded: tile.Destroy);
    }

    public void RemoveAll()
    {
        dragging_tile = null;
        d_tiles.Clear();
        Clear();
    }

    /// <summary>Shows that another player draws a tile: it flies face down.</summary>
    public void MoveEmptyTile(Vector2 from, Vector2 to)
    {
        var tile = new Sprite("stall/tile-back") { Width = 78, Height = 104, Position = from };
        Add(tile);
        new Sequence(this, unscaled: true)
            .Run(.75, t =>
            {
                tile.Position = Vector2.Lerp(from, to, Ease.Out(t));
                tile.Zoom = 1 - .4f * t;
            })
            .Call(tile.Destroy);
    }

    /// <summary>Ends the drag of a tile.</summary>
    public void CancelDrag()
    {
        if (dragging_tile is { } tile)
            CancelDrag(tile);
    }

    void CancelDrag(RummiTileInstance tile)
    {
        if (dragging_tile != tile)
            return;
        dragging_tile = null;
        tile.CancelDrag();
    }

    bool onStartDrag(RummiTileInstance tile)
    {
        if (dragging_tile != null || CanDrag?.Invoke(tile.id) != true)
            return false;
        dragging_tile = tile;
        return true;
    }

    void onEndDrag(RummiTileInstance tile)
    {
        dragging_tile = null;
        EndDrag?.Invoke(tile);
    }

    protected override void ArrangeChildren()
    {
        LayoutChanged?.Invoke();
        base.ArrangeChildren();
    }
}
