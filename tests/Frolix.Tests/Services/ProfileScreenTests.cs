using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Tests.Services;

public sealed class ProfileScreenTests : IDisposable
{
    readonly Stage stage = new(new App(), new StartOptions { Sample = "Profile/avatar", Language = "english" });
    readonly FakeCamera camera = new();

    public ProfileScreenTests()
    {
        stage.Platform.Camera = camera;
        stage.Run(1);
    }

    public void Dispose() => stage.Dispose();

    T Read<T>(Func<T> getValue)
    {
        using var _ = stage.Platform.Enter();
        return getValue();
    }

    Vector3 Icon => Read(() => user.data.profilePicIcon);

    int PictureType => Read(() => user.data.profilePicType);

    [Fact]
    public void A_new_avatar_is_saved_only_after_confirmation()
    {
        var iconBefore = Icon;
        stage.Tap("Profile_btn_icon");
        stage.Tap("dragon");
        stage.Press(Key.Escape);
        stage.Run(.5);
        Assert.Equal(iconBefore, Icon);
        Assert.NotNull(stage.Find("Profile_btn_cam"));

        stage.Tap("Profile_btn_icon");
        stage.Tap("dragon");
        stage.Tap("aloha");
        stage.Tap("waves");
        stage.Tap("confirm");
        Assert.Equal(new Vector3(19, 11, 4), Icon);
    }

    [Fact]
    public void Enter_saves_the_name()
    {
        var field = stage.Platform.Scene.Root.Tree().OfType<InputField>().Single();
        using (stage.Platform.Enter())
            field.Focus();
        stage.Type("!");
        stage.Press(Key.Enter);
        Assert.Contains("!", Read(() => user.data.profileName));
        Assert.False(Read(() => field.IsFocused));
    }

    [Fact]
    public void A_photo_can_be_taken_only_if_the_camera_delivers_a_picture()
    {
        stage.Tap("Profile_btn_cam");
        stage.Run(1);
        stage.Tap("Profile_btn_shoot");
        Assert.Equal(0, PictureType);
        Assert.True(camera.IsOn);

        camera.HasPicture = true;
        stage.Run(.1);
        stage.Tap("Profile_btn_shoot");
        stage.Run(.1);
        Assert.Equal(1, PictureType);
        Assert.False(camera.IsOn);

        using var photo = Read(() => user.data.LoadProfilePic())!;
        using var pixels = SKBitmap.FromImage(photo);
        // The photo is mirrored: the left side of the camera's picture is on the right.
        Assert.Equal((600, 600), (photo.Width, photo.Height));
        Assert.True(pixels.GetPixel(550, 300).Red > 200 && pixels.GetPixel(50, 300).Red < 50);
    }

    [Fact]
    public void The_old_picture_stays_if_the_new_photo_cannot_be_saved()
    {
        Directory.CreateDirectory(Path.Combine(stage.Platform.Files.Folder, "profile_pic.jpg.unfinished"));
        camera.HasPicture = true;
        stage.Tap("Profile_btn_cam");
        stage.Run(1);
        stage.Tap("Profile_btn_shoot");
        stage.Run(.5);
        Assert.Equal(0, PictureType);
        Assert.Contains("We couldn't save your new picture, so the old one stays.", stage.Texts());
    }

    [Fact]
    public void A_message_appears_if_no_file_window_can_open()
    {
        stage.Platform.FileDialogs = new FakeFileDialogs("");
        stage.Tap("Profile_btn_crop");
        stage.Run(.5);
        Assert.Null(stage.Find("Toast"));

        stage.Platform.FileDialogs = new NoFileDialogs();
        stage.Tap("Profile_btn_crop");
        stage.Run(.5);
        Assert.Contains("We can't open a file window here. Pick an avatar instead.", stage.Texts());
    }

    [Fact]
    public void The_avatar_of_the_first_start_stays()
    {
        using var first = new Stage(new App(), new StartOptions { Language = "english" });
        first.Run(2);
        AvatarLook Shown() => first.Scene.Root.Tree().OfType<Avatar>().First(a => a.IsActive).Look;
        var look = Shown();
        first.Tap("common_btn_profile");
        first.Run(2);
        Assert.Equal(look, Shown());
        first.Press(Key.Escape);
        first.Run(2);
        Assert.Equal(look, Shown());
    }

    [Fact]
    public void A_picture_from_a_file_is_cropped_to_the_chosen_area()
    {
        var file = Path.Combine(stage.Platform.Files.Folder, "wide.png");
        using (var wide = FakeCamera.CreatePicture(1200, 300))
        using (var png = wide.Encode(SKEncodedImageFormat.Png, 100))
            File.WriteAllBytes(file, png.ToArray());

        stage.Platform.FileDialogs = new FakeFileDialogs(file);
        stage.Tap("Profile_btn_crop");
        Assert.True(stage.RunUntil(() => stage.Find("Profile_btn_use") != null));
        // Moves to the right end of the picture. The second drag changes nothing.
        stage.Drag(Vector2.Zero, new Vector2(-1000, 0));
        stage.Drag(Vector2.Zero, new Vector2(-1000, 0));
        stage.Tap("Profile_btn_use");

        Assert.True(Read(() => user.data.profilePicFromCrop));
        using var photo = Read(() => user.data.LoadProfilePic())!;
        using var pixels = SKBitmap.FromImage(photo);
        Assert.True(pixels.GetPixel(5, 5).Red < 50 && pixels.GetPixel(595, 595).Red < 50);
    }

    sealed class FakeFileDialogs(string file) : IFileDialogs
    {
        public Task<string?> ChooseFile(string kind, params string[] extensions) => Task.FromResult<string?>(file);
    }

    sealed class FakeCamera : ICamera
    {
        public bool HasPicture { get; set; }
        public bool IsOn { get; private set; }

        public Task<bool> IsAvailable() => Task.FromResult(true);

        public void Start() => IsOn = true;

        public SKImage? TakeFrame() => HasPicture ? CreatePicture(640, 480) : null;

        public void Stop() => IsOn = false;

        public void Dispose() { }

        /// <summary>White at the left, black at the right.</summary>
        public static SKImage CreatePicture(int width, int height)
        {
            using var surface = SKSurface.Create(new SKImageInfo(width, height));
            surface.Canvas.Clear(SKColors.Black);
            surface.Canvas.DrawRect(0, 0, width / 2f, height, new SKPaint { Color = SKColors.White });
            return surface.Snapshot();
        }
    }
}
