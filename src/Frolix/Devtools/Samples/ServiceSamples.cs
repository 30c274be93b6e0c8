using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

static class ServiceSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Profile/avatar", () => OpenProfile(0)),
        new("Profile/photo", () => OpenProfile(1)),
        new("Profile/choosing-avatar", () =>
        {
            OpenProfile(0);
            OpenPageLater(screen => new IconPage(AvatarLook.Of("fox", "market", "awning"), _ => { }).Open(screen));
        }),
        new("Profile/cropping", () =>
        {
            OpenProfile(1);
            OpenPageLater(screen => new CropPage(FakeCamera.Paint(1600, 900), "", photo => photo.Dispose()).Open(screen));
        }),
        new("Profile/camera", () => OpenCamera(new FakeCamera())),
        new("Profile/camera-dark", () => OpenCamera(new NoCamera())),
        new("Ads/full-screen", () =>
        {
            EnableAdverts();
            AdsController.Instance.ShowInterstitialAd();
        }),
        new("Ads/banner-dice", () =>
        {
            EnableAdverts();
            user.menu.AddViewOnTop(UIView.Dice, true, false);
        }),
        new("Ads/banner-cards", () =>
        {
            EnableAdverts();
            Sample.Find("Fire_Playing")!.Open();
        }),
        new("Locale/first-start", () => OpenLocale(null)),
        new("Locale/changing", () => OpenLocale(() => { })),
    ];

    static void EnableAdverts()
    {
        AdsController.Instance.Adverts = new FakeAdverts();
        user.menu.BeginAdverts();
    }

    static void OpenLocale(Action? back)
    {
        user.menu.Screen<LocaleComponent>(UIView.Locale).SetCallback(_ => { }, back);
        user.menu.AddViewOnTop(UIView.Locale, true, false);
    }

    static void OpenCamera(ICamera camera)
    {
        OpenProfile(0);
        Platform.Current.Camera = camera;
        OpenPageLater(screen => new CameraPage(photo => photo.Dispose()).Open(screen));
    }

    static void OpenProfile(int kind)
    {
        Platform.Current.Camera = new FakeCamera();
        user.data.enteredProfile = true;
        user.data.profilePicType = kind;
        user.data.profileName = "Marco";
        using (var photo = FakeCamera.Paint(600, 600))
            user.data.SaveProfilePic(photo);
        user.menu.AddViewOnTop(UIView.Profile, true, false);
    }

    static void OpenPageLater(Action<Widget> open) => new Sequence(unscaled: true).Wait(.6).Call(() =>
        open((Widget)user.menu.Screen<ProfileComponent>(UIView.Profile).go_root!.Children[1]));
}
