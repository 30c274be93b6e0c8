using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// Shows adverts of an external service: interstitials, which fill the screen at a natural break,
/// and a banner at the bottom. There is no such service yet, so players see neither.
/// </summary>
public sealed class AdsController : Service
{
    /// <summary>Seconds after which an interstitial counts as closed.</summary>
    const double CloseTimeout = 60;

    /// <summary>
    /// Banner heights in pixels at 160 pixels per inch.
    /// Windows higher than <see cref="LargeWindowHeight"/> get the large banner.
    /// </summary>
    const int ReferenceDensity = 160, SmallBannerHeight = 50, LargeBannerHeight = 90, LargeWindowHeight = 720;

    Action? finish;
    bool hasBegun, hasBannerFailed, isInterstitialOpen;

    public static AdsController Instance => FindService<AdsController>();

    /// <summary>The service. Null if there is none. Must be set before the title screen has been shown.</summary>
    public IAdverts? Adverts { get; set; }

    public event Action? OnBannerLoaded, OnBannerShow, OnBannerHide;

    public bool b_bannerLoaded { get; private set; }

    /// <summary>Whether a screen has requested the banner.</summary>
    public bool b_bannerShowing { get; private set; }

    /// <summary>Starts the service. True only for the call that has started it.</summary>
    public bool TryInit()
    {
        if (hasBegun || Adverts == null)
            return false;

        hasBegun = true;
        Log.Info("Adverts begin");
        Adverts.Begin(Servers.AdvertKey);
        Adverts.BannerLoaded += HandleBannerLoaded;
        Adverts.BannerFailed += () => hasBannerFailed = true;
        Adverts.InterstitialOpened += HandleInterstitialOpened;
        Adverts.InterstitialClosed += HandleInterstitialClosed;
        Platform.Current.SleepChanged += Adverts.Pause;
        Adverts.LoadInterstitial();
        return true;
    }

    // ---- interstitials

    public bool HasInterstitialAd() => hasBegun && Adverts!.HasInterstitial;

    /// <summary>
    /// Shows an interstitial if one is ready.
    /// Calls the action after it has closed, but never if there is no interstitial.
    /// </summary>
    public void ShowInterstitialAd(Action? finish = null)
    {
        if (!HasInterstitialAd())
            return;
        this.finish = finish;
        Adverts!.ShowInterstitial("Inter");
    }

    void HandleInterstitialOpened()
    {
        isInterstitialOpen = true;
        user.audio.as_bgm.Pause();
        _ = new Sequence(this, unscaled: true).Wait(CloseTimeout).Call(HandleInterstitialClosed);
    }

    void HandleInterstitialClosed()
    {
        if (!isInterstitialOpen)
            return;
        isInterstitialOpen = false;
        Platform.Current.Scene.Sequences.Kill(this);
        Adverts!.LoadInterstitial();
        finish?.Invoke();
        user.audio.as_bgm.Resume();
    }

    // ---- the banner

    /// <summary>Shows the banner as soon as it is loaded. If loading has failed, tries again.</summary>
    public void ShowBanner()
    {
        if (!hasBegun || b_bannerShowing && !hasBannerFailed)
            return;
        b_bannerShowing = true;
        hasBannerFailed = false;
        if (b_bannerLoaded)
            PresentBanner();
        else
            Adverts!.LoadBanner("DefaultBanner");
    }

    void PresentBanner()
    {
        Adverts!.ShowBanner();
        OnBannerShow?.Invoke();
    }

    public void HideBanner()
    {
        b_bannerShowing = false;
        if (hasBegun)
            Adverts!.HideBanner();
        OnBannerHide?.Invoke();
    }

    void HandleBannerLoaded()
    {
        OnBannerLoaded?.Invoke();
        b_bannerLoaded = true;
        if (b_bannerShowing)
            PresentBanner();
        else
            HideBanner();
    }

    /// <summary>The height of a banner in this window, in units.</summary>
    public static float BannerHeight()
    {
        var display = Platform.Current.Display;
        return BannerHeight(display.Density, display.Height) * Scene.Height / display.Height;
    }

    /// <param name="density">Pixels per inch.</param>
    /// <param name="height">The window's height in pixels.</param>
    public static int BannerHeight(int density, int height)
    {
        var banner = density * LargeWindowHeight / ReferenceDensity >= height ? SmallBannerHeight : LargeBannerHeight;
        return density * banner / ReferenceDensity;
    }
}
