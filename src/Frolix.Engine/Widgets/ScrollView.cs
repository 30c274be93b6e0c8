using System.Numerics;

namespace Frolix.Engine;

/// <summary>An upright rectangle, y up.</summary>
public readonly record struct Area(Vector2 Min, Vector2 Max)
{
    public Vector2 Size => Max - Min;
}

/// <summary>
/// A panel whose content can be larger than the panel.
/// The user scrolls by dragging or with the wheel. After a drag, the content glides on, and springs back at its edges.
/// Content is usually anchored at the top, or at the left if it scrolls horizontally.
/// </summary>
public class ScrollView : Panel
{
    const float WheelNotch = 150, Friction = 2.2f, FrictionBeyondEdge = 16, MinGlideSpeed = 30;

    Edges padding;
    Area content;
    Vector2 speed, draggedOffset, movedDistance, lastPointerPosition;
    long pointer = -1;

    public ScrollView()
    {
        Clips = true;
        Touchable = true;
    }

    /// <summary>The directions in which the content scrolls.</summary>
    public DragAxes Axes { get; set; } = DragAxes.Vertical;

    /// <summary>Whether the user can scroll. If not, only code does.</summary>
    public bool UserCanScroll { get; set; } = true;

    /// <summary>Whether the view ignores drags if all content fits, so that a parent can take them.</summary>
    public bool ScrollsOnlyWhenNeeded { get; set; } = true;

    /// <summary>
    /// Whether scrolling ends at the content's edges.
    /// The user can drag a little further, but the content then springs back.
    /// </summary>
    public bool LimitsToContent { get; set; } = true;

    /// <summary>Free space around the content.</summary>
    public Edges Padding
    {
        get => padding;
        set => SetAndRelayout(ref padding, value);
    }

    /// <summary>
    /// The rectangle around the content and its <see cref="Padding"/>, in the panel's own space.
    /// <see cref="SceneObject.Shift"/> has no effect on it.
    /// </summary>
    public Area ContentBounds => content;

    /// <summary>The visible part of the panel's own space.</summary>
    public Area VisibleArea => new(ClipOffset - Size / 2, ClipOffset + Size / 2);

    /// <summary>Whether a point of the scene is in the visible area.</summary>
    public bool Shows(Vector2 point)
    {
        var from = FromWorld(point) - ClipOffset;
        return MathF.Abs(from.X) < Size.X / 2 && MathF.Abs(from.Y) < Size.Y / 2;
    }

    /// <summary>The directions in which the content is larger than the panel.</summary>
    public DragAxes Overflow
    {
        get
        {
            var excess = content.Size - Size;
            var across = excess.X > .5f ? DragAxes.Horizontal : DragAxes.None;
            var down = excess.Y > .5f ? DragAxes.Vertical : DragAxes.None;
            return Axes & (across | down);
        }
    }

    /// <summary>The nearest offset at which nothing beyond the content is visible.</summary>
    public Vector2 ClampToContent(Vector2 offset)
    {
        var overflow = Overflow;
        var min = content.Min + Size / 2;
        var max = content.Max - Size / 2;
        return new Vector2(
            overflow.HasFlag(DragAxes.Horizontal) ? Math.Clamp(offset.X, min.X, max.X) : 0,
            overflow.HasFlag(DragAxes.Vertical) ? Math.Clamp(offset.Y, min.Y, max.Y) : 0);
    }

    /// <summary>Scrolls a point of the panel's space to the middle, as far as the content allows.</summary>
    public void ScrollTo(Vector2 offset, bool animated = true)
    {
        speed = Vector2.Zero;
        var to = LimitsToContent ? ClampToContent(offset) : offset;
        if (animated && IsActive)
        {
            // A finger that drags the content would disturb the motion.
            pointer = -1;
            PanelSpring.Begin(this, to, 12);
        }
        else
        {
            StopSpring();
            Scroll(ClipOffset - to);
        }
    }

    /// <summary>Scrolls an object inside the panel to the middle, as far as the content allows.</summary>
    public void ScrollTo(SceneObject item, bool animated = true)
    {
        Scene?.Layout();
        ScrollTo(FromWorld(item.WorldPosition), animated);
    }

    /// <summary>Scrolls as little as necessary to show the whole widget and some space around it.</summary>
    public void Reveal(Widget item, bool animated = true, float margin = 24)
    {
        Scene?.Layout();
        var middle = FromWorld(item.WorldPosition);
        var maxDistance = Vector2.Max(Vector2.Zero, (Size - item.Size) / 2 - new Vector2(margin));
        ScrollTo(Vector2.Clamp(ClipOffset, middle - maxDistance, middle + maxDistance), animated);
    }

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        Vector2 min = new(float.MaxValue), max = new(float.MinValue);
        foreach (var child in Children)
            Include(child, Vector2.Zero, Vector2.One, ref min, ref max);

