using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>
/// The window of a stall. Widgets are placed in the coordinates of the games' pictures:
/// 360 × 240, from the top left corner. They are scaled to the window, and stand at its bottom.
/// </summary>
class ArtPanel : Panel
{
    const float ArtWidth = 360, ArtHeight = 240;

    readonly Dictionary<Widget, SKRect> areas = [];

    protected float ArtScale => Math.Min(Size.X / ArtWidth, Size.Y / ArtHeight);

    /// <summary>Adds a widget above the others.</summary>
    protected T AddAt<T>(T widget, float x = 0, float y = 0, float width = ArtWidth, float height = ArtHeight) where T : Widget
    {
        areas[widget] = SKRect.Create(x, y, width, height);
        Add(widget);
        return widget;
    }

    protected override void ArrangeChildren()
    {
        foreach (var (widget, area) in areas)
        {
            if (!widget.Active)
                continue;
            var middle = new Vector2(area.MidX - ArtWidth / 2, ArtHeight - area.MidY) * ArtScale - new Vector2(0, Size.Y / 2);
            PlaceChild(widget, middle, new Vector2(area.Width, area.Height) * ArtScale);
        }
    }
}
