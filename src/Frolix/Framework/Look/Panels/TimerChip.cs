using System.Globalization;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>The remaining time. In the last ten seconds it is red and swells every second.</summary>
public sealed class TimerChip : Chip
{
    const int AlarmSeconds = 10;
    int seconds = -1;
    float beatProgress = 1;

    public TimerChip(float fontSize = Theme.Lead) : base(ChipKind.Now, icon: "timer", fontSize: fontSize) => Seconds = 0;

    /// <summary>The remaining seconds. Call this as often as you like: the chip only changes for a new value.</summary>
    public int Seconds
    {
        get => seconds;
        set
        {
            value = Math.Max(0, value);
            if (seconds == value)
                return;

            var isCountingDown = seconds == value + 1;
            seconds = value;
            Label.Text = string.Create(CultureInfo.InvariantCulture, $"{value / 60}:{value % 60:00}");
            Kind = value <= AlarmSeconds ? ChipKind.Alarm : ChipKind.Now;

            if (isCountingDown && value <= AlarmSeconds && IsActive)
            {
                beatProgress = 0;
                StartAnimating();
            }
        }
    }

    protected override bool Animate(float passed)
    {
        beatProgress = Math.Min(1, beatProgress + passed / .3f);
        Zoom = 1 + .12f * Ease.Swell(beatProgress);
        return beatProgress < 1;
    }
}
