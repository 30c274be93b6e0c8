using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Tiles;

/// <summary>
/// The layer in which all tiles lie, those of the board and those of the rack, so that they can move between them.
/// There is one of each id at most, and one in the player's hand.
/// </summary>
sealed class RummiFactory : Panel
{
    readonly Dictionary<int, RummiTileInstance> d_tiles = [];

    public RummiTileInstance? dragging_tile { get; private set; }

    /// <summary>Whether the player may pick the tile up.</summary>
    public Func<int, bool>? CanDrag { get; set; }

    /// <summary>A tile was let go.</summary>
    public Action<RummiTileInstance>? EndDrag { get; set; }

    /// <summary>The layer or what lies below it may have another size or place.</summary>
    public Action? LayoutChanged { get; set; }

    /// <summary>The tile; a new one begins at this place.</summary>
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

    /// <summary>The tile leaves: it flies there and is gone.</summary>
    public void RemoveTile(int id, Vector2 target)
    {
        if (!d_tiles.Remove(id, out var tile))
            return;
        StopDragging(tile);
        tile.Touchable = false;
        tile.FlyTo(target, .6f, Motion.Move, onLanded: tile.Destroy);
    }

    public void RemoveAll()
    {
        dragging_tile = null;
        d_tiles.Clear();
        Clear();
    }

    /// <summary>Shows that somebody draws: a tile flies there that nobody sees the face of.</summary>
    public void MoveEmptyTile(Vector2 from, Vector2 to)
    {
        var tile = new Sprite("stall/tile-back") { Width = 78, Height = 104 };
        Add(tile);
        new Sequence(this, unscaled: true)
            .Run(.75, t =>
            {
                tile.Position = Vector2.Lerp(from, to, Ease.Out(t));
                tile.Zoom = 1 - .4f * t;
            })
            .Call(tile.Destroy);
    }

    /// <summary>Takes the tile out of the player's hand.</summary>
    public void CancelDrag()
    {
        if (dragging_tile is { } tile)
            StopDragging(tile);
    }

    void StopDragging(RummiTileInstance tile)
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
