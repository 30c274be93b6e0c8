using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A scene object with a size that can be drawn and touched. A size that is not set comes from the content (texts, rows) or
/// from a Fill anchor. Draw in <see cref="Draw"/>; call <see cref="Redraw"/> before changing what it shows.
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

    /// <summary>Where the widget hangs in its parent.</summary>
    public Anchor Anchor
    {
        get => anchor;
        set => SetAndRelayout(ref anchor, value);
    }

    /// <summary>Distance from the anchor's point to the right.</summary>
    public float X
    {
        get => x;
        set => SetAndRelayout(ref x, value);
    }

    /// <summary>Distance from the anchor's point upwards.</summary>
    public float Y
    {
        get => y;
        set => SetAndRelayout(ref y, value);
    }

    /// <summary>What a Fill anchor leaves free, and the space around the widget in a row, column or grid.</summary>
    public Edges Margin
    {
        get => margin;
        set => SetAndRelayout(ref margin, value);
    }

    /// <summary>Width in units. NaN, the initial value, takes it from the content or the anchor.</summary>
    public float Width
    {
        get =>
            IsWidthSet ? width
            : anchor.FillsWidth() || isSizeFromContainer ? size.X
            : Measure().X;
        set => SetAndRelayout(ref width, value);
    }

    /// <summary>Height in units; as <see cref="Width"/>.</summary>
    public float Height
    {
        get =>
            IsHeightSet ? height
            : anchor.FillsHeight() || isSizeFromContainer ? size.Y
            : HeightFor(Width);
        set => SetAndRelayout(ref height, value);
    }

    /// <summary>The share of a row's or column's free space that this widget takes; 0 takes none.</summary>
    public float Grow
    {
        get => grow;
        set => SetAndRelayout(ref grow, value);
    }

    /// <summary>The size that the layout gave.</summary>
    public Vector2 Size => size;

    public override Vector2 Position
    {
        get => base.Position;
        set
        {
            // The layout keeps the displacement, as if X and Y had been set.
            x += value.X - base.Position.X;
            y += value.Y - base.Position.Y;
            SetPosition(value);
        }
    }

    /// <summary>Whether the width was set rather than measured.</summary>
    protected bool IsWidthSet => !float.IsNaN(width);

    protected internal bool IsHeightSet => !float.IsNaN(height);

    /// <summary>The size that the content asks for.</summary>
    public Vector2 Measure()
    {
        if (MeasureDirty)
        {
            MeasureDirty = false;
            measuredSize = MeasureContent();
        }
        return measuredSize;
    }

    /// <summary>The natural size: by default, the room that the children need around the middle.</summary>
    protected virtual Vector2 MeasureContent()
    {
        var maxSize = Vector2.Zero;
        foreach (var child in Children)
            if (child is Widget { Active: true } widget)
                maxSize = Vector2.Max(maxSize, IsWidthSet ? widget.OuterSizeIn(width) : widget.OuterSize);
        return maxSize;
    }

    /// <summary>The natural height at this width; texts that wrap override it.</summary>
    protected virtual float HeightFor(float width) => Measure().Y;

    /// <summary>The size that the widget wants when it may use this width: the set one, else the content's.</summary>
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

    /// <summary>The size with the margin around it; what a container has to keep free. A side that fills asks for nothing.</summary>
    protected internal Vector2 OuterSize => OuterSizeIn(0);

    /// <summary>As <see cref="OuterSize"/>, when the widget may use this width.</summary>
    internal Vector2 OuterSizeIn(float available) => NaturalSize(available) + new Vector2(margin.TotalHorizontal, margin.TotalVertical);

    internal override void Place(Vector2 area) => PlaceByAnchor(Vector2.Zero, area);

    /// <summary>Used by containers: hangs the widget by its anchor into an area of this size around a point.</summary>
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

    /// <summary>Used by containers: puts the widget's middle here, plus its own X and Y, with this size.</summary>
    protected internal void PlaceWithSize(Vector2 middle, Vector2 size)
    {
        isSizeFromContainer = true;
        SetPositionAndSize(middle, size);
    }

    /// <summary>For layouts of one's own: the size that a child wants when it may use this width, with its margin.</summary>
    protected static Vector2 MeasureChild(Widget child, float available) => child.OuterSizeIn(available);

    /// <summary>For layouts of one's own: puts a child's middle here, from this widget's middle, with this size.</summary>
    protected static void PlaceChild(Widget child, Vector2 middle, Vector2 size) => child.PlaceWithSize(middle, size);

    /// <summary>
    /// For layouts of one's own: hangs a child by its anchor in an area of this size around this widget's middle,
    /// or around a point from there.
    /// </summary>
    protected static void PlaceChildByAnchor(Widget child, Vector2 area, Vector2 middle = default) => child.PlaceByAnchor(middle, area);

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

    /// <summary>Called when the layout has given a new size.</summary>
    protected virtual void OnSizeChanged() { }

    /// <summary>Gives the children their places; by default each hangs by its own anchor.</summary>
    protected virtual void ArrangeChildren()
    {
        // A child may add siblings while it is placed.
        for (var i = 0; i < Children.Count; i++)
            if (Children[i].Active)
                Children[i].Place(size);
    }

    /// <summary>Called each frame after <see cref="StartAnimating"/> until it returns false. Seconds are unscaled.</summary>
    protected internal virtual bool Animate(float seconds) => false;

    /// <summary>Has <see cref="Animate"/> called from the next frame on.</summary>
    protected void StartAnimating() => Scene?.AddAnimation(this);

    /// <summary>Says that the widget's own picture changes; call it before or after the change, in the same frame.</summary>
    public void Redraw() => MarkMoved();

    /// <summary>The same for a part of it, in drawing space.</summary>
    public void RedrawPart(SKRect area)
    {
        area.Offset(-size.X / 2, -size.Y / 2);
        Scene?.RecordPartChange(this, area);
    }

    /// <summary>Sets a field that changes the layout.</summary>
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

    /// <summary>Mixed into the widget's own pixels by its alpha; its children are not affected.</summary>
    public SKColor BlendColor
    {
        get => blendColor;
        set => SetAndRedraw(ref blendColor, value);
    }

    /// <summary>Brightens (above 1) or darkens the widget's own pixels.</summary>
    public float GammaCorrection
    {
        get => gammaCorrection;
        set => SetAndRedraw(ref gammaCorrection, value);
    }

    /// <summary>Whether the subtree fades as one picture rather than each part by itself. For things whose parts overlap.</summary>
    public bool FadesAsOne { get; set; }

    /// <summary>How far the picture reaches beyond the widget's rectangle: ledges, shadows, rings.</summary>
    public Edges Bleed { get; set; }

    /// <summary>Whether the widget's scale is there to stay, so that the pictures below it are kept in its size.</summary>
    protected internal virtual bool IsScaleFinal => false;

    /// <summary>Draws the widget's own picture. (0, 0) is its top left corner, y points down, lengths are units.</summary>
    protected internal virtual void Draw(Painter painter) { }

    /// <summary>Whether <see cref="Draw"/> shows anything; plain containers skip it.</summary>
    protected internal virtual bool IsDrawn => true;

    /// <summary>Whether <see cref="Draw"/> fills the whole rectangle without a gap, so that what lies under it need not be drawn.</summary>
    protected internal virtual bool IsOpaque => false;

    internal override SKRect DrawnArea => !IsDrawn || size.X <= 0 && size.Y <= 0
        ? SKRect.Empty
        : new SKRect(
            -size.X / 2 - Bleed.Left - 1, -size.Y / 2 - Bleed.Top - 1,
            size.X / 2 + Bleed.Right + 1, size.Y / 2 + Bleed.Bottom + 1);

    /// <summary>
    /// The part of the widget, in its drawing space, outside of which its children are cut off; null when they may reach out.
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
