using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Devtools;

/// <summary>An advertising service with invented adverts, to test how the app makes room for them.</summary>
sealed class FakeAdverts : IAdverts
{
    Box? banner;

    public event Action? BannerLoaded, BannerFailed, InterstitialOpened, InterstitialClosed;

    public bool HasInterstitial { get; private set; }

    /// <summary>Whether loading a banner fails.</summary>
    public bool HasNoBanner { get; init; }

    public void Begin(string key) { }

    public void LoadInterstitial() => HasInterstitial = true;

    public void ShowInterstitial(string placement)
    {
        HasInterstitial = false;
        var advert = new Box
        {
            Anchor = Anchor.Fill, Colour = Theme.Sky, Touchable = true,
            Children = [CreateText("A whole screen of advert")],
        };
        advert.Tapped = () =>
        {
            advert.Destroy();
            InterstitialClosed?.Invoke();
        };
        Platform.Current.Scene.Root.Add(advert);
        InterstitialOpened?.Invoke();
    }

    public void LoadBanner(string placement)
    {
        if (HasNoBanner)
            BannerFailed?.Invoke();
        else
            BannerLoaded?.Invoke();
    }

    public void ShowBanner()
    {
        if (banner == null)
        {
            Platform.Current.Scene.Root.Add(banner = new Box
            {
                Anchor = Anchor.FillBottom, Colour = Theme.Sky, Height = AdsController.BannerHeight(),
                Children = [CreateText("An advert")],
            });
        }
        banner.Active = true;
    }

    public void HideBanner()
    {
        if (banner != null)
            banner.Active = false;
    }

    public void Pause(bool paused) { }

    static Label CreateText(string text) => new() { Text = text, FontSize = Theme.Lead, Heavy = true };
}
