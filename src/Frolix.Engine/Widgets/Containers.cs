using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Holds other widgets and, with <see cref="Clips"/>, cuts them off at its edge. It fills its parent unless told otherwise.
/// A clipped panel scrolls by moving itself and its <see cref="ClipOffset"/> in opposite directions; see <see cref="Scroll"/>.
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

    /// <summary>The middle of the visible area from the panel's middle, y up.</summary>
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

    /// <summary>Raised when the visible area has moved over the content, or the content has changed its size.</summary>
    public event Action? Scrolled;

    protected void OnScrolled() => Scrolled?.Invoke();

    /// <summary>Moves the content by this much, while the visible area stays where it is.</summary>
    public void Scroll(Vector2 by)
    {
        Position += by;
        ClipOffset -= by;
    }

    /// <summary>Corner radius of the visible area.</summary>
    public float CornerRadius { get; set; }

    protected internal override bool IsDrawn => false;

    protected internal override SKRect? Clip => clips ? SKRect.Create(clipOffset.X, -clipOffset.Y, Size.X, Size.Y) : null;

    protected internal override float ClipRadius => CornerRadius;

    protected internal override bool Contains(Vector2 point) =>
        Clip is { } clip ? clip.Contains(point.X, point.Y) : base.Contains(point);
}

/// <summary>Scrolls a panel smoothly to a place and then switches itself off. A panel carries at most one.</summary>
public sealed class PanelSpring : Component
{
    /// <summary>Where the panel's <see cref="Panel.ClipOffset"/> goes. The panel itself may be laid out anew on the way.</summary>
    public Vector2 Target { get; set; }

    /// <summary>How fast: the share of the way that is covered each second, so to speak; 8 is calm, 16 brisk.</summary>
    public float Strength { get; set; } = 8;

    /// <summary>Called once, when the panel has arrived.</summary>
    public Action? Finished { get; set; }

    /// <summary>Starts towards a new offset, or turns there when the panel is already on its way.</summary>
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

/// <summary>Children side by side from left to right, or with <see cref="Column"/> from top to bottom.</summary>
public abstract class LinearLayout(bool isHorizontal) : Widget
{
    float gap;
    float justify = .5f, align = .5f;

    /// <summary>Space between neighbours.</summary>
    public float Gap
    {
        get => gap;
        set => SetAndRelayout(ref gap, value);
    }

    /// <summary>Where the children sit along the line when there is room left: 0 at its start, 1 at its end.</summary>
    public float Justify
    {
        get => justify;
        set => SetAndRelayout(ref justify, value);
    }

    /// <summary>Where they sit across the line: 0 at the top or left, 1 at the bottom or right.</summary>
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
            used += isHorizontal ? sizes[i].X + children[i].Margin.TotalHorizontal : sizes[i].Y + children[i].Margin.TotalVertical;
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

/// <summary>Children side by side.</summary>
public sealed class Row() : LinearLayout(isHorizontal: true);

/// <summary>Children one below the other.</summary>
public sealed class Column() : LinearLayout(isHorizontal: false);
