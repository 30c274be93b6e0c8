namespace Frolix.Room;

/// <summary>One tile on the board of the tile game.</summary>
public sealed class RummiTileData
{
    public int id;

    /// <summary>Column and row; they grow to the right and upwards.</summary>
    public int x, y;
}

/// <summary>The board that all players share. The bounds are the outermost columns and rows in use.</summary>
public sealed class RummiBoardData
{
    /// <summary>How far the board grows upwards.</summary>
    public const int MaxRows = 7;

    public int minX = 2, maxX = 13, minY = 1, maxY = 4;
    public List<RummiTileData> tiles = [];

    /// <summary>Tiles that are marked as new; null for none.</summary>
    public List<int>? highlighted;

    public int width => maxX - minX + 1;

    public int height => maxY - minY + 1;

    /// <summary>Whether the board has a size that it can grow to, and each tile a cell of its own on it.</summary>
    public bool IsValid =>
        HasValidSize
        && tiles.TrueForAll(tile => tile.x >= minX && tile.x <= maxX && tile.y >= minY && tile.y <= maxY)
        && tiles.DistinctBy(tile => (tile.x, tile.y)).Count() == tiles.Count;

    /// <summary>Seven rows for 160 tiles need fewer columns than this.</summary>
    public bool HasValidSize => minX is >= -40 and <= 2 && maxX is >= 13 and <= 17 && minY is 0 or 1 && maxY is >= 4 and < MaxRows;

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
