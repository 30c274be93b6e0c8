using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A scene object that has a size, and can be drawn and touched.
/// If the size isn't set, it comes from the content or from a Fill anchor.
/// Override <see cref="Draw"/> to draw the widget, and call <see cref="Redraw"/> when its picture changes.
/// </summary>
public partial class Widget : SceneObject
{
    float width = float.NaN, height = float.NaN;
    Vector2 size, measuredSize;
    Anchor anchor;
    float x, y, grow;
    bool isSizeFromContainer;
    Edges margin;
    internal bool IsAnimating;

    /// <summary>The point or side of the parent to which the widget is attached.</summary>
    public Anchor Anchor
    {
        get => anchor;
        set => SetAndRelayout(ref anchor, value);
    }

    /// <summary>The distance from the anchor's point to the right.</summary>
    public float X
    {
        get => x;
        set => SetAndRelayout(ref x, value);
    }

    /// <summary>The distance from the anchor's point upwards.</summary>
    public float Y
    {
        get => y;
        set => SetAndRelayout(ref y, value);
    }

    /// <summary>The space around the widget if it has a Fill anchor, or is in a row, column or grid.</summary>
    public Edges Margin
    {
        get => margin;
        set => SetAndRelayout(ref margin, value);
    }

    /// <summary>The width in units. By default it is NaN, and the width comes from the content or the anchor.</summary>
    public float Width
    {
        get =>
            IsWidthSet ? width
            : anchor.FillsWidth() || isSizeFromContainer ? size.X
            : Measure().X;
        set => SetAndRelayout(ref width, value);
    }

    /// <summary>The height in units. By default it is NaN, and the height comes from the content or the anchor.</summary>
    public float Height
    {
        get =>
            IsHeightSet ? height
            : anchor.FillsHeight() || isSizeFromContainer ? size.Y
            : HeightFor(Width);
        set => SetAndRelayout(ref height, value);
    }

    /// <summary>
    /// The widget's part of the free space in a row or column, relative to the Grow of the other children. 0 for none.
    /// </summary>
    public float Grow
    {
        get => grow;
        set => SetAndRelayout(ref grow, value);
    }

    /// <summary>The size after the layout.</summary>
    public Vector2 Size => size;

    public override Vector2 Position
    {
        get => base.Position;
        set
        {
            // Changes X and Y, too, so that the next layout keeps the position.
            x += value.X - base.Position.X;
            y += value.Y - base.Position.Y;
            SetPosition(value);
        }
    }

    /// <summary>Whether the width was set, so that it isn't measured.</summary>
    protected bool IsWidthSet => !float.IsNaN(width);

    protected internal bool IsHeightSet => !float.IsNaN(height);

    /// <summary>The size that the content needs.</summary>
    public Vector2 Measure()
    {
        if (MeasureDirty)
        {
            MeasureDirty = false;
            measuredSize = MeasureContent();
        }
        return measuredSize;
    }

    /// <summary>Calculates the size that the content needs. By default, this is enough for the largest child.</summary>
    protected virtual Vector2 MeasureContent()
    {
        var maxSize = Vector2.Zero;
        foreach (var child in Children)
            if (child is Widget { Active: true } widget)
                maxSize = Vector2.Max(maxSize, IsWidthSet ? widget.OuterSizeIn(width) : widget.OuterSize);
        return maxSize;
    }

    /// <summary>The height that the content needs at this width. Texts with several lines override it.</summary>
    protected virtual float HeightFor(float width) => Measure().Y;

    /// <summary>
    /// The size that the widget needs if this width is available.
    /// A size that was set comes first, then the size of the content.
    /// </summary>
    protected internal Vector2 NaturalSize(float available)
    {
        var w = IsWidthSet ? width
            : anchor.FillsWidth() ? Math.Max(0, available - margin.TotalHorizontal)
            : Measure().X;
        var h = IsHeightSet ? height
            : anchor.FillsHeight() ? 0
            : HeightFor(w);
        return new Vector2(w, h);
    }

    /// <summary>
    /// The size that a container keeps free for the widget, including its margin.
    /// A side with a Fill anchor only needs the margin.
    /// </summary>
    protected internal Vector2 OuterSize => OuterSizeIn(0);

    /// <summary>The same as <see cref="OuterSize"/> if this width is available.</summary>
    internal Vector2 OuterSizeIn(float available) =>
        NaturalSize(available) + new Vector2(margin.TotalHorizontal, margin.TotalVertical);

    internal override void Place(Vector2 area) => PlaceByAnchor(Vector2.Zero, area);

    /// <summary>Called by containers. Places the widget by its anchor within an area of this size around a point.</summary>
    protected internal void PlaceByAnchor(Vector2 middle, Vector2 area)
    {
        isSizeFromContainer = false;
        var ownSize = NaturalSize(area.X);
        var position = anchor.Point() * (area - ownSize) / 2;
        if (anchor.FillsWidth() && !IsWidthSet)
            position.X = (margin.Left - margin.Right) / 2;
        if (anchor.FillsHeight() && !IsHeightSet)
        {
            ownSize.Y = Math.Max(0, area.Y - margin.TotalVertical);
            position.Y = (margin.Bottom - margin.Top) / 2;
        }
        SetPositionAndSize(middle + position, ownSize);
    }

