using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>
/// The window of a stall: widgets in the coordinates of the games' pictures, 360 × 240 from the top left corner,
/// as large as they fit and standing on the counter.
/// </summary>
class ArtPanel : Panel
{
    const float Wide = 360, Tall = 240;

    readonly Dictionary<Widget, SKRect> places = [];

    protected float Ratio => Math.Min(Size.X / Wide, Size.Y / Tall);

    /// <summary>Puts a widget on top of the others.</summary>
    protected T Put<T>(T widget, float x = 0, float y = 0, float width = Wide, float height = Tall) where T : Widget
    {
        places[widget] = SKRect.Create(x, y, width, height);
        Add(widget);
        return widget;
    }

    protected override void ArrangeChildren()
    {
        foreach (var (widget, place) in places)
        {
            if (!widget.Active)
                continue;
            var middle = new Vector2(place.MidX - Wide / 2, Tall - place.MidY) * Ratio - new Vector2(0, Size.Y / 2);
            PlaceChild(widget, middle, new Vector2(place.Width, place.Height) * Ratio);
        }
    }
}
