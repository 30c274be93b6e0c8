using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// The app's one way to the adverts of an outside service: one that fills the screen at a natural break,
/// and a banner at the lower edge. There is no such service, so players see neither.
/// </summary>
public sealed partial class AdsController : Service
{
    /// <summary>Seconds after which an advert that does not close is taken for closed.</summary>
    const double CloseTimeout = 60;

    /// <summary>
    /// The banner's height in hundred-and-sixtieths of an inch,
    /// and the height of a window from which on it is the larger one.
    /// </summary>
    const int ReferenceDensity = 160, SmallBannerHeight = 50, LargeBannerHeight = 90, LargeWindowHeight = 720;

    Action? finish;
    bool hasBegun, hasBannerFailed, isInterstitialOpen;

    public static AdsController Instance => FindService<AdsController>();

    /// <summary>The service; null for none. It is set before the title has been shown.</summary>
    public IAdverts? Adverts { get; set; }

    public event Action? OnBannerLoaded, OnBannerShow, OnBannerHide;

    /// <summary>There has been a banner.</summary>
    public bool b_bannerLoaded { get; private set; }

    /// <summary>A screen wants one.</summary>
    public bool b_bannerShowing { get; private set; }

    /// <summary>Begins with the service, once. Whether it has begun now.</summary>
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

    // ---- the one that fills the screen

    public bool HasInterstitialAd() => hasBegun && Adverts!.HasInterstitial;

    /// <summary>Shows an advert if there is one. Only then the action runs, when it has closed.</summary>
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

    /// <summary>Wants the banner, now or when it has been loaded. One that could not be loaded is asked for again.</summary>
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

    /// <summary>The height in units that a banner takes of this window.</summary>
    public static float BannerHeight()
    {
        var display = Platform.Current.Display;
        return BannerHeight(display.Density, display.Height) * Scene.Height / display.Height;
    }

    /// <param name="density">Pixels an inch.</param>
    /// <param name="height">The window's height in pixels.</param>
    public static int BannerHeight(int density, int height)
    {
        var banner = density * LargeWindowHeight / ReferenceDensity >= height ? SmallBannerHeight : LargeBannerHeight;
        return density * banner / ReferenceDensity;
    }
}
