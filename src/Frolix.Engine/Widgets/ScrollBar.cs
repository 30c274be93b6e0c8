using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Shows which part of a scroll view's content is visible, and scrolls it.
/// Place it next to or over the view, not inside. It is invisible if all content fits.
/// </summary>
public class ScrollBar : Widget
{
    readonly ScrollView view;
    readonly bool isHorizontal;
    SKColor colour = SKColors.White.WithAlpha(110);
    float grip;

    public ScrollBar(ScrollView view, bool isHorizontal = false)
    {
        this.view = view;
        this.isHorizontal = isHorizontal;
        Touchable = true;
        DragDirections = isHorizontal ? DragAxes.Horizontal : DragAxes.Vertical;
        view.Scrolled += Redraw;
        Anchor = isHorizontal ? Anchor.FillBottom : Anchor.FillRight;
        if (isHorizontal)
            Height = 12;
        else
            Width = 12;
    }

    public SKColor Colour
    {
        get => colour;
        set => SetAndRedraw(ref colour, value);
    }

    bool IsNeeded => view.Overflow.HasFlag(DragDirections);

    float Length => isHorizontal ? Size.X : Size.Y;

    /// <summary>The thumb's position from the left or top, and its length.</summary>
    (float Start, float Length) Thumb
    {
        get
        {
            Area all = view.ContentBounds, visible = view.VisibleArea;
            var (whole, part) = isHorizontal ? (all.Size.X, visible.Size.X) : (all.Size.Y, visible.Size.Y);
            var hiddenBefore = isHorizontal ? visible.Min.X - all.Min.X : all.Max.Y - visible.Max.Y;
            // The thumb gets shorter while content is dragged beyond its edge.
            var hidden = Math.Max(0, -hiddenBefore) + Math.Max(0, hiddenBefore + part - whole);
            var shortest = Math.Min(Length, 3 * Math.Min(Size.X, Size.Y));
            var length = Math.Clamp(Length * (part - hidden) / whole, shortest, Length);
            var scrollFraction = Math.Clamp(hiddenBefore / (whole - part), 0, 1);
            return ((Length - length) * scrollFraction, length);
        }
    }

    protected internal override void Draw(Painter painter)
    {
        if (!IsNeeded)
            return;
        var (start, length) = Thumb;
        DrawThumb(painter, isHorizontal ? SKRect.Create(start, 0, length, Size.Y) : SKRect.Create(0, start, Size.X, length));
    }

    protected virtual void DrawThumb(Painter painter, SKRect thumb) =>
        painter.Box(thumb.Left, thumb.Top, thumb.Width, thumb.Height, Math.Min(thumb.Width, thumb.Height) / 2, colour);

    protected internal override bool Contains(Vector2 point) => IsNeeded && base.Contains(point);

    protected internal override void OnDragStart(DragStep step)
    {
        var (start, length) = Thumb;
        var from = PositionOnBar(step.Position - step.Total);
        // If a drag begins outside of the thumb, the thumb's middle moves to the pointer.
        grip = from >= start && from <= start + length ? from - start : length / 2;
        OnDrag(step);
    }

    protected internal override void OnDrag(DragStep step)
    {
        var length = Thumb.Length;
        Area all = view.ContentBounds;
        var scrollFraction = Math.Clamp((PositionOnBar(step.Position) - grip) / Math.Max(1, Length - length), 0, 1);
        var offset = view.ClipOffset;
        if (isHorizontal)
            offset.X = all.Min.X + view.Size.X / 2 + scrollFraction * (all.Size.X - view.Size.X);
        else
            offset.Y = all.Max.Y - view.Size.Y / 2 - scrollFraction * (all.Size.Y - view.Size.Y);
        view.ScrollTo(offset, animated: false);
    }

    float PositionOnBar(Vector2 world)
    {
        var localPoint = FromWorld(world);
        return isHorizontal ? localPoint.X + Size.X / 2 : Size.Y / 2 - localPoint.Y;
    }
}
