using System.Numerics;

namespace Frolix.Engine;

/// <summary>
/// Arranges its children in lines of cells.
/// The child's anchor applies within its cell, so a child with a Fill anchor fills the cell.
/// </summary>
public abstract class CellContainer : Widget
{
    int columns;
    float gap;
    float lineGap = float.NaN;
    bool skipsInactive = true;
    Comparison<SceneObject>? order;

    /// <summary>The maximum number of cells in a line. 0 for a single line.</summary>
    public int Columns
    {
        get => columns;
        set => SetAndRelayout(ref columns, value);
    }

    /// <summary>The gap between neighbouring cells of a line.</summary>
    public float Gap
    {
        get => gap;
        set => SetAndRelayout(ref gap, value);
    }

    /// <summary>The gap between lines. By default the same as <see cref="Gap"/>.</summary>
    public float LineGap
    {
        get => float.IsNaN(lineGap) ? gap : lineGap;
        set => SetAndRelayout(ref lineGap, value);
    }

    /// <summary>Whether inactive children get no cell.</summary>
    public bool SkipsInactive
    {
        get => skipsInactive;
        set => SetAndRelayout(ref skipsInactive, value);
    }

    /// <summary>
    /// The order of the children, for example <see cref="ByName"/>.
    /// Null for the drawing order, which also decides about equal children.
    /// </summary>
    public Comparison<SceneObject>? Order
    {
        get => order;
        set => SetAndRelayout(ref order, value);
    }

    /// <summary>Sorts objects by their names.</summary>
    public static int ByName(SceneObject a, SceneObject b) => string.CompareOrdinal(a.Name, b.Name);

    /// <summary>The children that have a cell, in the order of the cells.</summary>
    public List<SceneObject> Items
    {
        get
        {
            var items = new List<SceneObject>(Children.Count);
            for (var i = 0; i < Children.Count; i++)
                if (Children[i].Active || !skipsInactive)
                    items.Add(Children[i]);
            return order == null ? items : [.. items.Order(Comparer<SceneObject>.Create(order))];
        }
    }

    /// <summary>
    /// Lays out the children immediately instead of before the next picture.
    /// Call this, too, if the result of <see cref="Order"/> may have changed.
    /// </summary>
    public void Reposition()
    {
        Relayout();
        Scene?.Layout();
    }

    protected internal override bool IsDrawn => false;

    private protected static Vector2 OuterSizeOf(SceneObject item) => item is Widget widget ? widget.OuterSize : Vector2.Zero;

    /// <summary>
    /// Places a child in its cell.
    /// The corner is the top left corner of the cell, measured from the container's top left corner, y down.
    /// </summary>
    private protected void PlaceInCell(SceneObject item, Vector2 corner, Vector2 cellSize)
    {
        var middle = new Vector2(corner.X + cellSize.X / 2 - Size.X / 2, Size.Y / 2 - corner.Y - cellSize.Y / 2);
        if (item is not Widget widget)
        {
            item.SetPosition(middle);
            item.Place(cellSize);
            return;
        }

        // A child that fills its cell subtracts its margin itself.
        var margin = widget.Margin;
        if (!widget.Anchor.FillsWidth())
        {
            middle.X += (margin.Left - margin.Right) / 2;
            cellSize.X -= margin.TotalHorizontal;
        }
        if (!widget.Anchor.FillsHeight())
        {
            middle.Y += (margin.Bottom - margin.Top) / 2;
            cellSize.Y -= margin.TotalVertical;
        }
        widget.PlaceByAnchor(middle, cellSize);
    }
}
