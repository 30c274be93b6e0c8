/*
 * Paints a disc and then an icon over it from three stored values, whose setters request a redraw.
 */
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A small disc with an icon, for the corner of another widget.</summary>
public sealed class Badge : Widget
{
    string icon = "";
    SKColor fill = Theme.Ink, colour = Theme.White;

    /// <summary>
    /// Equal sides make it round, because Draw uses half the height as corner radius.
    /// </summary>
    public Badge(float size) => Width = Height = size;

    public string Icon
    {
        get => icon;
        set => SetAndRedraw(ref icon, value);
    }

    public SKColor Fill
    {
        get => fill;
        set => SetAndRedraw(ref fill, value);
    }

    public SKColor Colour
    {
        get => colour;
        set => SetAndRedraw(ref colour, value);
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, fill);
        // With no icon set, only the disc is drawn. A badge of 50 passes 31 as icon size.
        if (icon.Length > 0)
            p.Icon(icon, Size.X / 2, Size.Y / 2, Size.Y * .62f, colour);
    }
}
