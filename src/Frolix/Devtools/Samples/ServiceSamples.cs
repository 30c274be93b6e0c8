using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

static class ServiceSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Profile/avatar", () => Open(0)),
        new("Profile/photo", () => Open(1)),
        new("Profile/choosing-avatar", () =>
        {
            Open(0);
            Later(screen => new IconPage(AvatarLook.Of("fox", "market", "awning"), _ => { }).Open(screen));
        }),
        new("Profile/cropping", () =>
        {
            Open(1);
            Later(screen => new CropPage(PaintedCamera.Paint(1600, 900), "", photo => photo.Dispose()).Open(screen));
        }),
        new("Profile/camera", () => Look(new PaintedCamera())),
        new("Profile/camera-dark", () => Look(new NoCamera())),
        new("Ads/break", () =>
        {
            Open(0);
            AdsController.ShowRewardOrInterAd(() => { });
        }),
        new("Ads/full-screen", () =>
        {
            Advertise();
            AdsController.Instance.ShowInterstitialAd();
        }),
        new("Ads/banner-dice", () =>
        {
            Advertise();
            user.menu.AddViewOnTop(UIView.Dice, true, false);
        }),
        new("Ads/banner-cards", () =>
        {
            Advertise();
            Sample.Find("Fire_Playing")!.Open();
        }),
        new("Locale/first-start", () => Pick(null)),
        new("Locale/changing", () => Pick(() => { })),
    ];

    static void Advertise()
    {
        AdsController.Instance.Adverts = new PaintedAdverts();
        user.menu.BeginAdverts();
    }

    static void Pick(Action? back)
    {
        user.menu.Screen<LocaleComponent>(UIView.Locale).SetCallback(_ => { }, back);
        user.menu.AddViewOnTop(UIView.Locale, true, false);
    }

    static void Look(ICamera camera)
    {
        Open(0);
        Platform.Current.Camera = camera;
        Later(screen => new CameraPage(photo => photo.Dispose()).Open(screen));
    }

    static void Open(int kind)
    {
        Platform.Current.Camera = new PaintedCamera();
        user.data.enteredProfile = true;
        user.data.profilePicType = kind;
        user.data.profileName = "Marco";
        using (var photo = PaintedCamera.Paint(600, 600))
            user.data.SaveProfilePic(photo);
        user.menu.AddViewOnTop(UIView.Profile, true, false);
    }

    static void Later(Action<Widget> open) => new Sequence(unscaled: true).Wait(.6).Call(() =>
        open((Widget)user.menu.Screen<ProfileComponent>(UIView.Profile).go_root!.Children[1]));
}
