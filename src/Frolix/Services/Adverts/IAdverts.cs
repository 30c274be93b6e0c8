namespace Frolix.Services;

/// <summary>An outside advertising service. Its events come on the main thread.</summary>
public interface IAdverts
{
    event Action? BannerLoaded, BannerFailed, InterstitialOpened, InterstitialClosed;

    /// <summary>An advert that fills the screen is ready.</summary>
    bool HasInterstitial { get; }

    /// <param name="key">The app's account.</param>
    void Begin(string key);

    void LoadInterstitial();

    /// <param name="placement">Where in the app it stands, for the service's reports.</param>
    void ShowInterstitial(string placement);

    /// <summary>Loads a banner for the lower edge of the window.</summary>
    void LoadBanner(string placement);

    void ShowBanner();

    void HideBanner();

    /// <summary>The machine sleeps, or has woken up.</summary>
    void Pause(bool paused);
}
