using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The time limit for drawing: a picture of a clock, or three wheels for a custom time.</summary>
sealed class DrawTime : SettingPicture
{
    /// <summary>The value for a custom time from the wheels. Other values are milliseconds, or -1 for no limit.</summary>
    public const int Custom = -2;

    public const int DefaultMilliseconds = 30_000;

    const int MaxSeconds = 199;

    readonly SettingImage clock = new("time", s => s.action_time switch
    {
        -1 => "none",
        <= 30_000 => "short",
        <= 60_000 => "medium",
        _ => "long",
    });

    /// <summary>The wheels for units, tens and hundreds. Each wheel begins with its highest digit.</summary>
    readonly ScrollSteps steps_timer_1, steps_timer_2, steps_timer_3;

    readonly Row go_timer;

    public DrawTime()
    {
        Anchor = Anchor.Fill;
        steps_timer_1 = CreateWheel(9);
        steps_timer_2 = CreateWheel(9);
        steps_timer_3 = CreateWheel(1);
        Add(clock);
        Add(go_timer = new Row { Gap = Theme.Gap2, Children = [steps_timer_3, steps_timer_2, steps_timer_1] });
    }

    public static void Set(Wolf.Settings settings, int time)
    {
        settings.b_customTime = time == Custom;
        if (time != Custom)
            settings.action_time = time;
        else if (settings.action_time == -1)
            settings.action_time = DefaultMilliseconds;
    }

    public override void Show(Wolf.Settings settings)
    {
        clock.Active = !settings.b_customTime;
        go_timer.Active = settings.b_customTime;
        clock.Show(settings);

        var seconds = Math.Clamp(settings.action_time / 1000, 0, MaxSeconds);
        SetWheel(steps_timer_1, 9 - seconds % 10);
        SetWheel(steps_timer_2, 9 - seconds / 10 % 10);
        SetWheel(steps_timer_3, 1 - seconds / 100);

        static void SetWheel(ScrollSteps wheel, int step)
        {
            wheel.CanUserTurn = user.room.isHost;
            if (!wheel.IsTurnedByUser && wheel.current() != step)
                wheel.ScrollTo(step);
        }
    }

    ScrollSteps CreateWheel(int maxDigit)
    {
        var wheel = new ScrollSteps { FirstStep = 0, Width = 110, per_item = 56, Settled = UpdateCustomTime };
        wheel.Init(Enumerable.Range(0, maxDigit + 1).Select(i => (maxDigit - i).ToString(CultureInfo.InvariantCulture)), 0);
        return wheel;
    }

    void UpdateCustomTime()
    {
        var room = user.room;
        var settings = room.settings;
        if (!room.isHost || !settings.b_customTime)
            return;
        var seconds = MaxSeconds - 100 * steps_timer_3.current() - 10 * steps_timer_2.current() - steps_timer_1.current();
        settings.action_time = 1000 * Math.Max(1, seconds);
        room.UploadSettings(settings);
    }
}
