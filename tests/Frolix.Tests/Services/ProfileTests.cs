using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Tests.Services;

public sealed class ProfileTests : ServiceStage
{
    static byte[] CreatePicture(int width, int height, SKEncodedImageFormat format = SKEncodedImageFormat.Webp)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        surface.Canvas.Clear(SKColors.Red);
        surface.Canvas.DrawRect(0, height / 2f, width, height / 2f, new SKPaint { Color = SKColors.Blue });
        using var image = surface.Snapshot();
        using var data = image.Encode(format, 80);
        return data.ToArray();
    }

    int FetchPicture(string uid, bool cached)
    {
        var done = 0;
        RunTask(() => ProfileController.Instance.DownloadProfilePic(uid, Servers.Rooms, (_, _) => done++, cached));
        return done;
    }

    [Fact]
    public void A_photo_is_fetched_once_unless_the_cache_is_skipped()
    {
        Server.File = _ => CreatePicture(256, 256);
        Assert.Equal(1, FetchPicture("a/b c", true));
        Assert.EndsWith("/~melkorin/profile_pics/a%2Fb%20c.webp", Server.Requests[^1]);
        var first = ProfileController.Instance.GetProfilePic("a/b c");
        Assert.Equal(1, FetchPicture("a/b c", true));
        Assert.Single(Server.Requests);
        Assert.Equal(1, FetchPicture("a/b c", false));
        Assert.NotSame(first, ProfileController.Instance.GetProfilePic("a/b c"));
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(20, 20)]
    [InlineData(4000, 2000)]
    public void Invalid_and_oversized_pictures_are_ignored(int width, int height)
    {
        Server.File = _ => width switch
        {
            0 => null,
            20 => CreatePicture(20, 20)[..30],
            _ => CreatePicture(width, height),
        };
        Assert.Equal(0, FetchPicture("x", true));
        Assert.Null(ProfileController.Instance.GetProfilePic("x"));
    }

    [Theory]
    [InlineData(0, true, 1)]
    [InlineData(2, true, 1)]
    [InlineData(3, false, 0)]
    public void Publishing_a_photo_is_tried_three_times(int failures, bool isPublished, int expectedEvents)
    {
        var eventCount = 0;
        void Count() => eventCount++;
        using (var photo = SKImage.FromEncodedData(CreatePicture(600, 600)))
            user.data.SaveProfilePic(photo);
        user.data.profilePicType = 1;
        Server.Answer = (_, form) =>
            form.Contains("update_profile") && form.Contains("WEBP") && failures-- <= 0 ? (200, "ok") : (500, "");

        ProfileController.Instance.UpdatedSelfProfile += Count;
        RunTask(() => ProfileController.Instance.PublishPhoto(Servers.Rooms));
        ProfileController.Instance.UpdatedSelfProfile -= Count;
        Assert.Equal(
            (isPublished ? user.data.profilePhoto : "", expectedEvents),
            (ProfileController.PublishedPhotoId(Servers.Rooms), eventCount));
        Assert.Equal(600, ProfileController.Instance.GetProfilePic(user.data.UID)!.Width);
    }

    [Fact]
    public void Each_server_gets_the_photo_once()
    {
        using (var photo = SKImage.FromEncodedData(CreatePicture(600, 600)))
            user.data.SaveProfilePic(photo);
        user.data.profilePicType = 1;
        Server.Answer = (_, _) => (200, "ok");

        ServerAddress[] servers =
        [
            Servers.Rooms, "192.168.1.20:5005", new("192.168.1.20:5005", "key"),
            Servers.Rooms, new("192.168.1.30:5005", "key"),
        ];
        foreach (var server in servers)
            RunTask(() => ProfileController.Instance.PublishPhoto(server));
        Assert.Equal([Servers.Rooms, "192.168.1.20:5005", "192.168.1.20:5005"], Server.Requests.Select(request => request.Split('/')[2]));
    }

    /// <summary>The app has already sent the photo in an earlier run.</summary>
    [Theory]
    [InlineData(404, true)]
    [InlineData(200, false)]
    [InlineData(500, false)]
    public void A_photo_that_the_server_has_lost_is_sent_again(int status, bool isSentAgain)
    {
        using (var photo = SKImage.FromEncodedData(CreatePicture(600, 600)))
            user.data.SaveProfilePic(photo);
        user.data.profilePicType = 1;
        Preferences.SetString("photo_at", $"http://{Servers.Rooms} {user.data.profilePhoto}");
        Server.Answer = (request, _) => (request.Method == HttpMethod.Get ? status : 200, "ok");
        RunTask(() => ProfileController.Instance.PublishPhoto(Servers.Rooms));
        Assert.Equal(isSentAgain, Server.Requests[^1].StartsWith("POST"));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void A_profile_without_a_photo_is_announced_without_an_upload(int pictureType)
    {
        var eventCount = 0;
        void Count() => eventCount++;
        user.data.profilePicType = pictureType;
        ProfileController.Instance.UpdatedSelfProfile += Count;
        RunTask(ProfileController.Instance.UpdateSelfProfile);
        ProfileController.Instance.UpdatedSelfProfile -= Count;
        Assert.Equal((1, 0), (eventCount, Server.Requests.Count));
        Assert.Null(ProfileController.Instance.GetProfilePic(user.data.UID));
    }

    [Fact]
    public void The_saved_photo_is_upright()
    {
        Assert.Null(user.data.LoadProfilePic());
        using (var photo = SKImage.FromEncodedData(CreatePicture(600, 600)))
            user.data.SaveProfilePic(photo);
        using var kept = user.data.LoadProfilePic()!;
        using var bitmap = SKBitmap.FromImage(kept);
        Assert.True(bitmap.GetPixel(300, 10).Red > 200 && bitmap.GetPixel(300, 590).Blue > 200);
    }
}
