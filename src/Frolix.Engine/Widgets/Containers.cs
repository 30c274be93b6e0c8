using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Contains other widgets, and hides everything outside of its edge if <see cref="Clips"/> is set.
/// By default it fills its parent.
/// To scroll, the panel moves in one direction and its <see cref="ClipOffset"/> in the other; see <see cref="Scroll"/>.
/// </summary>
public class Panel : Widget
{
    Vector2 clipOffset;
    bool clips;

    public Panel() => Anchor = Anchor.Fill;

    public bool Clips
    {
        get => clips;
        set => SetAndRedraw(ref clips, value);
    }

    /// <summary>The middle of the visible area, from the panel's middle, y up.</summary>
    public Vector2 ClipOffset
    {
        get => clipOffset;
        set
        {
            if (clipOffset == value)
                return;
            SetAndRedraw(ref clipOffset, value);
            OnScrolled();
        }
    }

    /// <summary>Raised when the content has been scrolled or has changed its size.</summary>
    public event Action? Scrolled;

    protected void OnScrolled() => Scrolled?.Invoke();

    /// <summary>Moves the content by this distance. The visible area stays at the same position on the screen.</summary>
    public void Scroll(Vector2 by)
    {
        Position += by;
        ClipOffset -= by;
    }

    /// <summary>The corner radius of the visible area.</summary>
    public float CornerRadius { get; set; }

    protected internal override bool IsDrawn => false;

    protected internal override SKRect? Clip => clips ? SKRect.Create(clipOffset.X, -clipOffset.Y, Size.X, Size.Y) : null;

    protected internal override float ClipRadius => CornerRadius;

    protected internal override bool Contains(Vector2 point) =>
        Clip is { } clip ? clip.Contains(point.X, point.Y) : base.Contains(point);
}

/// <summary>Scrolls a panel smoothly to a position, and then disables itself. A panel has at most one.</summary>
public sealed class PanelSpring : Component
{
    /// <summary>
    /// The <see cref="Panel.ClipOffset"/> at the end of the motion. The panel's layout may change in the meantime.
    /// </summary>
    public Vector2 Target { get; set; }

    /// <summary>The speed of the motion: 8 is calm, 16 is fast.</summary>
    public float Strength { get; set; } = 8;

    /// <summary>Called once, when the motion has ended.</summary>
    public Action? Finished { get; set; }

    /// <summary>Scrolls to a new offset, even if the panel is already scrolling.</summary>
    public static PanelSpring Begin(Panel panel, Vector2 target, float strength = 8)
    {
        var spring = panel.Get<PanelSpring>() ?? panel.Add(new PanelSpring());
        spring.Target = target;
        spring.Strength = strength;
        spring.Finished = null;
        spring.Enabled = true;
        return spring;
    }

    protected internal override void OnStep()
    {
        var panel = (Panel)Object;
        var distance = panel.ClipOffset - Target;
        if (distance.Length() < .4f)
        {
            panel.Scroll(distance);
            Enabled = false;
            Finished?.Invoke();
        }
        else
        {
            panel.Scroll(distance * (1 - MathF.Exp(-Strength * Clocks.UnscaledDelta)));
        }
    }
}

/// <summary>Arranges its children from left to right, or from top to bottom in a <see cref="Column"/>.</summary>
public abstract class LinearLayout(bool isHorizontal) : Widget
{
    float gap;
    float justify = .5f, align = .5f;

    /// <summary>The gap between neighbouring children.</summary>
    public float Gap
    {
        get => gap;
        set => SetAndRelayout(ref gap, value);
    }

    /// <summary>The position of the children along the line if there is free space: 0 at the beginning, 1 at the end.</summary>
    public float Justify
    {
        get => justify;
        set => SetAndRelayout(ref justify, value);
    }

    /// <summary>The position of each child across the line: 0 at the top or left, 1 at the bottom or right.</summary>
    public float Align
    {
        get => align;
        set => SetAndRelayout(ref align, value);
    }

    protected internal override bool IsDrawn => false;

    IEnumerable<Widget> ActiveChildren => Children.OfType<Widget>().Where(c => c.Active);

    protected override Vector2 MeasureContent() => MeasureChildren(IsWidthSet ? Width : float.NaN);

    protected override float HeightFor(float width) => MeasureChildren(width).Y;

    Vector2 MeasureChildren(float width)
    {
        float along = 0, across = 0;
        var count = 0;
        foreach (var child in ActiveChildren)
        {
            var size = float.IsNaN(width) || isHorizontal ? child.OuterSize : child.OuterSizeIn(width);
            along += isHorizontal ? size.X : size.Y;
            across = Math.Max(across, isHorizontal ? size.Y : size.X);
            count++;
        }
        along += gap * Math.Max(0, count - 1);
        return isHorizontal ? new Vector2(along, across) : new Vector2(across, along);
    }

    protected override void ArrangeChildren()
    {
        var children = ActiveChildren.ToArray();
        var sizes = new Vector2[children.Length];
        var used = gap * Math.Max(0, children.Length - 1);
        var grow = 0f;
        for (var i = 0; i < children.Length; i++)
        {
            sizes[i] = children[i].NaturalSize(Size.X);
            used += isHorizontal
                ? sizes[i].X + children[i].Margin.TotalHorizontal
                : sizes[i].Y + children[i].Margin.TotalVertical;
            grow += children[i].Grow;
        }

        var free = (isHorizontal ? Size.X : Size.Y) - used;
        var offset = grow > 0 ? 0 : free * justify;
        for (var i = 0; i < children.Length; i++)
        {
            var child = children[i];
            var size = sizes[i];
            var margin = child.Margin;
            if (grow > 0 && free > 0)
            {
                if (isHorizontal)
                    size.X += free * child.Grow / grow;
                else
                    size.Y += free * child.Grow / grow;
            }

            if (isHorizontal)
            {
                if (child.Anchor.FillsHeight() && !child.IsHeightSet)
                    size.Y = Size.Y - margin.TotalVertical;
                var freeAcross = Size.Y - size.Y - margin.TotalVertical;
                var x = -Size.X / 2 + offset + margin.Left + size.X / 2;
                var y = Size.Y / 2 - margin.Top - freeAcross * align - size.Y / 2;
                child.PlaceWithSize(new Vector2(x, y), size);
                offset += size.X + margin.TotalHorizontal + gap;
            }
            else
            {
                var freeAcross = Size.X - size.X - margin.TotalHorizontal;
                var x = -Size.X / 2 + margin.Left + freeAcross * align + size.X / 2;
                var y = Size.Y / 2 - offset - margin.Top - size.Y / 2;
                child.PlaceWithSize(new Vector2(x, y), size);
                offset += size.Y + margin.TotalVertical + gap;
            }
        }
    }
}

/// <summary>Arranges its children from left to right.</summary>
public sealed class Row() : LinearLayout(isHorizontal: true);

/// <summary>Arranges its children from top to bottom.</summary>
public sealed class Column() : LinearLayout(isHorizontal: false);
