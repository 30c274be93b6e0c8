using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>The well in which the board lies, always whole, and the light on the cell that a held tile would get.</summary>
sealed class RummiBoard : Widget
{
    const int tile_width = 120, tile_height = 160;

    /// <summary>
    /// How far around the well a tile still counts as dropped on it,
    /// and the part of a row that stays free above and below the board.
    /// </summary>
    const float Reach = 48, Spare = .2f;

    RummiBoardData shown = new();
    (int X, int Y)? lit, left;
    float light, alarm;

    public RummiBoard()
    {
        Anchor = Anchor.FillCentre;
        Grow = 1;
    }

    /// <summary>What one unit of a tile's own size is here.</summary>
    public float TileZoom => Scaled * tile_width / RummiTileInstance.CellWidth;

    float Scaled =>
        Math.Min(1, Math.Min((Size.X - 32) / (tile_width * shown.width), Size.Y / ((shown.height + Spare) * tile_height)));

    Vector2 Cell => Scaled * new Vector2(tile_width, tile_height);

    Vector2 Middle => new Vector2(shown.minX + shown.maxX, shown.minY + shown.maxY) / 2;

    /// <summary>Makes room for this board. Places are told by its size from now on.</summary>
    public void RefreshScale(RummiBoardData board)
    {
        if ((board.minX, board.maxX, board.minY, board.maxY) == (shown.minX, shown.maxX, shown.minY, shown.maxY))
            return;
        shown = board;
        Redraw();
    }

    /// <summary>The middle of a cell, from the board's.</summary>
    public Vector2 Place(int x, int y) => (new Vector2(x, y) - Middle) * Cell;

    /// <summary>The nearest cell to a point, which may lie a row above or below the board; null for a point beside both.</summary>
    public (int X, int Y)? IsIntercept(Vector2 point)
    {
        // In a flat window the well ends before the next row does.
        if (MathF.Abs(point.X) > Size.X / 2 + Reach
            || MathF.Abs(point.Y) > Math.Max(Size.Y / 2 + Reach, (shown.height / 2f + 1) * Cell.Y))
        {
            return null;
        }
        var at = point / Cell + Middle;
        return (Math.Clamp((int)MathF.Round(at.X), shown.minX, shown.maxX), (int)MathF.Round(at.Y));
    }

    /// <summary>Lights the cell that the held tile would get, and marks the one that it left; null for none.</summary>
    public void Light((int X, int Y)? cell, (int X, int Y)? origin)
    {
        if (cell != null && lit == null)
        {
            light = 0;
            StartAnimating();
        }
        Show(ref lit, cell);
        Show(ref left, origin);
    }

    /// <summary>The player's time is running out.</summary>
    public void Alarm()
    {
        alarm = 1;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        light = Math.Min(1, light + seconds / Motion.Tap);
        alarm = Math.Max(0, alarm - seconds / Motion.Show);
        Redraw();
        return light < 1 || alarm > 0;
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Colours.Fade(Theme.Shade, .22f));
        if (alarm > 0)
            p.Frame(5, 5, Size.X - 10, Size.Y - 10, Theme.PanelRadius - 5, Colours.Fade(Theme.Red, alarm), 10);

        var face = TileZoom * new Vector2(RummiTileInstance.FaceWidth, RummiTileInstance.FaceHeight + RummiTileInstance.Thick);
        if (left is { } origin && origin != lit)
        {
            var corner = Corner(origin);
            p.Frame(corner.X + 3, corner.Y + 3, face.X - 6, face.Y - 6, 12, Colours.Fade(Theme.White, .45f), 4, [12, 10]);
        }
        if (lit is { } cell)
        {
            var corner = Corner(cell);
            p.Box(corner.X, corner.Y, face.X, face.Y, 14, Colours.Fade(Theme.White, .28f * light));
        }

        Vector2 Corner((int X, int Y) at)
        {
            var place = Place(at.X, at.Y);
            return new Vector2(place.X, -place.Y) + (Size - face) / 2;
        }
    }
}
