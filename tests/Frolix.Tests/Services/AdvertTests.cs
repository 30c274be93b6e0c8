using Frolix.Engine;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Tests.Services;

public sealed class AdvertTests : IDisposable
{
    readonly Stage stage = new(new App(), new StartOptions { Language = "english" });
    readonly FakeAdverts adverts = new();
    readonly Platform.Scope scope;

    public AdvertTests() => scope = stage.Platform.Enter();

    static AdsController Ads => AdsController.Instance;

    public void Dispose()
    {
        scope.Dispose();
        stage.Dispose();
    }

    [Fact]
    public void Screens_shrink_for_a_banner_and_only_some_views_have_one()
    {
        BeginAdverts();
        OpenView(UIView.ChooseGame);
        Assert.DoesNotContain("load", adverts.TakeCalls());
        OpenView(UIView.Dice);
        Assert.Equal("load", adverts.TakeCalls());
        Assert.Equal(1, Zoom());

        Do(adverts.Load);
        Assert.Equal("show", adverts.TakeCalls());
        Assert.InRange(Zoom(), .85f, .95f);

        Do(Hub.RemoveViewOnTop);
        Assert.EndsWith("hide", adverts.TakeCalls());
        Assert.Equal(1, Zoom());

        OpenView(UIView.Dice);
        Assert.Equal("show", adverts.TakeCalls());
    }

    [Fact]
    public void Only_the_drawing_screen_keeps_its_size_beside_a_banner()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Phone_Playing/drawing" });
        using var _ = stage.Platform.Enter();
        stage.Run(3);
        Ads.Adverts = adverts;
        Hub.BeginAdverts();
        stage.Run(1);
        adverts.Load();
        stage.Run(1);
        Assert.Equal(1, Zoom());
        Hub.AddViewOnTop(UIView.Dice, true, false);
        stage.Run(2);
        Assert.InRange(Zoom(), .85f, .95f);
    }

    [Fact]
    public void A_late_banner_is_hidden_and_a_failed_one_is_requested_again()
    {
        BeginAdverts();
        Do(Ads.ShowBanner);
        Do(Ads.ShowBanner);
        Assert.Equal("load", adverts.TakeCalls());
        Do(adverts.Fail);
        Do(Ads.ShowBanner);
        Assert.Equal("load", adverts.TakeCalls());

        Do(Ads.HideBanner);
        Do(adverts.Load);
        Assert.Equal("hide hide", adverts.TakeCalls());
        Assert.False(Ads.b_bannerShowing);
    }

    [Fact]
    public void A_full_screen_advert_ends_after_a_minute_even_if_it_never_closes()
    {
        var endedCount = 0;
        BeginAdverts();
        Do(() => Ads.ShowInterstitialAd(() => endedCount++));
        Assert.Equal(0, endedCount);
        adverts.HasInterstitial = true;
        Do(() => Ads.ShowInterstitialAd(() => endedCount++));
        Do(adverts.Open);
        Do(adverts.Close);
        Assert.Equal(1, endedCount);

        Do(() => Ads.ShowInterstitialAd(() => endedCount++));
        Do(adverts.Open);
        stage.Run(61);
        Assert.Equal(2, endedCount);
        Do(adverts.Close);
        Assert.Equal(2, endedCount);
    }

    [Theory]
    [InlineData(320, 1080, 100)]
    [InlineData(160, 1200, 90)]
    public void The_height_of_a_banner_fits_the_window(int density, int height, int pixels) =>
        Assert.Equal(pixels, AdsController.BannerHeight(density, height));

    static MenuController Hub => user.menu;

    void BeginAdverts()
    {
        Do(() => Ads.Adverts = adverts);
        stage.Run(3);
        adverts.TakeCalls();
    }

    void OpenView(UIView view) => Do(() => Hub.AddViewOnTop(view, true, false));

    static float Zoom() => Hub.Object.Zoom;

    void Do(Action action)
    {
        action();
        stage.Run(2);
    }

    sealed class FakeAdverts : IAdverts
    {
        public readonly List<string> Calls = [];

        public event Action? BannerLoaded, BannerFailed, InterstitialOpened, InterstitialClosed;

        public bool HasInterstitial { get; set; }

        public void Load() => BannerLoaded?.Invoke();

        public void Fail() => BannerFailed?.Invoke();

        public void Open() => InterstitialOpened?.Invoke();

        public void Close() => InterstitialClosed?.Invoke();

        /// <summary>Returns the calls since the last time.</summary>
        public string TakeCalls()
        {
            var calls = string.Join(' ', Calls);
            Calls.Clear();
            return calls;
        }

        public void Begin(string key) { }

        public void LoadInterstitial() { }

        public void ShowInterstitial(string placement) { }

        public void LoadBanner(string placement) => Calls.Add("load");

        public void ShowBanner() => Calls.Add("show");

        public void HideBanner() => Calls.Add("hide");

        public void Pause(bool paused) { }
    }
}
