using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A label whose colour follows what it lies on: ink on paper, white on a coloured ground and on panels at night.</summary>
public sealed class SurfaceLabel : Label
{
    public SurfaceLabel(string key = "")
    {
        if (key.Length > 0)
            Key = key;
    }

    /// <summary>For what matters less.</summary>
    public bool IsSecondary { get; init; }

    /// <summary>A colour that stays whatever it lies on.</summary>
    internal SKColor? FixedColour { get; init; }

    protected override void Draw(Painter painter)
    {
        Colour = FixedColour ?? Theme.TextOn(this, IsSecondary);
        base.Draw(painter);
    }
}
