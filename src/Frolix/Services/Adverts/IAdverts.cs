namespace Frolix.Services;

/// <summary>An external advertising service. Its events are raised on the main thread.</summary>
public interface IAdverts
{
    event Action? BannerLoaded, BannerFailed, InterstitialOpened, InterstitialClosed;

    /// <summary>Whether an advert that fills the screen is ready.</summary>
    bool HasInterstitial { get; }

    /// <param name="key">The app's account.</param>
    void Begin(string key);

    void LoadInterstitial();

    /// <param name="placement">The name of the place in the app, for the service's reports.</param>
    void ShowInterstitial(string placement);

    /// <summary>Loads a banner for the lower edge of the window.</summary>
    void LoadBanner(string placement);

    void ShowBanner();

    void HideBanner();

    /// <summary>Called when the device goes to sleep or wakes up.</summary>
    void Pause(bool paused);
}
