using System.Collections;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Shows the camera's picture like a mirror, with a button that takes a photo.</summary>
sealed class CameraPage : ProfilePage
{
    readonly Texture tex_live = new() { Width = 780, Height = 780, Radius = Theme.PanelRadius };
    readonly Label lbl_noPicture = new("Profile_cam_dark")
    {
        FontSize = Theme.Lead, Colour = Theme.WhiteText2, MaxLines = 2, Width = 700,
        Active = false,
    };
    readonly PrimaryButton btn_live_yes = new("Profile_btn_shoot", "camera")
    {
        Anchor = Anchor.Right, Width = 414, Height = 112,
        Enabled = false,
    };

    /// <param name="onTaken">Called with a square photo, which the receiver must dispose.</param>
    public CameraPage(Action<SKImage> onTaken)
    {
        btn_live_yes.Tapped = () =>
        {
            var shot = AvatarController.Instance.TakeScreenShot();
            Close();
            if (shot != null)
                onTaken(shot);
        };

        Top = new TopBar("Profile_cam_title") { BackTapped = Close };
        Counter = new Counter { Children = [btn_live_yes] };
        Glow = new(0, 590);
        Content =
        [
            new Box
            {
                Width = 812, Height = 812, Radius = Theme.DialogRadius, Colour = Theme.Shade,
                Children = [lbl_noPicture, tex_live],
            },
        ];
        Add(new CameraUpdater(this));
    }

    public override void Close()
    {
        AvatarController.Instance.Unprepare();
        base.Close();
    }

    sealed class CameraUpdater(CameraPage page) : Component
    {
        protected override void OnStart()
        {
            AvatarController.Instance.Prepare(page.tex_live);
            StartRoutine(ShowHintLater());
        }

        /// <summary>Shows a hint after 5 seconds. The camera's first picture covers it.</summary>
        IEnumerator ShowHintLater()
        {
            yield return Wait.RealSeconds(5);
            page.lbl_noPicture.Active = true;
        }

        protected override void OnStep() => page.btn_live_yes.Enabled = AvatarController.Instance.HasPicture;

        protected override void OnDisable() => AvatarController.Instance?.Unprepare();
    }
}
