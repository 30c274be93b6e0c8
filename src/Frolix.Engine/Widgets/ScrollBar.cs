using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Shows which part of a scroll view's content is seen, and moves it.
/// It is placed beside or over the view, not inside it, and is invisible while everything fits.
/// </summary>
public class ScrollBar : Widget
{
    readonly ScrollView view;
    readonly bool across;
    SKColor colour = SKColors.White.WithAlpha(110);
    float grip;

    public ScrollBar(ScrollView view, bool across = false)
    {
        this.view = view;
        this.across = across;
        Touchable = true;
        Drags = across ? DragAxes.Across : DragAxes.Down;
        view.Scrolled += Redraw;
        Anchor = across ? Anchor.FillBottom : Anchor.FillRight;
        if (across)
            Height = 12;
        else
            Width = 12;
    }

    public SKColor Colour
    {
        get => colour;
        set => Show(ref colour, value);
    }

    bool IsNeeded => view.Overflow.HasFlag(Drags);

    float Length => across ? Size.X : Size.Y;

    /// <summary>Where the thumb begins, from the left or top, and how long it is.</summary>
    (float Start, float Length) Thumb
    {
        get
        {
            Area all = view.ContentBounds, seen = view.VisibleArea;
            var (whole, part) = across ? (all.Size.X, seen.Size.X) : (all.Size.Y, seen.Size.Y);
            var before = across ? seen.Min.X - all.Min.X : all.Max.Y - seen.Max.Y;
            // Content pulled past its edge squeezes the thumb against the bar's end.
            var hidden = Math.Max(0, -before) + Math.Max(0, before + part - whole);
            var shortest = Math.Min(Length, 3 * Math.Min(Size.X, Size.Y));
            var length = Math.Clamp(Length * (part - hidden) / whole, shortest, Length);
            var share = Math.Clamp(before / (whole - part), 0, 1);
            return ((Length - length) * share, length);
        }
    }

    protected internal override void Draw(Painter painter)
    {
        if (!IsNeeded)
            return;
        var (start, length) = Thumb;
        DrawThumb(painter, across ? SKRect.Create(start, 0, length, Size.Y) : SKRect.Create(0, start, Size.X, length));
    }

    protected virtual void DrawThumb(Painter painter, SKRect thumb) =>
        painter.Box(thumb.Left, thumb.Top, thumb.Width, thumb.Height, Math.Min(thumb.Width, thumb.Height) / 2, colour);

    protected internal override bool Contains(Vector2 point) => IsNeeded && base.Contains(point);

    protected internal override void OnDragStart(DragStep step)
    {
        var (start, length) = Thumb;
        var from = Along(step.Position - step.Total);
        // A drag that begins beside the thumb brings its middle there.
        grip = from >= start && from <= start + length ? from - start : length / 2;
        OnDrag(step);
    }

    protected internal override void OnDrag(DragStep step)
    {
        var length = Thumb.Length;
        Area all = view.ContentBounds;
        var share = Math.Clamp((Along(step.Position) - grip) / Math.Max(1, Length - length), 0, 1);
        var offset = view.ClipOffset;
        if (across)
            offset.X = all.Min.X + view.Size.X / 2 + share * (all.Size.X - view.Size.X);
        else
            offset.Y = all.Max.Y - view.Size.Y / 2 - share * (all.Size.Y - view.Size.Y);
        view.ScrollTo(offset, animated: false);
    }

    float Along(Vector2 world)
    {
        var at = FromWorld(world);
        return across ? at.X + Size.X / 2 : Size.Y / 2 - at.Y;
    }
}
