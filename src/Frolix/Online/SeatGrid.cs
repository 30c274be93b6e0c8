using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>
/// The tiles of a lobby's players and of its free seats, as large as their number allows. When somebody comes or goes, the others move to
/// their new places.
/// </summary>
sealed class SeatGrid : Widget
{
    /// <summary>A tile that is smaller shows too little of the picture, a larger one looks lost.</summary>
    static readonly Vector2 Least = new(194, 250), Most = new(330, 440);

    const float Gap = Theme.TileGap;

    /// <summary>Free space round the grid: tiles paint beyond their edges, and a list cuts that off.</summary>
    public const float Around = 20;

    /// <summary>How fast tiles run to their places: the share of the way in a second, so to speak.</summary>
    const float Haste = 14;

    readonly Dictionary<Widget, Vector2> places = [];

    public SeatGrid()
    {
        Anchor = Anchor.FillTop;
        Margin = new Edges(Around, 0);
        Y = -Around;
    }

    /// <summary>The height that can be seen. With very many players the grid is higher, and its parent scrolls.</summary>
    float Room => ((Widget)Parent!).Size.Y - 2 * Around;

    protected override bool IsDrawn => false;

    List<Widget> Tiles => [.. Children.OfType<Widget>().Where(c => c.Active)];

    /// <summary>The number of columns that makes the tiles largest, and their size.</summary>
    (int Columns, Vector2 Tile) Plan(int count, float width)
    {
        var best = (Columns: 1, Tile: Vector2.Zero);
        for (var columns = 1; columns <= Math.Max(1, count); columns++)
        {
            var lines = (count + columns - 1) / columns;
            var tile = Vector2.Min(Most, new Vector2((width - Gap * (columns - 1)) / columns, (Room - Gap * (lines - 1)) / lines));
            if (Math.Min(tile.X, tile.Y * .75f) > Math.Min(best.Tile.X, best.Tile.Y * .75f))
                best = (columns, tile);
        }
        if (best.Tile.X >= Least.X && best.Tile.Y >= Least.Y)
            return best;
        var most = Math.Max(1, (int)((width + Gap) / (Least.X + Gap)));
        return (most, new Vector2((width - Gap * (most - 1)) / most, Least.Y));
    }

    protected override float HeightFor(float width)
    {
        var count = Tiles.Count;
        var (columns, tile) = Plan(count, width);
        return Math.Max(Room, (count + columns - 1) / columns * (tile.Y + Gap) - Gap);
    }

    protected override void ArrangeChildren()
    {
        var tiles = Tiles;
        var (columns, size) = Plan(tiles.Count, Size.X);
        var lines = (tiles.Count + columns - 1) / columns;
        var corner = new Vector2(-(columns * (size.X + Gap) - Gap) / 2, Size.Y / 2 - Math.Max(0, Room - (lines * (size.Y + Gap) - Gap)) / 2);
        var moves = false;
        for (var i = 0; i < tiles.Count; i++)
        {
            var (line, column) = Math.DivRem(i, columns);
            var at = corner + new Vector2(column * (size.X + Gap) + size.X / 2, -line * (size.Y + Gap) - size.Y / 2);
            if (places.TryGetValue(tiles[i], out var before) && before != at)
            {
                tiles[i].Shift += before - at;
                moves = true;
            }
            places[tiles[i]] = at;
            PlaceChild(tiles[i], at, size);
        }
        foreach (var gone in places.Keys.Where(w => w.IsDestroyed || !w.Active).ToArray())
            places.Remove(gone);
        if (moves && IsActive)
            StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        var moves = false;
        foreach (var tile in places.Keys)
            if (tile.Shift != Vector2.Zero)
            {
                tile.Shift = tile.Shift.Length() < .5f ? Vector2.Zero : tile.Shift * MathF.Exp(-Haste * seconds);
                moves |= tile.Shift != Vector2.Zero;
            }
        return moves;
    }
}
