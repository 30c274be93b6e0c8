using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A sheet of paper with a ledge of shade, the ground of rows, texts and controls. Its children hang inside the padding.</summary>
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

    /// <summary>Free space at the sides, and above and below.</summary>
    public Vector2 Padding
    {
        get => padding;
        set => SetAndRelayout(ref padding, value);
    }

    public virtual bool IsPaper => !Theme.HueOf(this).IsNight;

    /// <summary>Unless it was given a colour, it is dark at night.</summary>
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
