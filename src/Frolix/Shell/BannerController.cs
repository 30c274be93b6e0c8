using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>
/// Shows an advert banner on screens where players wait or nothing moves, and hides it everywhere else.
/// Exists only if there is an advert service.
/// </summary>
sealed class BannerController(ScreenSizeWidget screenSizeWidget) : Component
{
    /// <summary>Seconds before the banner appears, so that it doesn't disturb the start of a vote.</summary>
    const double BannerDelay = .5;

    readonly HashSet<UIView> l_viewsWithBanner =
    [
        UIView.Cover_Playing, UIView.GuessSong_Playing, UIView.Guess_Playing, UIView.Fire_Playing, UIView.Dice, UIView.Guess_Pause,
        UIView.Wolf_MC, UIView.Wolf_Choose_Card, UIView.Cover_Online_Playing,
        UIView.Calc_Big2_Add, UIView.Calc_Big2_EnterName, UIView.Calc_Big2_List, UIView.Calc_Big2_Setting,
        UIView.Draw_Phone_Playing,
    ];

    static AdsController Ads => AdsController.Instance;

    static MenuController Hub => user.menu;

    protected override void OnCreate()
    {
        user.menu.OnFinishedShowView += UpdateBanner;
        user.menu.OnBeginShowView += HideUnlessUsedBy;
        user.menu.OnBeginHideView += HandleBeginHide;
        user.menu.OnFinishedHideView += HandleFinishedHide;
    }

    protected override void OnDestroy()
    {
        user.menu.OnFinishedShowView -= UpdateBanner;
        user.menu.OnBeginShowView -= HideUnlessUsedBy;
        user.menu.OnBeginHideView -= HandleBeginHide;
        user.menu.OnFinishedHideView -= HandleFinishedHide;
    }

    void UpdateBanner(UIView view)
    {
        if (!l_viewsWithBanner.Contains(view))
            return;
        if (view == UIView.Cover_Online_Playing)
            _ = new Sequence(this).Wait(BannerDelay).Call(() => UpdateBanner(Hub.currentViewEnum == view));
        else
            UpdateBanner((Hub.getComp(view) as IBannerScreen)?.WantsBanner ?? true);
    }

    static void UpdateBanner(bool wanted)
    {
        if (wanted)
            Ads.ShowBanner();
        else
            Ads.HideBanner();
    }

    void HideUnlessUsedBy(UIView view)
    {
        if (!l_viewsWithBanner.Contains(view))
            Ads.HideBanner();
    }

    void HandleBeginHide(UIView view) => HideUnlessUsedBy(Hub.currentViewEnum);

    void HandleFinishedHide(UIView view) => UpdateBanner(Hub.currentViewEnum);

    /// <summary>Some screens want a banner only in some situations, which can change in any frame.</summary>
    protected override void OnStep()
    {
        var screen = Hub.getComp(Hub.currentViewEnum) is GenericMenuViewComponent { isShowing: true } top
            ? top as IBannerScreen
            : null;
        if (screen != null && screen.WantsBanner != Ads.b_bannerShowing)
            UpdateBanner(screen.WantsBanner);
        screenSizeWidget.ShrinksForBanner = screen?.ShrinksForBanner ?? true;
    }
}
