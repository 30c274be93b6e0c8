using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A label that is dark on paper and light on a coloured ground, unless it is given a colour.</summary>
public abstract class GroundLabel : Label
{
    protected GroundLabel(string key, float size, SKColor onPaper, SKColor onColour)
    {
        FontSize = size;
        Colour = onColour;
        if (key.Length > 0)
            Key = key;
        Add(new WhenShown(() =>
        {
            if (Colour == onPaper || Colour == onColour)
                Colour = Theme.IsOnPaper(this) ? onPaper : onColour;
        }));
    }
}

/// <summary>The title of a panel or of a part of a screen.</summary>
public sealed class Heading : GroundLabel
{
    public Heading(string key = "", float size = Theme.H2) : base(key, size, Theme.Ink, Theme.White) => Heavy = true;
}

/// <summary>An explanation of any number of lines. Give it a width or a Fill anchor, so that it wraps.</summary>
public sealed class BodyText : GroundLabel
{
    public BodyText(string key = "", float size = Theme.Body) : base(key, size, Theme.Ink2, Theme.WhiteText2) => Lines = 0;
}
