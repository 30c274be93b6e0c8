using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools.Calculators;

/// <summary>A row of numbers from 1 to 13. They are aligned with the stops of a slider that has the same width.</summary>
sealed class NumberScale : Widget
{
    public const int Count = 13;

    const float MaxNumberWidth = 74;

    readonly float knobSize = new SliderBar().KnobSize;
    readonly float bandHeight;

    /// <param name="hasBands">Whether there is space for <see cref="GetBands"/>.</param>
    public NumberScale(bool hasBands = false)
    {
        bandHeight = hasBands ? 44 : 0;
        Height = 86 + bandHeight;
        Anchor = Anchor.FillMiddle;
        // The first and the last number are wider than the slider's knob and extend beyond the edges.
        Bleed = new Edges((MaxNumberWidth - knobSize) / 2, 0);
    }

    /// <summary>How strongly a number is highlighted, from 0 to 3.</summary>
    public Func<int, int> StrengthOf { get; init; } = _ => 0;

    /// <summary>Texts below ranges of numbers, with the first and last number of each range.</summary>
    public Func<IEnumerable<(int From, int To, string Text)>> GetBands { get; init; } = () => [];

    float MiddleOf(int number) => knobSize / 2 + (number - 1) * (Size.X - knobSize) / (Count - 1);

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        SKColor[] fills = [Theme.Paper2, hue.Tint, hue.Field, hue.Deep];
        var width = Math.Min(MaxNumberWidth, (Size.X - knobSize) / (Count - 1) - 8);
        var height = Size.Y - bandHeight;
        for (var n = 1; n <= Count; n++)
        {
            var strength = StrengthOf(n);
            var ink = strength switch
            {
                0 => Theme.Ink2,
                1 => Theme.Ink,
                _ => Theme.White,
            };
            p.Box(MiddleOf(n) - width / 2, 0, width, height, 12, fills[strength]);
            p.Text($"{n}", MiddleOf(n), height / 2, Theme.Lead, ink, TextAlign.Centre, heavy: true);
        }
        foreach (var (from, to, text) in GetBands())
        {
            var left = MiddleOf(from) - width / 2;
            var right = MiddleOf(to) + width / 2;
            var y = height + 10;
            p.Box(left, y, right - left, 5, 2.5f, hue.Field);
            p.Text(text, (left + right) / 2, y + 23, Theme.Small, hue.Field, TextAlign.Centre, heavy: true);
        }
    }
}
