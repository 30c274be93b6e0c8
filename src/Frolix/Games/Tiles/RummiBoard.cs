using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>
/// The area for the board, which is always completely visible. It highlights the cell that a dragged tile would get.
/// </summary>
sealed class RummiBoard : Widget
{
    const int tile_width = 120, tile_height = 160;

    /// <summary>How far outside the area a tile can still be dropped on the board.</summary>
    const float DropMargin = 48;

    /// <summary>The free height above and below the board together, as a fraction of a row.</summary>
    const float FreeRowFraction = .2f;

    RummiBoardData shownBounds = new();
    (int X, int Y)? highlightedCell, originCell;
    float highlightAlpha, alarmAlpha;

    public RummiBoard()
    {
        Anchor = Anchor.FillCentre;
        Grow = 1;
        // The highlighted cell may be one row above or below the board.
        Bleed = new Edges(0, tile_height);
    }

    /// <summary>The zoom of the tiles on the board.</summary>
    public float TileZoom => CellScale * tile_width / RummiTileInstance.CellWidth;

    float CellScale =>
        Math.Min(1, Math.Min(
            (Size.X - 32) / (tile_width * shownBounds.width),
            Size.Y / ((shownBounds.height + FreeRowFraction) * tile_height)));

    Vector2 CellSize => CellScale * new Vector2(tile_width, tile_height);

    Vector2 MiddleCell => new Vector2(shownBounds.minX + shownBounds.maxX, shownBounds.minY + shownBounds.maxY) / 2;

    /// <summary>Scales the view to the size of this board. All positions then refer to it.</summary>
    public void RefreshScale(RummiBoardData board)
    {
        if ((board.minX, board.maxX, board.minY, board.maxY)
            == (shownBounds.minX, shownBounds.maxX, shownBounds.minY, shownBounds.maxY))
        {
            return;
        }
        shownBounds = board;
        Redraw();
    }

    /// <summary>The middle of a cell, from the middle of this widget.</summary>
    public Vector2 PositionOf(int x, int y) => (new Vector2(x, y) - MiddleCell) * CellSize;

    /// <summary>
    /// The cell that is nearest to a point.
    /// It may be one row above or below the board. Null if the point is too far away.
    /// </summary>
    public (int X, int Y)? IsIntercept(Vector2 point)
    {
        // In a low window, the row above or below the board is outside this widget.
        if (MathF.Abs(point.X) > Size.X / 2 + DropMargin
            || MathF.Abs(point.Y) > Math.Max(Size.Y / 2 + DropMargin, (shownBounds.height / 2f + 1) * CellSize.Y))
        {
            return null;
        }
        var position = point / CellSize + MiddleCell;
        var minY = Math.Max(0, shownBounds.minY - 1);
        var maxY = Math.Min(RummiBoardData.MaxRows - 1, shownBounds.maxY + 1);
        return (
            Math.Clamp((int)MathF.Round(position.X), shownBounds.minX, shownBounds.maxX),
            Math.Clamp((int)MathF.Round(position.Y), minY, maxY));
    }

    /// <summary>
    /// Highlights the cell that a dragged tile would get, and marks the cell that it came from. Null for none.
    /// </summary>
    public void Highlight((int X, int Y)? cell, (int X, int Y)? origin)
    {
        if (cell != null && highlightedCell == null)
        {
            highlightAlpha = 0;
            StartAnimating();
        }
        SetAndRedraw(ref highlightedCell, cell);
        SetAndRedraw(ref originCell, origin);
    }

    /// <summary>Shows a red frame for a moment, because the player's time is running out.</summary>
    public void FlashAlarm()
    {
        alarmAlpha = 1;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        highlightAlpha = Math.Min(1, highlightAlpha + seconds / Motion.Tap);
        alarmAlpha = Math.Max(0, alarmAlpha - seconds / Motion.Show);
        Redraw();
        return highlightAlpha < 1 || alarmAlpha > 0;
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Colours.Fade(Theme.Shade, .22f));
        if (alarmAlpha > 0)
            p.Frame(5, 5, Size.X - 10, Size.Y - 10, Theme.PanelRadius - 5, Colours.Fade(Theme.Red, alarmAlpha), 10);

        var face = TileZoom * new Vector2(RummiTileInstance.FaceWidth, RummiTileInstance.FaceHeight + RummiTileInstance.EdgeHeight);
        if (originCell is { } origin && origin != highlightedCell)
        {
            var corner = Corner(origin);
            p.Frame(corner.X + 3, corner.Y + 3, face.X - 6, face.Y - 6, 12, Colours.Fade(Theme.White, .45f), 4, [12, 10]);
        }
        if (highlightedCell is { } cell)
        {
            var corner = Corner(cell);
            p.Box(corner.X, corner.Y, face.X, face.Y, 14, Colours.Fade(Theme.White, .28f * highlightAlpha));
        }

        Vector2 Corner((int X, int Y) at)
        {
            var place = PositionOf(at.X, at.Y);
            return new Vector2(place.X, -place.Y) + (Size - face) / 2;
        }
    }
}
