using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A grid that chooses the number of columns so that the tiles are as large as possible.</summary>
class PlayerGrid : Widget
{
    Vector2 maxTileSize = new(430, 500);

    public PlayerGrid() => Anchor = Anchor.Fill;

    /// <summary>The largest size of a tile. Smaller tiles are never higher in proportion to their width.</summary>
    public Vector2 MaxTileSize
    {
        get => maxTileSize;
        set => SetAndRelayout(ref maxTileSize, value);
    }

    /// <summary>The largest ratio of a tile's width to its height.</summary>
    public float MaxAspectRatio { get; set; } = 1.12f;

    /// <summary>Whether the last row begins at the left, as in a list, instead of being centred.</summary>
    public bool IsList { get; set; }

    public float Gap { get; init; } = Theme.TileGap;

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var tiles = Children.OfType<Widget>().ToArray();
        var columns = 1;
        var size = Vector2.Zero;
        for (var tilesPerRow = 1; tilesPerRow <= tiles.Length; tilesPerRow++)
        {
            var rowCount = (tiles.Length + tilesPerRow - 1) / tilesPerRow;
            var availableSize = Vector2.Min(MaxTileSize, (Size + new Vector2(Gap)) / new Vector2(tilesPerRow, rowCount) - new Vector2(Gap));
            var width = Math.Min(availableSize.X, availableSize.Y * MaxAspectRatio);
            var tileSize = new Vector2(width, Math.Min(availableSize.Y, width * MaxTileSize.Y / MaxTileSize.X));
            if (tileSize.X * tileSize.Y > size.X * size.Y)
            {
                columns = tilesPerRow;
                size = tileSize;
            }
        }

        var rows = (tiles.Length + columns - 1) / columns;
        for (var i = 0; i < tiles.Length; i++)
        {
            var (row, column) = Math.DivRem(i, columns);
            var tilesInRow = row == rows - 1 && !IsList ? tiles.Length - row * columns : columns;
            var x = (column - (tilesInRow - 1) / 2f) * (size.X + Gap);
            var y = ((rows - 1) / 2f - row) * (size.Y + Gap);
            PlaceChild(tiles[i], new Vector2(x, y), size);
        }
    }
}
