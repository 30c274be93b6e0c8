namespace Frolix.Games.Tiles;

/// <summary>The model of the tile game.</summary>
public static partial class Rummi
{
    /// <summary>One tile on the board.</summary>
    public sealed class RummiTileData
    {
        public int id;

        /// <summary>Column and row; they grow to the right and upwards.</summary>
        public int x, y;
    }

    /// <summary>The board that all players share. The bounds are the outermost columns and rows in use.</summary>
    public sealed class RummiBoardData
    {
        public int minX = 2, maxX = 13, minY = 1, maxY = 4;
        public List<RummiTileData> tiles = [];

        /// <summary>Tiles that are marked as new; null for none.</summary>
        public List<int>? highlighted;
    }
}
