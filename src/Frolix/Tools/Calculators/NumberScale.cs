using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools.Calculators;

/// <summary>Numbers from 1 to 13 in a row, each above the place where a slider of the same width stops.</summary>
sealed class NumberScale : Widget
{
    public const int Count = 13;

    const float Widest = 74;

    readonly float knob = new SliderBar().KnobSize;
    readonly float band;

    /// <param name="hasBands">Whether there is room for <see cref="Bands"/>.</param>
    public NumberScale(bool hasBands = false)
    {
        band = hasBands ? 44 : 0;
        Height = 86 + band;
        Anchor = Anchor.FillMiddle;
        // The first and the last number are wider than the knob that stops there.
        Bleed = new Edges((Widest - knob) / 2, 0);
    }

    /// <summary>How strongly a number is marked, from 0 to 3.</summary>
    public Func<int, int> Strength { get; init; } = _ => 0;

    /// <summary>What stands below a run of numbers, with its first and last one.</summary>
    public Func<IEnumerable<(int From, int To, string Text)>> Bands { get; init; } = () => [];

    float At(int number) => knob / 2 + (number - 1) * (Size.X - knob) / (Count - 1);

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        SKColor[] fills = [Theme.Paper2, hue.Tint, hue.Field, hue.Deep];
        var width = Math.Min(Widest, (Size.X - knob) / (Count - 1) - 8);
        var height = Size.Y - band;
        for (var n = 1; n <= Count; n++)
        {
            var strength = Strength(n);
            var ink = strength switch
            {
                0 => Theme.Ink2,
                1 => Theme.Ink,
                _ => Theme.White,
            };
            p.Box(At(n) - width / 2, 0, width, height, 12, fills[strength]);
            p.Text($"{n}", At(n), height / 2, Theme.Lead, ink, TextAlign.Centre, heavy: true);
        }
        foreach (var (from, to, text) in Bands())
        {
            var left = At(from) - width / 2;
            var right = At(to) + width / 2;
            var y = height + 10;
            p.Box(left, y, right - left, 5, 2.5f, hue.Field);
            p.Text(text, (left + right) / 2, y + 23, Theme.Small, hue.Field, TextAlign.Centre, heavy: true);
        }
    }
}
