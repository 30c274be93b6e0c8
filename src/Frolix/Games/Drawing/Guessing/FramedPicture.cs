using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>A wooden picture frame. Its children fill it.</summary>
class FramedPicture : Widget
{
    public const float FrameWidth = 18;

    public FramedPicture() => Bleed = new Edges(0, 0, 0, Theme.PanelLedgeHeight);

    protected override Vector2 MeasureContent() => base.MeasureContent() + new Vector2(2 * FrameWidth);

    protected override void ArrangeChildren()
    {
        foreach (var child in Children.OfType<Widget>())
            PlaceChild(child, Vector2.Zero, Size - new Vector2(2 * FrameWidth));
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, FrameWidth, Theme.PanelLedgeHeight, Theme.PanelLedgeColour);
        p.Box(0, 0, Size.X, Size.Y, FrameWidth, Theme.Wood);
        p.Frame(FrameWidth / 2, FrameWidth / 2, Size.X - FrameWidth, Size.Y - FrameWidth, 4, Theme.WoodEdge, 4);
        p.Box(FrameWidth, FrameWidth, Size.X - 2 * FrameWidth, Size.Y - 2 * FrameWidth, 0, SKColors.White);
    }
}
