using System.Numerics;

namespace Frolix.Engine;

/// <summary>
/// Arranges its children in cells of equal size. If a side of <see cref="CellSize"/> is 0, it is calculated:
/// the width from the grid's width and the number of columns, otherwise from the largest child.
/// </summary>
public class UIGrid : CellContainer
{
    Vector2 cellSize;
    bool isVertical, reflows;
    Anchor align;
    float lastLineAlign;

    public Vector2 CellSize
    {
        get => cellSize;
        set => SetAndRelayout(ref cellSize, value);
    }

    /// <summary>
    /// Whether the grid is filled column by column.
    /// <see cref="CellContainer.Columns"/> is then the number of cells in a column.
    /// </summary>
    public bool IsVertical
    {
        get => isVertical;
        set => SetAndRelayout(ref isVertical, value);
    }

    /// <summary>
    /// Whether a line has as many cells as fit into the grid's width,
    /// but at most <see cref="CellContainer.Columns"/> if that is set. This has no effect in vertical grids.
    /// </summary>
    public bool Reflows
    {
        get => reflows;
        set => SetAndRelayout(ref reflows, value);
    }

    /// <summary>The position of the cells if the grid is larger than necessary.</summary>
    public Anchor Align
    {
        get => align;
        set => SetAndRelayout(ref align, value);
    }

    /// <summary>
    /// The position of the cells in an incomplete last line: 0 at the beginning, .5 in the middle, 1 at the end.
    /// </summary>
    public float LastLineAlign
    {
        get => lastLineAlign;
        set => SetAndRelayout(ref lastLineAlign, value);
    }

    readonly record struct Plan(int PerLine, int Lines, Vector2 Cell, Vector2 Size);

    /// <param name="width">The grid's width. NaN if it isn't known yet.</param>
    Plan CreatePlan(List<SceneObject> items, float width)
    {
        var count = items.Count;
        if (count == 0)
            return default;

        var size = cellSize;
        if (size.X <= 0 || size.Y <= 0)
        {
            var maxSize = Vector2.Zero;
            foreach (var item in items)
                maxSize = Vector2.Max(maxSize, OuterSizeOf(item));
            if (size.X <= 0)
            {
                size.X = !float.IsNaN(width) && Columns > 0 && !isVertical
                    ? Math.Max(0, (width - Gap * (Columns - 1)) / Columns)
                    : maxSize.X;
            }
            if (size.Y <= 0)
                size.Y = maxSize.Y;
        }

        var perLine = Columns > 0 ? Math.Min(Columns, count) : count;
        if (reflows && !isVertical && !float.IsNaN(width))
            perLine = Math.Clamp((int)((width + Gap + .01f) / Math.Max(1, size.X + Gap)), 1, perLine);
        var lines = (count + perLine - 1) / perLine;

        var (across, down) = isVertical ? (lines, perLine) : (perLine, lines);
        var gaps = isVertical ? new Vector2(LineGap, Gap) : new Vector2(Gap, LineGap);
        return new Plan(perLine, lines, size, new Vector2(across, down) * (size + gaps) - gaps);
    }

    protected override Vector2 MeasureContent() => CreatePlan(Items, IsWidthSet ? Width : float.NaN).Size;

    protected override float HeightFor(float width) => CreatePlan(Items, width).Size.Y;

    protected override void ArrangeChildren()
    {
        var items = Items;
        var plan = CreatePlan(items, Size.X);
        var point = align.Point();
        var free = Size - plan.Size;
        var start = new Vector2(free.X * (1 + point.X) / 2, free.Y * (1 - point.Y) / 2);

        for (var i = 0; i < items.Count; i++)
        {
            var (line, index) = Math.DivRem(i, plan.PerLine);
            var cellInLine = (float)index;
            if (line == plan.Lines - 1)
                cellInLine += lastLineAlign * (plan.PerLine * plan.Lines - items.Count);
            var corner = isVertical
                ? new Vector2(line * (plan.Cell.X + LineGap), cellInLine * (plan.Cell.Y + Gap))
                : new Vector2(cellInLine * (plan.Cell.X + Gap), line * (plan.Cell.Y + LineGap));
            PlaceInCell(items[i], start + corner, plan.Cell);
        }
    }
}

/// <summary>
/// Arranges its children in a table.
/// Each column is as wide as its widest child, and each line as high as its highest, including their scale.
/// </summary>
public class UITable : CellContainer
{
    (float[] Widths, float[] Heights) MeasureCells(List<SceneObject> items)
    {
        var perLine = Math.Max(1, Columns > 0 ? Math.Min(Columns, items.Count) : items.Count);
        var widths = new float[perLine];
        var heights = new float[(items.Count + perLine - 1) / perLine];
        for (var i = 0; i < items.Count; i++)
        {
            var (line, column) = Math.DivRem(i, perLine);
            var size = OuterSizeOf(items[i]) * items[i].Scale;
            widths[column] = Math.Max(widths[column], size.X);
            heights[line] = Math.Max(heights[line], size.Y);
        }
        return (widths, heights);
    }

    protected override Vector2 MeasureContent()
    {
        var (widths, heights) = MeasureCells(Items);
        return new Vector2(
            widths.Sum() + Gap * (widths.Length - 1),
            heights.Sum() + LineGap * Math.Max(0, heights.Length - 1));
    }

    protected override void ArrangeChildren()
    {
        var items = Items;
        var (widths, heights) = MeasureCells(items);
        var corner = Vector2.Zero;
        for (var i = 0; i < items.Count; i++)
        {
            var (line, column) = Math.DivRem(i, widths.Length);
            if (column == 0 && line > 0)
                corner = new Vector2(0, corner.Y + heights[line - 1] + LineGap);
            var grown = OuterSizeOf(items[i]) * (items[i].Scale - Vector2.One);
            PlaceInCell(items[i], corner + grown / 2, new Vector2(widths[column], heights[line]) - grown);
            corner.X += widths[column] + Gap;
        }
    }
}
