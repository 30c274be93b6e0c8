using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A label whose colour depends on its background:
/// dark on paper, white on a coloured background and on panels at night.
/// </summary>
public sealed class SurfaceLabel : Label
{
    public SurfaceLabel(string key = "")
    {
        if (key.Length > 0)
            Key = key;
    }

    /// <summary>Whether the text is less important, and therefore less prominent.</summary>
    public bool IsSecondary { get; init; }

    /// <summary>A colour that doesn't depend on the background. Null for the usual colour.</summary>
    internal SKColor? FixedColour { get; init; }

    protected override void Draw(Painter painter)
    {
        Colour = FixedColour ?? Theme.TextOn(this, IsSecondary);
        base.Draw(painter);
    }
}
