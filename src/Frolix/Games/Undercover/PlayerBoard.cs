using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Tiles in as many columns as make them largest.</summary>
class PlayerBoard : Widget
{
    Vector2 tile = new(430, 500);

    public PlayerBoard() => Anchor = Anchor.Fill;

    /// <summary>The largest tile. Smaller ones are no taller than its shape allows.</summary>
    public Vector2 Tile
    {
        get => tile;
        set => Change(ref tile, value);
    }

    /// <summary>The most that a tile's width may be of its height.</summary>
    public float Widest { get; set; } = 1.12f;

    /// <summary>Lines begin at the left, as in a list, instead of standing in the middle.</summary>
    public bool IsList { get; set; }

    public float Gap { get; init; } = Theme.TileGap;

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var tiles = Children.OfType<Widget>().ToArray();
        var columns = 1;
        var size = Vector2.Zero;
        for (var across = 1; across <= tiles.Length; across++)
        {
            var down = (tiles.Length + across - 1) / across;
            var room = Vector2.Min(Tile, (Size + new Vector2(Gap)) / new Vector2(across, down) - new Vector2(Gap));
            var width = Math.Min(room.X, room.Y * Widest);
            var fits = new Vector2(width, Math.Min(room.Y, width * Tile.Y / Tile.X));
            if (fits.X * fits.Y > size.X * size.Y)
            {
                columns = across;
                size = fits;
            }
        }

        var lines = (tiles.Length + columns - 1) / columns;
        for (var i = 0; i < tiles.Length; i++)
        {
            var (line, at) = Math.DivRem(i, columns);
            var inLine = line == lines - 1 && !IsList ? tiles.Length - line * columns : columns;
            var x = (at - (inLine - 1) / 2f) * (size.X + Gap);
            var y = ((lines - 1) / 2f - line) * (size.Y + Gap);
            PlaceChild(tiles[i], new Vector2(x, y), size);
        }
    }
}