    /// <summary>Called by containers. Places the widget's middle at this point, plus X and Y, and sets its size.</summary>
    protected internal void PlaceWithSize(Vector2 middle, Vector2 size)
    {
        isSizeFromContainer = true;
        SetPositionAndSize(middle, size);
    }

    /// <summary>For custom layouts: the size that a child needs if this width is available, including its margin.</summary>
    protected static Vector2 MeasureChild(Widget child, float available) => child.OuterSizeIn(available);

    /// <summary>For custom layouts: places a child with this size. Its middle is measured from this widget's middle.</summary>
    protected static void PlaceChild(Widget child, Vector2 middle, Vector2 size) => child.PlaceWithSize(middle, size);

    /// <summary>
    /// For custom layouts: places a child by its anchor within an area of this size.
    /// The area's middle is measured from this widget's middle.
    /// </summary>
    protected static void PlaceChildByAnchor(Widget child, Vector2 area, Vector2 middle = default) =>
        child.PlaceByAnchor(middle, area);

    void SetPositionAndSize(Vector2 position, Vector2 newSize)
    {
        SetPosition(position + new Vector2(x, y));
        if (newSize != size)
        {
            MarkMoved();
            size = newSize;
            LayoutDirty = true;
            OnSizeChanged();
        }

        if (!LayoutDirty)
            return;
        LayoutDirty = false;
        Scene.CallGuarded(this, static w => w.ArrangeChildren());
    }

    /// <summary>Called when the layout has changed the size.</summary>
    protected virtual void OnSizeChanged() { }

    /// <summary>Places the children. By default, each child is placed by its anchor.</summary>
    protected virtual void ArrangeChildren()
    {
        // A child may add siblings while it is placed.
        for (var i = 0; i < Children.Count; i++)
            if (Children[i].Active)
                Children[i].Place(size);
    }

    /// <summary>
    /// Called once a frame after <see cref="StartAnimating"/>, until it returns false. The seconds are unscaled.
    /// </summary>
    protected internal virtual bool Animate(float seconds) => false;

    /// <summary>Calls <see cref="Animate"/> from the next frame on.</summary>
    protected void StartAnimating() => Scene?.AddAnimation(this);

    /// <summary>Causes the widget to be drawn again. Call this before or after the change, but in the same frame.</summary>
    public void Redraw() => MarkMoved();

    /// <summary>Causes a part of the widget to be drawn again. The area is in drawing space.</summary>
    public void RedrawPart(SKRect area)
    {
        area.Offset(-size.X / 2, -size.Y / 2);
        Scene?.RecordPartChange(this, area);
    }

    /// <summary>Sets a field that affects the layout.</summary>
    protected void SetAndRelayout<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Relayout();
    }

    // ---- picture

    SKColor blendColor = new(255, 255, 255, 0);
    float gammaCorrection = 1;

    /// <summary>
    /// A colour that is mixed into the widget's own picture. Its alpha is the strength. Children aren't affected.
    /// </summary>
    public SKColor BlendColor
    {
        get => blendColor;
        set => SetAndRedraw(ref blendColor, value);
    }

    /// <summary>Brightens the widget's own picture if above 1, darkens it if below.</summary>
    public float GammaCorrection
    {
        get => gammaCorrection;
        set => SetAndRedraw(ref gammaCorrection, value);
    }

    /// <summary>
    /// Whether the widget and its descendants fade as one picture.
    /// Set this if they overlap, because they would otherwise shine through each other.
    /// </summary>
    public bool FadesAsOne { get; set; }

    /// <summary>How far the picture reaches beyond the widget's rectangle, for example with a ledge or shadow.</summary>
    public Edges Bleed { get; set; }

    /// <summary>
    /// Whether the widget keeps its present scale.
    /// Images in it are then painted for this scale instead of being stretched.
    /// </summary>
    protected internal virtual bool IsScaleFinal => false;

    /// <summary>Draws the widget's own picture. (0, 0) is its top left corner, y points down, and lengths are units.</summary>
    protected internal virtual void Draw(Painter painter) { }

    /// <summary>Whether <see cref="Draw"/> shows anything. False for containers.</summary>
    protected internal virtual bool IsDrawn => true;

    /// <summary>Whether <see cref="Draw"/> fills the whole rectangle, so that everything below it needn't be drawn.</summary>
    protected internal virtual bool IsOpaque => false;

    internal override SKRect DrawnArea => !IsDrawn || size.X <= 0 && size.Y <= 0
        ? SKRect.Empty
        : new SKRect(
            -size.X / 2 - Bleed.Left - 1, -size.Y / 2 - Bleed.Top - 1,
            size.X / 2 + Bleed.Right + 1, size.Y / 2 + Bleed.Bottom + 1);

    /// <summary>
    /// The area outside of which children are hidden, in drawing space. Null if they may reach beyond the widget.
    /// </summary>
    protected internal virtual SKRect? Clip => null;

    /// <summary>The corner radius of <see cref="Clip"/>.</summary>
    protected internal virtual float ClipRadius => 0;

    internal override SKRect ClipBounds(SKRect area)
    {
        if (Clip is not { } clip)
            return area;
        clip.Offset(-size.X / 2, -size.Y / 2);
        var inner = SKRect.Intersect(area, clip);
        return Geometry.Union(OwnBounds, inner.Width > 0 && inner.Height > 0 ? inner : SKRect.Empty);
    }
}
