using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A row of equally wide buttons, or the parts of a sentence: texts, player tags and pictures.
/// It adapts when the texts change. If the row is too wide, it is scaled down as a whole.
/// </summary>
public sealed class BtnLayout : Widget
{
    public enum Alignment { Center, Left, Right }

    float scale = 1;
    float minMiddleDistance, maxRowWidth;
    float spacing = Theme.Gap4;
    float minButtonWidth;
    float maxButtonWidth = float.PositiveInfinity;
    bool hasUniformWidth = true, hasUniformFontSize = true;
    Alignment align;

    /// <summary>The scale of the whole row.</summary>
    public float mainScale
    {
        get => scale;
        set => SetAndRelayout(ref scale, value);
    }

    /// <summary>The minimum distance between the middles of neighbouring children.</summary>
    public float minDist
    {
        get => minMiddleDistance;
        set => SetAndRelayout(ref minMiddleDistance, value);
    }

    /// <summary>If the row is wider than this, it is scaled down. 0 for no limit. A fixed width limits the row too.</summary>
    public float maxDist
    {
        get => maxRowWidth;
        set => SetAndRelayout(ref maxRowWidth, value);
    }

    /// <summary>The gap between neighbours.</summary>
    public float minSpacing
    {
        get => spacing;
        set => SetAndRelayout(ref spacing, value);
    }

    /// <summary>
    /// The position of the children if the row has more width than they need.
    /// With Right, the first child is at the right.
    /// </summary>
    public Alignment alignment
    {
        get => align;
        set => SetAndRelayout(ref align, value);
    }

    /// <summary>Whether all buttons are as wide as the widest one.</summary>
    public bool uniformWidth
    {
        get => hasUniformWidth;
        set => SetAndRelayout(ref hasUniformWidth, value);
    }

    /// <summary>Whether all buttons get the same font size if one text has to shrink.</summary>
    public bool uniformFontSize
    {
        get => hasUniformFontSize;
        set => SetAndRelayout(ref hasUniformFontSize, value);
    }

    /// <summary>The minimum width of a button.</summary>
    public float minWidth
    {
        get => minButtonWidth;
        set => SetAndRelayout(ref minButtonWidth, value);
    }

    /// <summary>The maximum width of a button. Longer texts shrink.</summary>
    public float maxWidth
    {
        get => maxButtonWidth;
        set => SetAndRelayout(ref maxButtonWidth, value);
    }

    protected override bool IsDrawn => false;

    /// <summary>Updates the layout immediately instead of before the next frame.</summary>
    public void Refresh()
    {
        Relayout();
        Scene?.Layout();
    }

    /// <summary>The active children with their sizes, and the distance from the first child's middle to each middle.</summary>
    (Widget Child, Vector2 Size, float Middle)[] MeasureRow(out Vector2 rowSize)
    {
        var row = Children.OfType<Widget>()
            .Where(c => c.Active)
            .Select(c => (Child: c, Size: MeasureChild(c, 0), Middle: 0f))
            .ToArray();
        rowSize = Vector2.Zero;
        if (row.Length == 0)
            return row;

        foreach (ref var entry in row.AsSpan())
            if (entry.Child is Button)
                entry.Size.X = Math.Max(minButtonWidth, Math.Min(maxButtonWidth, entry.Size.X));
        if (hasUniformWidth)
        {
            var width = row.Where(e => e.Child is Button).Select(e => e.Size.X).DefaultIfEmpty().Max();
            foreach (ref var entry in row.AsSpan())
                if (entry.Child is Button)
                    entry.Size.X = width;
        }

        for (var i = 1; i < row.Length; i++)
            row[i].Middle = row[i - 1].Middle + Math.Max(minMiddleDistance, spacing + (row[i - 1].Size.X + row[i].Size.X) / 2);
        rowSize = new Vector2(row[^1].Middle + (row[0].Size.X + row[^1].Size.X) / 2, row.Max(e => e.Size.Y));
        return row;
    }

    float ScaleFor(float width) => scale * (maxRowWidth > 0 && width > maxRowWidth ? maxRowWidth / width : 1);

    protected override Vector2 MeasureContent()
    {
        MeasureRow(out var rowSize);
        return rowSize * ScaleFor(rowSize.X);
    }

    protected override void ArrangeChildren()
    {
        var row = MeasureRow(out var rowSize);
        if (row.Length == 0)
            return;

        var zoom = ScaleFor(rowSize.X);
        if (rowSize.X * zoom > Size.X + .5f)
            zoom = Size.X / rowSize.X;
        Zoom = zoom;
        if (hasUniformFontSize)
            Button.ShrinkTogether([.. from entry in row where entry.Child is Button select ((Button)entry.Child, entry.Size.X)]);

        var start = align == Alignment.Center ? -rowSize.X / 2 : -Size.X / zoom / 2;
        foreach (var (child, size, middle) in row)
        {
            var x = start + row[0].Size.X / 2 + middle;
            PlaceChild(child, new Vector2(align == Alignment.Right ? -x : x, 0), size);
        }
    }
}
