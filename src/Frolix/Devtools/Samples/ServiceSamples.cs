using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;
using SkiaSharp;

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
            Later(screen => new CropPage(PaintedCamera.Paint(1600, 900), photo => photo.Dispose()).Open(screen));
        }),
        new("Profile/camera", () => Look(new PaintedCamera())),
        new("Profile/camera-dark", () => Look(new NoCamera())),
        new("Ads/break", () =>
        {
            Open(0);
            AdsController.ShowRewardOrInterAd(() => { });
        }),
        new("Locale/first-start", () => Pick(null)),
        new("Locale/changing", () => Pick(() => { })),
    ];

    static void Pick(Action? back)
    {
        MenuController.Instance!.Screen<LocaleComponent>(UIView.Locale).SetCallback(_ => { }, back);
        MenuController.Instance.AddViewOnTop(UIView.Locale, true, false);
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
        (user.data.enteredProfile, user.data.profilePicType, user.data.profileName) = (true, kind, "Marco");
        using (var photo = PaintedCamera.Paint(600, 600))
            user.data.SaveProfilePic(photo);
        MenuController.Instance!.AddViewOnTop(UIView.Profile, true, false);
    }

    static void Later(Action<Widget> open) => new Sequence(unscaled: true).Wait(.6).Call(() =>
        open((Widget)MenuController.Instance!.Screen<ProfileComponent>(UIView.Profile).go_root!.Children[1]));

    /// <summary>A camera that sees a face.</summary>
    sealed class PaintedCamera : ICamera
    {
        public Task<bool> Find() => Task.FromResult(true);

        public void Start() { }

        public SKImage Take() => Paint(1280, 720);

        public void Stop() { }

        public void Dispose() { }

        public static SKImage Paint(int width, int height)
        {
            using var surface = SKSurface.Create(new SKImageInfo(width, height));
            var canvas = surface.Canvas;
            canvas.Clear(Colours.Rgb(0xA8C7D6));
            using var paint = new SKPaint { IsAntialias = true };
            void Oval(float x, float y, float w, float h, uint colour)
            {
                paint.Color = Colours.Rgb(colour);
                canvas.DrawOval(width * x, height * y, height * w, height * h, paint);
            }
            Oval(.5f, 1.05f, .42f, .32f, 0x2F4CB0);
            Oval(.5f, .42f, .25f, .30f, 0x3A2A22);
            Oval(.5f, .47f, .20f, .26f, 0xE8B48C);
            Oval(.5f - .08f * height / width, .43f, .025f, .03f, 0x17323B);
            Oval(.5f + .08f * height / width, .43f, .025f, .03f, 0x17323B);
            Oval(.5f, .60f, .07f, .02f, 0x9C1F17);
            return surface.Snapshot();
        }
    }
}
