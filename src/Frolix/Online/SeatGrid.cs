using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>
/// The tiles of the players in a lobby, as large as possible, and the free seats after them.
/// The first free seat invites friends. The others are outlines that fill the last row.
/// When players arrive or leave, the other tiles move to their new positions.
/// </summary>
sealed class SeatGrid : Widget
{
    /// <summary>On a smaller tile, the picture would be hard to recognise.</summary>
    static readonly Vector2 MinTileSize = new(194, 250);

    /// <summary>At least this many seats are shown, even if they are free.</summary>
    const int MinSeats = 10;

    const float Gap = Theme.TileGap;

    /// <summary>Free space around the grid. Tiles draw beyond their edges, and a list would cut that off.</summary>
    public const float BleedMargin = 20;

    /// <summary>The speed of moving tiles. The remaining distance decreases exponentially at this rate per second.</summary>
    const float MoveSpeed = 14;

    readonly Dictionary<Widget, Vector2> positions = [];
    readonly FreeSeat freeSeat = new();
    int limit, columnCount, seatCount;
    Vector2 tileSize;

    /// <param name="onInvite">Called when the player taps the free seat.</param>
    public SeatGrid(Action onInvite)
    {
        Anchor = Anchor.FillTop;
        Margin = new Edges(BleedMargin, 0);
        Y = -BleedMargin;
        freeSeat.Tapped = onInvite;
        Add(freeSeat);
    }

    /// <summary>Adds a player's tile. The free seat stays behind all tiles, because it may be moving.</summary>
    public void AddPlayer(Widget tile, int index) => Insert(index + 1, tile);

    /// <summary>The maximum number of players in the room; 0 for no limit.</summary>
    public int Limit
    {
        get => limit;
        set => SetAndRelayout(ref limit, value);
    }

    /// <summary>The visible height. With very many players the grid is higher, and its parent scrolls.</summary>
    float AvailableHeight => ((Widget)Parent!).Size.Y - 2 * BleedMargin;

    List<Widget> Players => [.. Children.OfType<Widget>().Where(c => c.Active && c != freeSeat)];

    int UpToLimit(int count) => limit > 0 ? Math.Min(limit, count) : count;

    /// <summary>
    /// Finds the number of columns with the largest tiles, and the size of these tiles.
    /// Full rows are as wide as the grid.
    /// </summary>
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

        Vector2 TileSizeFor(int columns, int rows) =>
            new((width - Gap * (columns - 1)) / columns, (AvailableHeight - Gap * (rows - 1)) / rows);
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
            // The grid isn't visible yet, so the tiles don't have to move from their positions in the last room.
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
