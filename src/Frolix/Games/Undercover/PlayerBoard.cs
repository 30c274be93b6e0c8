using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Tiles of one shape in as many columns as make them largest.</summary>
sealed class PlayerBoard : Widget
{
    public PlayerBoard() => Anchor = Anchor.Fill;

    /// <summary>The largest tile; smaller ones keep its shape.</summary>
    public Vector2 Tile { get; init; } = new(340, 400);

    public float Gap { get; init; } = Theme.TileGap;

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var tiles = Children.OfType<Widget>().ToArray();
        var (columns, zoom) = (1, 0f);
        for (var across = 1; across <= tiles.Length; across++)
        {
            var down = (tiles.Length + across - 1) / across;
            var room = (Size + new Vector2(Gap)) / new Vector2(across, down) - new Vector2(Gap);
            var fits = Math.Min(1, Math.Min(room.X / Tile.X, room.Y / Tile.Y));
            if (fits > zoom)
                (columns, zoom) = (across, fits);
        }
        var size = Tile * zoom;
        var lines = (tiles.Length + columns - 1) / columns;
        for (var i = 0; i < tiles.Length; i++)
        {
            var (line, at) = Math.DivRem(i, columns);
            var inLine = line == lines - 1 ? tiles.Length - line * columns : columns;
            PlaceChild(tiles[i], new Vector2((at - (inLine - 1) / 2f) * (size.X + Gap), ((lines - 1) / 2f - line) * (size.Y + Gap)), size);
        }
    }
}
