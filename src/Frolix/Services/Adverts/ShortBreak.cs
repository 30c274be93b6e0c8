using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// Shows a short break instead of adverts. The games ask for an advert before eliminated players may see all roles.
/// </summary>
partial class AdsController
{
    /// <summary>Seconds.</summary>
    const float BreakTime = 5;

    /// <summary>A break is always available.</summary>
    public static bool HasRewardOrInterAd => true;

    /// <summary>Shows the break over all screens, then calls the action.</summary>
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

    /// <summary>A bar that fills during the break.</summary>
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
