using System.Globalization;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>The time left. In the last ten seconds it turns red and beats once a second.</summary>
public sealed class TimerChip : Chip
{
    const int Alarm = 10;
    int seconds = -1;
    float beat = 1;

    public TimerChip(float size = Theme.Lead) : base(ChipKind.Now, icon: "timer", size: size) => Seconds = 0;

    /// <summary>Set it as often as you like; only whole seconds are shown.</summary>
    public int Seconds
    {
        get => seconds;
        set
        {
            value = Math.Max(0, value);
            if (seconds == value)
                return;

            var runs = seconds == value + 1;
            seconds = value;
            Label.Text = string.Create(CultureInfo.InvariantCulture, $"{value / 60}:{value % 60:00}");
            Kind = value <= Alarm ? ChipKind.Alarm : ChipKind.Now;

            if (runs && value <= Alarm && IsActive)
            {
                beat = 0;
                StartAnimating();
            }
        }
    }

    protected override bool Animate(float passed)
    {
        beat = Math.Min(1, beat + passed / .3f);
        Zoom = 1 + .12f * Ease.Swell(beat);
        return beat < 1;
    }
}
