namespace Frolix.Room;

/// <summary>A tile on the board of the tile game.</summary>
public sealed class RummiTileData
{
    public int id;

    /// <summary>Column and row, counted to the right and upwards.</summary>
    public int x, y;
}

/// <summary>
/// The board that all players share, with its first and last column and row. It grows when the tiles need more space.
/// </summary>
public sealed class RummiBoardData
{
    /// <summary>The maximum number of rows. After that, the board only gets more columns.</summary>
    public const int MaxRows = 7;

    public int minX = 2, maxX = 13, minY = 1, maxY = 4;
    public List<RummiTileData> tiles = [];

    /// <summary>The ids of new tiles, which are marked; null if there are none.</summary>
    public List<int>? highlighted;

    public int width => maxX - minX + 1;

    public int height => maxY - minY + 1;

    /// <summary>Whether the bounds are possible, and each tile has a separate cell within them.</summary>
    public bool IsValid =>
        HasValidSize
        && tiles.TrueForAll(tile => tile.x >= minX && tile.x <= maxX && tile.y >= minY && tile.y <= maxY)
        && tiles.DistinctBy(tile => (tile.x, tile.y)).Count() == tiles.Count;

    /// <summary>
    /// Whether the bounds are possible in a game. They allow more columns than all 160 tiles need in seven rows.
    /// </summary>
    public bool HasValidSize =>
        minX is >= -40 and <= 2 && maxX is >= 13 and <= 17 && minY is 0 or 1 && maxY is >= 4 and < MaxRows;

    public RummiTileData? Get(int id) => tiles.Find(tile => tile.id == id);

    public RummiTileData? Get(int x, int y) => tiles.Find(tile => tile.x == x && tile.y == y);

    public bool Contains(int id) => Get(id) != null;

    public bool HasSameTiles(RummiBoardData other) =>
        tiles.Count == other.tiles.Count
        && tiles.Select(tile => (tile.id, tile.x, tile.y)).ToHashSet()
            .SetEquals(other.tiles.Select(tile => (tile.id, tile.x, tile.y)));

    /// <summary>In ascending order.</summary>
    public List<int> IDs() => [.. tiles.Select(tile => tile.id).Order()];
}
