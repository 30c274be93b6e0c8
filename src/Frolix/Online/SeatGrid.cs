using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>
/// The tiles of a lobby's players, as large as their number allows, with the free seats after them: the first one invites,
/// the others are outlines that fill the last line. When somebody comes or goes, the others move to their new places.
/// </summary>
sealed class SeatGrid : Widget
{
    /// <summary>A tile that is smaller shows too little of the picture.</summary>
    static readonly Vector2 MinTileSize = new(194, 250);

    /// <summary>So many places are shown even when they are free.</summary>
    const int MinSeats = 10;

    const float Gap = Theme.TileGap;

    /// <summary>Free space round the grid: tiles paint beyond their edges, and a list cuts that off.</summary>
    public const float BleedMargin = 20;

    /// <summary>How fast tiles run to their places: the share of the way in a second, so to speak.</summary>
    const float MoveSpeed = 14;

    readonly Dictionary<Widget, Vector2> positions = [];
    readonly FreeSeat freeSeat = new();
    int limit, columnCount, seatCount;
    Vector2 tileSize;

    /// <param name="onInvite">What a tap on the free seat does.</param>
    public SeatGrid(Action onInvite)
    {
        Anchor = Anchor.FillTop;
        Margin = new Edges(BleedMargin, 0);
        Y = -BleedMargin;
        freeSeat.Tapped = onInvite;
        Add(freeSeat);
    }

    /// <summary>The most players that the room takes; 0 for any number.</summary>
    public int Limit
    {
        get => limit;
        set => SetAndRelayout(ref limit, value);
    }

    /// <summary>The height that can be seen. With very many players the grid is higher, and its parent scrolls.</summary>
    float AvailableHeight => ((Widget)Parent!).Size.Y - 2 * BleedMargin;

    List<Widget> Players => [.. Children.OfType<Widget>().Where(c => c.Active && c != freeSeat)];

    int UpToLimit(int count) => limit > 0 ? Math.Min(limit, count) : count;

    /// <summary>The number of columns that makes the tiles largest, and their size. Whole lines are as wide as the grid.</summary>
    (int Columns, Vector2 Tile) PlanColumns(int players, float width)
    {
        var count = Math.Max(players, UpToLimit(MinSeats));
        var best = (Columns: 1, Tile: Vector2.Zero);
        for (var columns = 1; columns <= count; columns++)
        {
            var size = TileSizeFor(columns, (count + columns - 1) / columns);
            if (Math.Min(size.X, size.Y * .75f) > Math.Min(best.Tile.X, best.Tile.Y * .75f))
                best = (columns, size);
        }

        if (best.Tile.X >= MinTileSize.X && best.Tile.Y >= MinTileSize.Y)
            return best;

        var maxColumns = Math.Max(1, (int)((width + Gap) / (MinTileSize.X + Gap)));
        return (maxColumns, TileSizeFor(maxColumns, 1) with { Y = MinTileSize.Y });

        Vector2 TileSizeFor(int columns, int rows) => new((width - Gap * (columns - 1)) / columns, (AvailableHeight - Gap * (rows - 1)) / rows);
    }

    protected override float HeightFor(float width)
    {
        var count = Players.Count;
        var (columns, size) = PlanColumns(count, width);
        return Math.Max(AvailableHeight, (count + columns - 1) / columns * (size.Y + Gap) - Gap);
    }

    Vector2 PositionOf(int seat) =>
        new Vector2(seat % columnCount, -(seat / columnCount)) * (tileSize + new Vector2(Gap))
        + new Vector2(tileSize.X - Size.X, Size.Y - tileSize.Y) / 2;

    protected override void ArrangeChildren()
    {
        var players = Players;
        (columnCount, tileSize) = PlanColumns(players.Count, Size.X);
        var rows = (Math.Max(players.Count, UpToLimit(MinSeats)) + columnCount - 1) / columnCount;
        seatCount = Math.Max(players.Count, UpToLimit(rows * columnCount));
        Redraw();
        freeSeat.Visible = players.Count < seatCount;

        List<Widget> tiles = [.. players, freeSeat];
        var isMoving = false;
        for (var i = 0; i < tiles.Count; i++)
        {
            var position = PositionOf(Math.Min(i, seatCount - 1));
            // Nobody sees where they were in the last room.
            if (!IsActive)
            {
                tiles[i].Shift = Vector2.Zero;
            }
            else if (positions.TryGetValue(tiles[i], out var previousPosition) && previousPosition != position)
            {
                tiles[i].Shift += previousPosition - position;
                isMoving = true;
            }
            positions[tiles[i]] = position;
            PlaceChild(tiles[i], position, tileSize);
        }

        foreach (var gone in positions.Keys.Except(tiles).ToArray())
            positions.Remove(gone);
        if (isMoving)
            StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        var isMoving = false;
        foreach (var widget in positions.Keys)
            if (widget.Shift != Vector2.Zero)
            {
                widget.Shift = widget.Shift.Length() < .5f ? Vector2.Zero : widget.Shift * MathF.Exp(-MoveSpeed * seconds);
                isMoving |= widget.Shift != Vector2.Zero;
            }
        return isMoving;
    }

    protected override void Draw(Painter p)
    {
        for (var i = Players.Count + 1; i < seatCount; i++)
        {
            var corner = PositionOf(i) * new Vector2(1, -1) + (Size - tileSize) / 2;
            FreeSeat.PaintOutline(p, corner.X, corner.Y, tileSize, .25f);
        }
    }
}
