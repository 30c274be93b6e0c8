using Frolix.Engine;

namespace Frolix.Services;

/// <summary>
/// Shrinks its widget, which fills the window, so that the banner and the system's areas at the edges cover nothing.
/// The widget gets wider at the same time, so that backgrounds still reach the sides.
/// </summary>
sealed class ScreenSizeWidget : Component
{
    /// <summary>The space for the banner, as a multiple of its height.</summary>
    const float BannerSpacing = 1.05f;

    bool shrinksForBanner = true;

    /// <summary>Whether to make room for the banner.</summary>
    public bool ShrinksForBanner
    {
        set
        {
            if (shrinksForBanner == value)
                return;
            shrinksForBanner = value;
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
        var unitsPerPixel = Scene.Height / display.Height;
        var bannerSpace = shrinksForBanner && ads is { b_bannerLoaded: true, b_bannerShowing: true }
            ? AdsController.BannerHeight() * BannerSpacing
            : 0;
        var zoom = 1 - covered.TotalVertical * unitsPerPixel / Scene.Height - bannerSpace / Scene.Height;
        widget.Zoom = zoom;

        // The margins also move the widget, because its shift is reserved for tweens.
        var sideMargin = (width - (width - covered.TotalHorizontal * unitsPerPixel) / zoom) / 2;
        var shiftRight = (covered.Left - covered.Right) * unitsPerPixel / 2;
        var shiftUp = ((covered.Bottom - covered.Top) * unitsPerPixel + bannerSpace) / 2;
        widget.Margin = new Edges(sideMargin + shiftRight, -shiftUp, sideMargin - shiftRight, shiftUp);
    }
}
