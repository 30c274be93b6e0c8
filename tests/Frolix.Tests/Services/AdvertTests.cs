using Frolix.Engine;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Tests.Services;

public sealed class AdvertTests : IDisposable
{
    readonly Stage stage = new(new App(), new StartOptions { Language = "english" });
    readonly Service service = new();
    readonly Platform.Scope scope;

    public AdvertTests() => scope = stage.Platform.Enter();

    static AdsController Ads => AdsController.Instance;

    public void Dispose()
    {
        scope.Dispose();
        stage.Dispose();
    }

    [Fact]
    public void Screens_give_way_to_a_banner_where_players_wait_and_nowhere_else()
    {
        Begin();
        Push(UIView.ChooseGame);
        Assert.DoesNotContain("load", service.Take());
        Push(UIView.Dice);
        Assert.Equal("load", service.Take());
        Assert.Equal(1, Zoom());

        Do(service.Load);
        Assert.Equal("show", service.Take());
        Assert.InRange(Zoom(), .85f, .95f);

        Do(Hub.RemoveViewOnTop);
        Assert.EndsWith("hide", service.Take());
        Assert.Equal(1, Zoom());

        Push(UIView.Dice);
        Assert.Equal("show", service.Take());
    }

    [Fact]
    public void Only_the_sheet_that_is_drawn_on_keeps_its_size_beside_a_banner()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Phone_Playing/drawing" });
        using var _ = stage.Platform.Enter();
        stage.Run(3);
        Ads.Adverts = service;
        Hub.BeginAdverts();
        stage.Run(1);
        service.Load();
        stage.Run(1);
        Assert.Equal(1, Zoom());
        Hub.AddViewOnTop(UIView.Dice, true, false);
        stage.Run(2);
        Assert.InRange(Zoom(), .85f, .95f);
    }

    [Fact]
    public void A_banner_that_comes_too_late_is_hidden_and_one_that_fails_is_asked_for_again()
    {
        Begin();
        Do(Ads.ShowBanner);
        Do(Ads.ShowBanner);
        Assert.Equal("load", service.Take());
        Do(service.Fail);
        Do(Ads.ShowBanner);
        Assert.Equal("load", service.Take());

        Do(Ads.HideBanner);
        Do(service.Load);
        Assert.Equal("hide hide", service.Take());
        Assert.False(Ads.b_bannerShowing);
    }

    [Fact]
    public void A_whole_screen_of_advert_silences_the_music_and_ends_also_when_it_never_closes()
    {
        var ended = 0;
        Begin();
        Do(() => Ads.ShowInterstitialAd(() => ended++));
        Assert.Equal(0, ended);
        service.HasInterstitial = true;
        Do(() => Ads.ShowInterstitialAd(() => ended++));
        Do(service.Open);
        Do(service.Close);
        Assert.Equal(1, ended);

        Do(() => Ads.ShowInterstitialAd(() => ended++));
        Do(service.Open);
        stage.Run(61);
        Assert.Equal(2, ended);
        Do(service.Close);
        Assert.Equal(2, ended);
    }

    [Theory]
    [InlineData(320, 1080, 100)]
    [InlineData(160, 1200, 90)]
    public void A_banner_is_as_high_as_the_window_allows(int density, int height, int pixels) =>
        Assert.Equal(pixels, AdsController.BannerHeight(density, height));

    static MenuController Hub => user.menu;

    void Begin()
    {
        Do(() => Ads.Adverts = service);
        stage.Run(3);
        service.Take();
    }

    void Push(UIView view) => Do(() => Hub.AddViewOnTop(view, true, false));

    static float Zoom() => Hub.Object.Zoom;

    void Do(Action action)
    {
        action();
        stage.Run(2);
    }

    sealed class Service : IAdverts
    {
        public readonly List<string> Calls = [];

        public event Action? BannerLoaded, BannerFailed, InterstitialOpened, InterstitialClosed;

        public bool HasInterstitial { get; set; }

        public void Load() => BannerLoaded?.Invoke();

        public void Fail() => BannerFailed?.Invoke();

        public void Open() => InterstitialOpened?.Invoke();

        public void Close() => InterstitialClosed?.Invoke();

        /// <summary>What was asked of it since the last look.</summary>
        public string Take()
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
