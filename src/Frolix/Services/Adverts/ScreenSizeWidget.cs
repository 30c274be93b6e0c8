using Frolix.Engine;

namespace Frolix.Services;

/// <summary>
/// Keeps its widget, which fills the window, clear of the banner and of what the system needs at the edges:
/// it gets smaller by one factor, and as much wider, so that grounds still reach the sides.
/// </summary>
sealed class ScreenSizeWidget : Component
{
    /// <summary>A little air above the banner.</summary>
    const float Air = 1.05f;

    bool makesRoom = true;

    /// <summary>Whether the banner counts.</summary>
    public bool MakesRoom
    {
        set
        {
            if (makesRoom == value)
                return;
            makesRoom = value;
            Fit();
        }
    }

    protected override void OnCreate()
    {
        AdsController.Instance.OnBannerShow += Fit;
        AdsController.Instance.OnBannerHide += Fit;
        Platform.Current.Scene.Resized += Fit;
        Fit();
    }

    protected override void OnDestroy()
    {
        Platform.Current.Scene.Resized -= Fit;
        if (AdsController.Instance is not { } ads)
            return;
        ads.OnBannerShow -= Fit;
        ads.OnBannerHide -= Fit;
    }

    void Fit()
    {
        var widget = (Widget)Object;
        var ads = AdsController.Instance;
        var display = Platform.Current.Display;
        var width = Platform.Current.Scene.Width;

        var covered = display.Covered;
        var unit = Scene.Height / display.Height;
        var banner = makesRoom && ads is { b_bannerLoaded: true, b_bannerShowing: true } ? AdsController.BannerHeight() * Air : 0;
        var factor = 1 - covered.Down * unit / Scene.Height - banner / Scene.Height;
        widget.Zoom = factor;

        // Margins move it too, and leave its shift to its own tweens.
        var side = (width - (width - covered.Across * unit) / factor) / 2;
        var right = (covered.Left - covered.Right) * unit / 2;
        var up = ((covered.Bottom - covered.Top) * unit + banner) / 2;
        widget.Margin = new Edges(side + right, -up, side - right, up);
    }
}
