using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The wooden counter at the bottom of a screen, with its main buttons.
/// It is as wide as the window. Its children stay between the margins of the stage,
/// so <c>Anchor = Anchor.Right</c> is the position of the main button.
/// </summary>
public sealed class Counter : Widget
{
    const float BottomMargin = 14;
    readonly float woodHeight, edgeHeight;

    /// <param name="top">
    /// Distance of the counter from the top of the screen. <see cref="Theme.TrayTop"/> if there is a tray on it.
    /// </param>
    /// <param name="isThick">Whether the wood is thicker, as on the title screen.</param>
    public Counter(float top = Theme.CounterTop, bool isThick = false)
    {
        (woodHeight, edgeHeight) = isThick ? (36, 10) : (24, 8);
        Top = top;
        Anchor = Anchor.FillBottom;
        Height = 1280 - top - woodHeight - edgeHeight - BottomMargin;
        Y = BottomMargin;
        Bleed = new Edges(0, woodHeight + edgeHeight, 0, BottomMargin);
    }

    internal float Top { get; }

    protected override void ArrangeChildren()
    {
        var area = new Vector2(Math.Min(Size.X, Theme.StageWidth) - 2 * Theme.ScreenMargin, Size.Y);
        for (var i = 0; i < Children.Count; i++)
            if (Children[i] is Widget { Active: true } child)
                PlaceChildByAnchor(child, area);
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, -2, Size.X, Size.Y + BottomMargin + 2, 0, Theme.HueOf(this).Deep);
        // The lighter top covers the darker edge's rectangle too, so that there is no gap between them.
        p.Box(0, -woodHeight - edgeHeight, Size.X, woodHeight + edgeHeight, 0, Theme.Wood);
        p.Box(0, -edgeHeight, Size.X, edgeHeight, 0, Theme.WoodEdge);
    }
}
