using System.Globalization;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A bar for the remaining time, which can be read from across a room.
/// It gets shorter and shows the seconds. In the last ten seconds it is red.
/// </summary>
sealed class TimeBar : Widget
{
    const int AlarmSeconds = 10;
    const float BeatTime = .35f;

    float remainingFraction = 1, beatElapsed = BeatTime;
    int seconds;

    public TimeBar() => Bleed = new Edges(40);

    /// <summary>The fraction of the time that remains, from 0 to 1.</summary>
    public float RemainingFraction
    {
        get => remainingFraction;
        set => SetAndRedraw(ref remainingFraction, Math.Clamp(value, 0, 1));
    }

    public int Seconds
    {
        get => seconds;
        set => SetAndRedraw(ref seconds, Math.Max(0, value));
    }

    /// <summary>Whether to show 00:30 instead of 30.</summary>
    public bool ShowsMinutes { get; init; }

    /// <summary>Whether there is still enough time for a calm colour.</summary>
    public bool IsCalm => seconds > AlarmSeconds;

    /// <summary>Makes the bar swell once.</summary>
    public void Beat()
    {
        beatElapsed = 0;
        StartAnimating();
    }

    protected override bool Animate(float passed)
    {
        beatElapsed = Math.Min(BeatTime, beatElapsed + passed);
        Zoom = 1 + .08f * Ease.Swell(beatElapsed / BeatTime);
        return beatElapsed < BeatTime;
    }

    protected override void Draw(Painter p)
    {
        const float inset = 10;
        var barHeight = Size.Y - 2 * inset;
        var fontSize = .95f * barHeight;
        var text = ShowsMinutes ? JUtils.SecondsToString(seconds) : seconds.ToString(CultureInfo.InvariantCulture);
        p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, IsCalm ? Theme.HueOf(this).Deep : Theme.RedDeep);
        p.Text(text, Size.X / 2, Size.Y / 2, fontSize, Theme.White, TextAlign.Centre, heavy: true);

        // The bar shrinks towards its middle, where the seconds are. At the end it is a dot.
        var barWidth = barHeight + (Size.X - 2 * inset - barHeight) * remainingFraction;
        var bar = SKRect.Create((Size.X - barWidth) / 2, inset, barWidth, barHeight);
        var count = p.Canvas.Save();
        p.ClipRound(bar, barHeight / 2);
        p.Box(bar.Left, bar.Top, bar.Width, bar.Height, 0, IsCalm ? Theme.Yolk : Theme.Red);
        p.Text(text, Size.X / 2, Size.Y / 2, fontSize, IsCalm ? Theme.Ink : Theme.White, TextAlign.Centre, heavy: true);
        p.Canvas.RestoreToCount(count);
    }
}
