using System.Globalization;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// The time left, to be read from across the room: a bar that runs empty, with the seconds on it.
/// It is red and beats in the last ten.
/// </summary>
sealed class TimeBar : Widget
{
    const int Alarm = 10;
    const float Beat = .35f;

    float left = 1, beat = Beat;
    int seconds;

    public TimeBar() => Bleed = new Edges(40);

    /// <summary>The share of the time that is left.</summary>
    public float Left
    {
        get => left;
        set => Show(ref left, Math.Clamp(value, 0, 1));
    }

    public int Seconds
    {
        get => seconds;
        set => Show(ref seconds, Math.Max(0, value));
    }

    /// <summary>Shows 00:30 rather than 30.</summary>
    public bool InMinutes { get; init; }

    /// <summary>Whether there is enough time for a calm colour.</summary>
    public bool IsCalm => seconds > Alarm;

    /// <summary>Swells once.</summary>
    public void Knock()
    {
        beat = 0;
        StartAnimating();
    }

    protected override bool Animate(float passed)
    {
        beat = Math.Min(Beat, beat + passed);
        Zoom = 1 + .08f * Ease.Swell(beat / Beat);
        return beat < Beat;
    }

    protected override void Draw(Painter p)
    {
        const float inset = 10;
        var high = Size.Y - 2 * inset;
        var size = .95f * high;
        var text = InMinutes ? JUtils.SecondsToString(seconds) : seconds.ToString(CultureInfo.InvariantCulture);
        p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, IsCalm ? Theme.HueOf(this).Deep : Theme.RedDeep);
        p.Text(text, Size.X / 2, Size.Y / 2, size, Theme.White, TextAlign.Centre, heavy: true);

        // It shrinks towards its middle, where the seconds are, and ends as a dot.
        var wide = high + (Size.X - 2 * inset - high) * left;
        var full = SKRect.Create((Size.X - wide) / 2, inset, wide, high);
        var count = p.Canvas.Save();
        p.ClipRound(full, high / 2);
        p.Box(full.Left, full.Top, full.Width, full.Height, 0, IsCalm ? Theme.Yolk : Theme.Red);
        p.Text(text, Size.X / 2, Size.Y / 2, size, IsCalm ? Theme.Ink : Theme.White, TextAlign.Centre, heavy: true);
        p.Canvas.RestoreToCount(count);
    }
}
