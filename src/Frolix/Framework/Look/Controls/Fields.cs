using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A slider for settings. It has the screen's bright colour.</summary>
public sealed class SliderBar : Slider
{
    public SliderBar()
    {
        Height = 56;
        Bleed = new Edges(8);
    }

    protected override void DrawTrack(Painter painter, float knob)
    {
        var from = KnobSize / 2;
        var y = Size.Y / 2 - 8;
        painter.Box(from - 8, y, Size.X - KnobSize + 16, 16, 8, Theme.Line);
        painter.Box(from - 8, y, knob - from + 16, 16, 8, Theme.HueOf(this).Bright);
    }

    protected override void DrawKnob(Painter painter, float x)
    {
        var middle = Size.Y / 2;
        var radius = KnobSize / 2 + (IsHeld ? 3 : 0);
        painter.Dot(x, middle + 5, radius, Colours.Fade(Theme.Ink, .28f));
        painter.Dot(x, middle, radius, Theme.White);
        painter.Ring(x, middle, radius - 3, Theme.HueOf(this).Bright, 6);
        if (this.ShowsFocus)
            painter.Ring(x, middle, radius + 6, Theme.Ink, 5);
    }
}

/// <summary>A text field. It shakes if it doesn't take a letter, for example because it is full.</summary>
public sealed class InputField : TextField
{
    /// <param name="key">Key of the text that is shown while the field is empty.</param>
    public InputField(string key = "")
    {
        Height = 84;
        FontSize = Theme.Lead;
        Colour = Theme.Ink;
        CaretColour = Theme.Red;
        Padding = new Edges(28, 0);
        Placeholder.Colour = Colours.Rgb(0x5C7179);
        if (key.Length > 0)
            Placeholder.Key = key;
    }

    protected override void OnTextRefused() => Motion.Shake(this);

    protected override void DrawBack(Painter painter)
    {
        painter.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.White);
        var (colour, thickness) = IsFocused ? (Theme.Ink, 5) : (Theme.Rim, 3);
        painter.Frame(2.5f, 2.5f, Size.X - 5, Size.Y - 5, Theme.FieldRadius - 2, colour, thickness);
    }
}
