using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>A frame fit for a masterpiece. What it holds fills it.</summary>
class FramedPicture : Widget
{
    public const float Frame = 18;

    public FramedPicture() => Bleed = new Edges(0, 0, 0, Theme.PanelLedgeHeight);

    protected override Vector2 MeasureContent() => base.MeasureContent() + new Vector2(2 * Frame);

    protected override void ArrangeChildren()
    {
        foreach (var child in Children.OfType<Widget>())
            PlaceChild(child, Vector2.Zero, Size - new Vector2(2 * Frame));
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Frame, Theme.PanelLedgeHeight, Theme.PanelLedge);
        p.Box(0, 0, Size.X, Size.Y, Frame, Theme.Wood);
        p.Frame(Frame / 2, Frame / 2, Size.X - Frame, Size.Y - Frame, 4, Theme.WoodEdge, 4);
        p.Box(Frame, Frame, Size.X - 2 * Frame, Size.Y - 2 * Frame, 0, SKColors.White);
    }
}
