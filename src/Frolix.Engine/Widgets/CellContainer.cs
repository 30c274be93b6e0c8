using System.Numerics;

namespace Frolix.Engine;

/// <summary>Children in lines of cells. Inside its cell a child hangs by its own anchor, so a filling one takes all of it.</summary>
public abstract class CellContainer : Widget
{
    int columns;
    float gap;
    float lineGap = float.NaN;
    bool skipsInactive = true;
    Comparison<SceneObject>? order;

    /// <summary>The most cells in a line; 0 puts all into one.</summary>
    public int Columns
    {
        get => columns;
        set => SetAndRelayout(ref columns, value);
    }

    /// <summary>Space between neighbours.</summary>
    public float Gap
    {
        get => gap;
        set => SetAndRelayout(ref gap, value);
    }

    /// <summary>Space between lines; as <see cref="Gap"/> when not set.</summary>
    public float LineGap
    {
        get => float.IsNaN(lineGap) ? gap : lineGap;
        set => SetAndRelayout(ref lineGap, value);
    }

    /// <summary>Whether inactive children give up their cells.</summary>
    public bool SkipsInactive
    {
        get => skipsInactive;
        set => SetAndRelayout(ref skipsInactive, value);
    }

    /// <summary>Which child comes first, such as <see cref="ByName"/>; null keeps the drawing order. Equal ones keep theirs.</summary>
    public Comparison<SceneObject>? Order
    {
        get => order;
        set => SetAndRelayout(ref order, value);
    }

    /// <summary>Sorts by the objects' names.</summary>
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
    /// Lays the children out now instead of before the next picture;
    /// also after something changed that <see cref="Order"/> looks at.
    /// </summary>
    public void Reposition()
    {
        Relayout();
        Scene?.Layout();
    }

    protected internal override bool IsDrawn => false;

    private protected static Vector2 OuterSizeOf(SceneObject item) => item is Widget widget ? widget.OuterSize : Vector2.Zero;

    /// <summary>Puts a child into its cell, whose top left corner is given from the container's, y down.</summary>
    private protected void PlaceInCell(SceneObject item, Vector2 corner, Vector2 cellSize)
    {
        var middle = new Vector2(corner.X + cellSize.X / 2 - Size.X / 2, Size.Y / 2 - corner.Y - cellSize.Y / 2);
        if (item is not Widget widget)
        {
            item.SetPosition(middle);
            item.Place(cellSize);
            return;
        }

        // A filling child minds its margin itself.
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
