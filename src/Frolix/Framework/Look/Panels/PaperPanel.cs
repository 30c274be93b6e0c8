using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A paper panel with a ledge, the background for rows, texts and controls.
/// Anchors of its children refer to the area within the padding.
/// </summary>
public class PaperPanel : Box, ISurface
{
    Vector2 padding = new(Theme.Gap5);
    SKColor defaultColour = Theme.Paper;

    public PaperPanel()
    {
        Colour = defaultColour;
        Radius = Theme.PanelRadius;
        Ledge = Theme.PanelLedgeHeight;
        LedgeColour = Theme.PanelLedgeColour;
    }

    /// <summary>X is the padding at the left and right, and Y at the top and bottom.</summary>
    public Vector2 Padding
    {
        get => padding;
        set => SetAndRelayout(ref padding, value);
    }

    public virtual bool IsPaper => !Theme.HueOf(this).IsNight;

    /// <summary>Makes the panel dark at night, unless its colour has been changed.</summary>
    protected override void Draw(Painter painter)
    {
        if (Colour == defaultColour)
        {
            defaultColour = Theme.HueOf(this).Paper;
            Colour = defaultColour;
        }
        base.Draw(painter);
    }

    protected override Vector2 MeasureContent() => base.MeasureContent() + 2 * padding;

    protected override float HeightFor(float width)
    {
        var heights = Children.OfType<Widget>().Where(c => c.Active).Select(c => MeasureChild(c, width - 2 * padding.X).Y);
        return heights.DefaultIfEmpty().Max() + 2 * padding.Y;
    }

    protected override void ArrangeChildren()
    {
        for (var i = 0; i < Children.Count; i++)
            if (Children[i] is Widget { Active: true } child)
                PlaceChildByAnchor(child, Size - 2 * padding);
    }
}