        var newContent = min.X > max.X
            ? default
            : new Area(min - new Vector2(padding.Left, padding.Bottom), max + new Vector2(padding.Right, padding.Top));
        if (newContent == content)
            return;
        content = newContent;
        OnScrolled();
        // The content may have become smaller, so that the view must spring back.
        StartAnimating();
    }

    static void Include(SceneObject o, Vector2 origin, Vector2 scale, ref Vector2 min, ref Vector2 max)
    {
        if (!o.Active)
            return;
        origin += o.Position * scale;
        scale *= o.Scale;
        if (o is Widget { Size: { X: > 0, Y: > 0 } size })
        {
            min = Vector2.Min(min, origin - size * scale / 2);
            max = Vector2.Max(max, origin + size * scale / 2);
            return;
        }
        foreach (var child in o.Children)
            Include(child, origin, scale, ref min, ref max);
    }

    void StopSpring()
    {
        if (Get<PanelSpring>() is { } spring)
            spring.Enabled = false;
    }

    // ---- drag and wheel

    /// <summary>While the content glides, a tap only stops it, and doesn't choose a row.</summary>
    protected internal override bool ShieldsChildren => pointer < 0 && speed.Length() > 250;

    protected internal override bool TakesDrag(DragAxes direction) =>
        UserCanScroll && ((ScrollsOnlyWhenNeeded ? Overflow : Axes) & direction) != 0;

    protected internal override void OnPress(bool down)
    {
        if (down)
            speed = Vector2.Zero;
        StartAnimating();
        base.OnPress(down);
    }

    protected internal override void OnDragStart(DragStep step)
    {
        if (pointer >= 0)
            return;
        StopSpring();
        pointer = step.Pointer;
        lastPointerPosition = Parent!.FromWorld(step.Position);
        draggedOffset = MapBeyondEdge(ClipOffset, ShownToDragged);
        speed = movedDistance = Vector2.Zero;
        StartAnimating();
        base.OnDragStart(step);
    }

    protected internal override void OnDrag(DragStep step)
    {
        if (step.Pointer != pointer)
            return;
        var pointerPosition = Parent!.FromWorld(step.Position);
        var movement = pointerPosition - lastPointerPosition;
        lastPointerPosition = pointerPosition;
        if (!Axes.HasFlag(DragAxes.Horizontal))
            movement.X = 0;
        if (!Axes.HasFlag(DragAxes.Vertical))
            movement.Y = 0;

        draggedOffset -= movement;
        var oldOffset = ClipOffset;
        Scroll(ClipOffset - MapBeyondEdge(draggedOffset, DraggedToShown));
        movedDistance += ClipOffset - oldOffset;
        base.OnDrag(step);
    }

    protected internal override void OnDragEnd(DragStep step)
    {
        if (step.Pointer != pointer)
            return;
        pointer = -1;
        base.OnDragEnd(step);
    }

    /// <summary>Applies a curve to the distance between an offset and the content's edge.</summary>
    Vector2 MapBeyondEdge(Vector2 offset, Func<float, float, float> curve)
    {
        if (!LimitsToContent)
            return offset;
        var edge = ClampToContent(offset);
        var beyond = offset - edge;
        return edge + new Vector2(curve(beyond.X, Size.X), curve(beyond.Y, Size.Y));
    }

    /// <summary>
    /// Converts how far content is dragged beyond its edge to how far it moves:
    /// less and less, and at most a third of the panel's size.
    /// </summary>
    static float DraggedToShown(float beyond, float panelSize) =>
        panelSize <= 0 ? 0 : beyond / (1 + 1.8f * MathF.Abs(beyond) / panelSize) * .55f;

    /// <summary>The inverse of <see cref="DraggedToShown"/>.</summary>
    static float ShownToDragged(float shown, float panelSize) =>
        panelSize <= 0 ? 0 : shown / (.55f - 1.8f * Math.Min(MathF.Abs(shown) / panelSize, .3f));

    protected internal override bool OnWheel(Vector2 notches)
    {
        var directions = UserCanScroll ? Overflow : DragAxes.None;
        if (directions == DragAxes.Horizontal && notches.X == 0)
            notches.X = -notches.Y;
        if (!directions.HasFlag(DragAxes.Horizontal))
            notches.X = 0;
        if (!directions.HasFlag(DragAxes.Vertical))
            notches.Y = 0;

        // Notches that arrive during the motion add up.
        var from = Get<PanelSpring>() is { Enabled: true } spring ? spring.Target : ClipOffset;
        var to = from + notches * WheelNotch;
        if (LimitsToContent)
            to = ClampToContent(to);
        if (Vector2.Distance(to, from) < .5f)
            return false;

        speed = Vector2.Zero;
        PanelSpring.Begin(this, to, 16);
        return true;
    }

    protected internal override bool Animate(float seconds)
    {
        if (seconds <= 0)
            return true;
        if (pointer >= 0)
        {
            speed += (movedDistance / seconds - speed) * (1 - MathF.Exp(-40 * seconds));
            movedDistance = Vector2.Zero;
            return true;
        }
        if (Get<PanelSpring>() is { Enabled: true })
        {
            speed = Vector2.Zero;
            return false;
        }

        var edge = LimitsToContent ? ClampToContent(ClipOffset) : ClipOffset;
        if (speed != Vector2.Zero)
        {
            var outside = Vector2.Distance(edge, ClipOffset) > .5f;
            var (friction, minSpeed) = outside ? (FrictionBeyondEdge, 10 * MinGlideSpeed) : (Friction, MinGlideSpeed);
            speed *= MathF.Exp(-friction * seconds);
            if (speed.Length() > minSpeed)
            {
                Scroll(-speed * seconds);
                return true;
            }
            speed = Vector2.Zero;
        }

        if (Platform.Current.Input.IsTouching(this))
            return true;
        if (Vector2.Distance(edge, ClipOffset) > .5f)
            PanelSpring.Begin(this, edge, 12);
        return false;
    }

    private protected override void OnActiveChanged(bool active)
    {
        pointer = -1;
        speed = Vector2.Zero;
        base.OnActiveChanged(active);
    }
}
