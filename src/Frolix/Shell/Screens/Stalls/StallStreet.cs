using System.Numerics;
using Frolix.Engine;

namespace Frolix.Shell;

/// <summary>
/// Arranges the stalls in rows of the same length, so that they are as large as the window allows.
/// If a space would stay empty, a wide stall fills it.
/// </summary>
sealed class StallStreet : Widget
{
    const float Gap = 28, RowGap = 30, DefaultWidth = 440, MaxWidth = 516, MaxHeight = 570, DefaultHeight = 530;
    const int MaxStallsPerRow = 6;

    /// <summary>
    /// Stalls can be narrower or lower than their default size by this factor.
    /// If that isn't enough, they shrink as a whole, with their texts.
    /// </summary>
    const float MinScale = .8f;

    protected override bool IsDrawn => false;

    protected override bool IsScaleFinal => true;

    protected override void ArrangeChildren()
    {
        var stalls = Children.OfType<StallCard>().Where(c => c.Active).ToList();
        var lines = Math.Max(1, (stalls.Count + MaxStallsPerRow - 1) / MaxStallsPerRow);
        while (ScaleIn(lines + 1) > Math.Max(ScaleIn(lines), MinScale))
            lines++;

        var columns = Columns(lines);
        Zoom = Math.Max(Math.Min(1, ScaleIn(lines) / MinScale), ScaleIn(lines));
        var area = Size / Zoom;
        var width = Math.Min(lines == 1 ? DefaultWidth : MaxWidth, (area.X + Gap) / columns - Gap);
        var height = Math.Min(MaxHeight, (area.Y + RowGap) / lines - RowGap);

        var wide = columns * lines == stalls.Count ? null : stalls.Find(s => s.Stall.CanBeWide) ?? stalls[^1];
        if (wide != null)
        {
            stalls.Remove(wide);
            stalls.Insert(columns, wide);
        }

        var cellIndex = 0;
        foreach (var stall in stalls)
        {
            var (line, column) = Math.DivRem(cellIndex, columns);
            var columnSpan = stall == wide ? 2 : 1;
            cellIndex += columnSpan;
            var position = new Vector2(column + (columnSpan - columns) / 2f, (lines - 1) / 2f - line)
                * new Vector2(width + Gap, height + RowGap);
            PlaceChild(stall, position, new Vector2(columnSpan * (width + Gap) - Gap, height));
        }

        int Columns(int lines) => Math.Max(1, (stalls.Count + lines - 1) / lines);

        float ScaleIn(int lines) => Math.Min(
            (Size.X + Gap) / Columns(lines) / (DefaultWidth + Gap),
            (Size.Y + RowGap) / lines / (DefaultHeight + RowGap));
    }
}
