using System.Numerics;

namespace Frolix.Engine;

/// <summary>
/// Children in cells of one size. A side of <see cref="Cell"/> that is 0 is worked out:
/// the width from the grid's own and the number of columns, otherwise from the largest child.
/// </summary>
public class UIGrid : Cells
{
    Vector2 cell;
    bool vertical, reflows;
    Anchor align;
    float lastLine;

    public Vector2 Cell
    {
        get => cell;
        set => Change(ref cell, value);
    }

    /// <summary>
    /// Whether lines run downwards and follow each other to the right.
    /// <see cref="Cells.Columns"/> then counts the cells of a column.
    /// </summary>
    public bool Vertical
    {
        get => vertical;
        set => Change(ref vertical, value);
    }

    /// <summary>
    /// Whether a line takes as many cells as fit into the grid's width,
    /// up to <see cref="Cells.Columns"/> when that is set. Not for vertical grids.
    /// </summary>
    public bool Reflows
    {
        get => reflows;
        set => Change(ref reflows, value);
    }

    /// <summary>Where the cells sit in a grid that is larger than they need.</summary>
    public Anchor Align
    {
        get => align;
        set => Change(ref align, value);
    }

    /// <summary>Where the cells of a last line that is not full sit: 0 at its start, .5 in the middle, 1 at its end.</summary>
    public float LastLine
    {
        get => lastLine;
        set => Change(ref lastLine, value);
    }

    readonly record struct Plan(int PerLine, int Lines, Vector2 Cell, Vector2 Size);

    /// <param name="width">The grid's width; NaN while it is asked for its natural one.</param>
    Plan Make(List<SceneObject> items, float width)
    {
        var count = items.Count;
        if (count == 0)
            return default;

        var size = cell;
        if (size.X <= 0 || size.Y <= 0)
        {
            var most = Vector2.Zero;
            foreach (var item in items)
                most = Vector2.Max(most, OuterSizeOf(item));
            if (size.X <= 0)
            {
                size.X = !float.IsNaN(width) && Columns > 0 && !vertical
                    ? Math.Max(0, (width - Gap * (Columns - 1)) / Columns)
                    : most.X;
            }
            if (size.Y <= 0)
                size.Y = most.Y;
        }

        var perLine = Columns > 0 ? Math.Min(Columns, count) : count;
        if (reflows && !vertical && !float.IsNaN(width))
            perLine = Math.Clamp((int)((width + Gap + .01f) / Math.Max(1, size.X + Gap)), 1, perLine);
        var lines = (count + perLine - 1) / perLine;

        var (across, down) = vertical ? (lines, perLine) : (perLine, lines);
        var gaps = vertical ? new Vector2(LineGap, Gap) : new Vector2(Gap, LineGap);
        return new Plan(perLine, lines, size, new Vector2(across, down) * (size + gaps) - gaps);
    }

    protected override Vector2 MeasureContent() => Make(Items, HasWidth ? Width : float.NaN).Size;

    protected override float HeightFor(float width) => Make(Items, width).Size.Y;

    protected override void ArrangeChildren()
    {
        var items = Items;
        var plan = Make(items, Size.X);
        var point = align.Point();
        var free = Size - plan.Size;
        var start = new Vector2(free.X * (1 + point.X) / 2, free.Y * (1 - point.Y) / 2);

        for (var i = 0; i < items.Count; i++)
        {
            var (line, at) = Math.DivRem(i, plan.PerLine);
            var place = (float)at;
            if (line == plan.Lines - 1)
                place += lastLine * (plan.PerLine * plan.Lines - items.Count);
            var corner = vertical
                ? new Vector2(line * (plan.Cell.X + LineGap), place * (plan.Cell.Y + Gap))
                : new Vector2(place * (plan.Cell.X + Gap), line * (plan.Cell.Y + LineGap));
            Put(items[i], start + corner, plan.Cell);
        }
    }
}

/// <summary>
/// Children in lines under each other, as large as they are shown:
/// each column as wide as its widest child and each line as high as its highest.
/// </summary>
public class UITable : Cells
{
    (float[] Widths, float[] Heights) Make(List<SceneObject> items)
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
        var (widths, heights) = Make(Items);
        return new Vector2(
            widths.Sum() + Gap * (widths.Length - 1),
            heights.Sum() + LineGap * Math.Max(0, heights.Length - 1));
    }

    protected override void ArrangeChildren()
    {
        var items = Items;
        var (widths, heights) = Make(items);
        var corner = Vector2.Zero;
        for (var i = 0; i < items.Count; i++)
        {
            var (line, column) = Math.DivRem(i, widths.Length);
            if (column == 0 && line > 0)
                corner = new Vector2(0, corner.Y + heights[line - 1] + LineGap);
            var grown = OuterSizeOf(items[i]) * (items[i].Scale - Vector2.One);
            Put(items[i], corner + grown / 2, new Vector2(widths[column], heights[line]) - grown);
            corner.X += widths[column] + Gap;
        }
    }
}
