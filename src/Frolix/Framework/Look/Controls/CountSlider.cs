/*
 * Draws a slider whose whole numbers stand as dots along the track, with the chosen one enlarged
 * in the knob. The constructor sets the range and a step of 1; DrawTrack and DrawKnob receive the
 * knob's centre as an x position and share DrawNumber for the digits.
 */
using System.Globalization;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A slider with numbered steps. The knob shows the chosen number.</summary>
sealed class CountSlider : Slider
{
    public CountSlider(int minValue, int maxValue)
    {
        MinValue = minValue;
        MaxValue = maxValue;
        Step = 1;
        KnobSize = 92;
        Height = 100;
        // A held knob has radius 49 and its shadow lies 6 lower, so it ends at 105, 5 beyond the
        // height of 100.
        Bleed = new Edges(8);
    }

    protected override void DrawTrack(Painter painter, float knob)
    {
        var left = KnobSize / 2;
        // The track is inset by half a knob at both ends. With width 592 and values 1 to 6, a step
        // is 100 and number 3 sits at 46 + 200 = 246. MaxValue must be above MinValue.
        var step = (Size.X - KnobSize) / (MaxValue - MinValue);
        var middle = Size.Y / 2;
        painter.Box(left, middle - 8, Size.X - KnobSize, 16, 8, Theme.Line);
        painter.Box(left, middle - 8, knob - left, 16, 8, Theme.HueOf(this).Bright);

        for (var number = (int)MinValue; number <= MaxValue; number++)
        {
            var x = left + (number - MinValue) * step;
            // Numbers up to the knob get a bright rim, matching the filled track; the smaller
            // white dot leaves 5 of it visible.
            painter.Dot(x, middle, 34, x <= knob ? Theme.HueOf(this).Bright : Theme.Line);
            painter.Dot(x, middle, 29, Theme.White);
            DrawNumber(painter, number, x, Theme.Body, Theme.Ink2);
        }
    }

    protected override void DrawKnob(Painter painter, float x)
    {
        var middle = Size.Y / 2;
        var radius = KnobSize / 2 + (IsHeld ? 3 : 0);
        painter.Dot(x, middle + 6, radius, Theme.YolkDeep);
        painter.Dot(x, middle, radius, Theme.Yolk);
        DrawNumber(painter, (int)Value, x, Theme.H2, Theme.Ink);
        if (this.ShowsFocus)
            painter.Ring(x, middle, radius + 6, Theme.Ink, 5);
    }

    void DrawNumber(Painter painter, int number, float x, float size, SkiaSharp.SKColor colour) =>
        painter.Text(number.ToString(CultureInfo.InvariantCulture), x, Size.Y / 2, size, colour, TextAlign.Centre, heavy: true);
}
