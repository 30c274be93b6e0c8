using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The wooden counter at the bottom, where a screen's actions stand. It spans the window; what stands on it hangs between the side
/// margins of the stage, so that <c>Anchor = Anchor.Right</c> is the place of the main button.
/// </summary>
public sealed class Counter : Widget
{
    const float Wood = 24, WoodEdge = 8, Below = 14;

    /// <param name="hasTray">Higher, for a tray of pegs, cards or colours.</param>
    public Counter(bool hasTray = false)
    {
        Anchor = Anchor.FillBottom;
        Top = hasTray ? Theme.TrayTop : Theme.CounterTop;
        Height = 1280 - Top - Wood - WoodEdge - Below;
        Y = Below;
        Bleed = new Edges(0, Wood + WoodEdge, 0, Below);
    }

    /// <summary>Where the counter begins, from the screen's top.</summary>
    internal float Top { get; }

    protected override void ArrangeChildren()
    {
        var area = new Vector2(Math.Min(Size.X, Theme.StageWidth) - 2 * Theme.Side, Size.Y);
        for (var i = 0; i < Children.Count; i++)
            if (Children[i] is Widget { Active: true } child)
                HangChild(child, area);
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, -2, Size.X, Size.Y + Below + 2, 0, Theme.HueOf(this).Deep);
        p.Box(0, -Wood - WoodEdge, Size.X, Wood, 0, Theme.Wood);
        p.Box(0, -WoodEdge, Size.X, WoodEdge, 0, Theme.WoodEdge);
    }
}
