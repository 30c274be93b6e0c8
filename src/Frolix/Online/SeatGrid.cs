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
    static readonly Vector2 Least = new(194, 250);

    /// <summary>So many places are shown even when they are free.</summary>
    const int UsualSeats = 10;

    const float Gap = Theme.TileGap;

    /// <summary>Free space round the grid: tiles paint beyond their edges, and a list cuts that off.</summary>
    public const float Around = 20;

    /// <summary>How fast tiles run to their places: the share of the way in a second, so to speak.</summary>
    const float Haste = 14;

    readonly Dictionary<Widget, Vector2> places = [];
    readonly FreeSeat free = new();
    int limit, columns, seats;
    Vector2 tile;

    /// <param name="invite">What a tap on the free seat does.</param>
    public SeatGrid(Action invite)
    {
        Anchor = Anchor.FillTop;
        Margin = new Edges(Around, 0);
        Y = -Around;
        free.Tapped = invite;
        Add(free);
    }

    /// <summary>The most players that the room takes; 0 for any number.</summary>
    public int Limit
    {
        get => limit;
        set => Change(ref limit, value);
    }

    /// <summary>The height that can be seen. With very many players the grid is higher, and its parent scrolls.</summary>
    float Room => ((Widget)Parent!).Size.Y - 2 * Around;

    List<Widget> Players => [.. Children.OfType<Widget>().Where(c => c.Active && c != free)];

    int UpToLimit(int count) => limit > 0 ? Math.Min(limit, count) : count;

    /// <summary>The number of columns that makes the tiles largest, and their size. Whole lines are as wide as the grid.</summary>
    (int Columns, Vector2 Tile) Plan(int players, float width)
    {
        var count = Math.Max(players, UpToLimit(UsualSeats));
        var best = (Columns: 1, Tile: Vector2.Zero);
        for (var across = 1; across <= count; across++)
        {
            var size = TileSize(across, (count + across - 1) / across);
            if (Math.Min(size.X, size.Y * .75f) > Math.Min(best.Tile.X, best.Tile.Y * .75f))
                best = (across, size);
        }

        if (best.Tile.X >= Least.X && best.Tile.Y >= Least.Y)
            return best;

        var most = Math.Max(1, (int)((width + Gap) / (Least.X + Gap)));
        return (most, TileSize(most, 1) with { Y = Least.Y });

        Vector2 TileSize(int across, int down) => new((width - Gap * (across - 1)) / across, (Room - Gap * (down - 1)) / down);
    }

    protected override float HeightFor(float width)
    {
        var count = Players.Count;
        var (across, size) = Plan(count, width);
        return Math.Max(Room, (count + across - 1) / across * (size.Y + Gap) - Gap);
    }

    Vector2 PlaceOf(int seat) =>
        new Vector2(seat % columns, -(seat / columns)) * (tile + new Vector2(Gap))
        + new Vector2(tile.X - Size.X, Size.Y - tile.Y) / 2;

    protected override void ArrangeChildren()
    {
        var players = Players;
        (columns, tile) = Plan(players.Count, Size.X);
        var lines = (Math.Max(players.Count, UpToLimit(UsualSeats)) + columns - 1) / columns;
        seats = Math.Max(players.Count, UpToLimit(lines * columns));
        Redraw();
        free.Visible = players.Count < seats;

        List<Widget> taken = [.. players, free];
        var moves = false;
        for (var i = 0; i < taken.Count; i++)
        {
            var at = PlaceOf(Math.Min(i, seats - 1));
            // Nobody sees where they were in the last room.
            if (!IsActive)
            {
                taken[i].Shift = Vector2.Zero;
            }
            else if (places.TryGetValue(taken[i], out var before) && before != at)
            {
                taken[i].Shift += before - at;
                moves = true;
            }
            places[taken[i]] = at;
            PlaceChild(taken[i], at, tile);
        }

        foreach (var gone in places.Keys.Except(taken).ToArray())
            places.Remove(gone);
        if (moves)
            StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        var moves = false;
        foreach (var widget in places.Keys)
            if (widget.Shift != Vector2.Zero)
            {
                widget.Shift = widget.Shift.Length() < .5f ? Vector2.Zero : widget.Shift * MathF.Exp(-Haste * seconds);
                moves |= widget.Shift != Vector2.Zero;
            }
        return moves;
    }

    protected override void Draw(Painter p)
    {
        for (var i = Players.Count + 1; i < seats; i++)
        {
            var corner = PlaceOf(i) * new Vector2(1, -1) + (Size - tile) / 2;
            FreeSeat.PaintOutline(p, corner.X, corner.Y, tile, .25f);
        }
    }
}
