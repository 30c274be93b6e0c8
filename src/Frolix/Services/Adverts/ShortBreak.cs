using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// Where the games ask for an advert to be watched, so that those who are out may see everybody's role,
/// a short break takes its place.
/// </summary>
partial class AdsController
{
    /// <summary>How long the break lasts, in seconds.</summary>
    const float BreakTime = 5;

    /// <summary>There is always time for a break.</summary>
    public static bool HasRewardOrInterAd => true;

    /// <summary>Shows the break over everything and then runs the action.</summary>
    public static void ShowRewardOrInterAd(Action success)
    {
        user.audio.as_bgm.Pause();
        var panel = new DialogPanel("Ads_title")
        {
            Message = { Key = "Ads_message" },
            Extra = new BreakProgressBar(BreakTime) { Anchor = Anchor.FillMiddle },
        };
        Platform.Current.Scene.Root.Add(panel);
        new Sequence(unscaled: true).Wait(BreakTime).Call(() => panel.Close(() =>
        {
            panel.Destroy();
            user.audio.as_bgm.Resume();
            success();
        }));
    }

    /// <summary>A line that fills while the time passes.</summary>
    sealed class BreakProgressBar : Widget
    {
        readonly float breakTime;
        float elapsed;

        public BreakProgressBar(float breakTime)
        {
            this.breakTime = breakTime;
            Height = 20;
            Add(new WhenShown(StartAnimating));
        }

        protected override bool Animate(float seconds)
        {
            elapsed = Math.Min(elapsed + seconds, breakTime);
            Redraw();
            return elapsed < breakTime;
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, Theme.Paper2);
            p.Box(0, 0, Math.Max(Size.Y, Size.X * elapsed / breakTime), Size.Y, Size.Y / 2, Theme.Jade);
        }
    }
}
