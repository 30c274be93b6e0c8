using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Players' photos: fetches those of the others, once a run unless asked for anew, and publishes the user's own.</summary>
public sealed class ProfileController : Service
{
    /// <summary>A photo as players publish it stays far below these; anything larger is not looked into.</summary>
    const int MaxBytes = 1 << 20, MaxPixels = 2048 * 2048;

    const int Attempts = 3;

    /// <summary>Seconds for which a photo on its way keeps the player from a room.</summary>
    const double PhotoTimeout = 3;

    /// <summary>The preference with the servers that have a photo of the user, and which one, a line each.</summary>
    const string PublishedKey = "photo_at";

    const int MaxServers = 8;

    readonly Dictionary<string, SKImage> d_profilePics = [];

    /// <summary>Which of a player's photos was fetched, by uid.</summary>
    readonly Dictionary<string, string> fetchedPhotoIds = [];

    /// <summary>What of <see cref="PublishedKey"/> was found to be true in this run: a server may lose a photo.</summary>
    readonly HashSet<string> confirmedPhotos = [];

    public static ProfileController Instance => FindService<ProfileController>();

    /// <summary>How pictures of this run were framed, by their files.</summary>
    internal Dictionary<string, IGFrame.Framing> Framings { get; } = [];

    /// <summary>The profile is about to be published; screens that show it draw it again.</summary>
    public event Action? BeginUpdateSelfProfile;

    /// <summary>The profile is published, as far as it had to be.</summary>
    public event Action? UpdatedSelfProfile;

    /// <summary>The photo, if it is there already. It belongs to this service.</summary>
    public SKImage? GetProfilePic(string uid) => d_profilePics.GetValueOrDefault(uid);

    /// <summary>Hands over a player's photo: at once when it is there, else when it has come. Without one nothing is called.</summary>
    /// <param name="server">That of the room in which the player is seen.</param>
    /// <param name="cached">False fetches it anew.</param>
    /// <param name="photoId">Which one it is by now, if that is known: an older one is only shown until it has come.</param>
    public async Task DownloadProfilePic(string uid, string server, Action<string, SKImage> done, bool cached, string? photoId = null)
    {
        var isOwn = uid == user.data.UID && user.data.profilePicType == 1;
        if (isOwn && !d_profilePics.ContainsKey(uid) && user.data.LoadProfilePic() is { } ownPhoto)
            d_profilePics[uid] = ownPhoto;
        if ((cached || isOwn) && d_profilePics.TryGetValue(uid, out var knownPhoto))
        {
            done(uid, knownPhoto);
            if (isOwn || string.IsNullOrEmpty(photoId) || fetchedPhotoIds.GetValueOrDefault(uid) == photoId)
                return;
        }

        var response = await Web.Get(PhotoAddress(uid, server), maxBytes: MaxBytes);
        if (!response.IsOk)
        {
            Log.Info($"No photo of {uid}: {response.Error}");
            return;
        }

        var picture = await Platform.Current.RunInBackground(() => PictureFile.Decode(response.Bytes, UserDataController.kProfilePicSize, MaxPixels));
        if (IsDestroyed)
            return;
        if (picture == null)
        {
            Log.Warning($"The photo of {uid} can't be shown.");
            return;
        }

        d_profilePics[uid] = picture;
        fetchedPhotoIds[uid] = photoId ?? "";
        done(uid, picture);
    }

    /// <summary>Publishes the user's profile in the rooms in which they are.</summary>
    public async Task UpdateSelfProfile()
    {
        BeginUpdateSelfProfile?.Invoke();
        List<bool?> results = [];
        SharedRoom[] rooms = [user.room, user.remote];
        foreach (var server in rooms.Where(room => !room.HasLeft()).Select(room => room.server).DistinctBy(NameOfServer))
            results.Add(await user.serverFinder.FindCurrentAddress(server) is { } found ? await PublishIfNeeded(found) : null);
        if (!IsDestroyed && (results.Count == 0 || results.Exists(one => one != null)))
            UpdatedSelfProfile?.Invoke();
    }

    /// <summary>
    /// Puts the user's photo where those in a room will look for it. Keeps nobody from the room for long:
    /// it goes on, and the room hears when it has arrived.
    /// </summary>
    public Task PublishPhoto(ServerAddress server)
    {
        return Task.WhenAny(PublishAndReport(), Clocks.Delay(PhotoTimeout));

        async Task PublishAndReport()
        {
            if (await PublishIfNeeded(server) == true)
                UpdatedSelfProfile?.Invoke();
        }
    }

    /// <summary>Which photo the others can fetch from a room's server; it changes with every new one. Empty when there is none.</summary>
    public static string PublishedPhotoId(ServerAddress server) =>
        PublishedPhotos.FirstOrDefault(line => line.StartsWith($"{NameOfServer(server)} ", StringComparison.Ordinal))?.Split(' ')[1] ?? "";

    static string[] PublishedPhotos => Preferences.GetString(PublishedKey).Split('\n');

    static string NameOfServer(ServerAddress server) => server.Key.Length > 0 ? server.Key : Servers.PictureServerFor(server.Server);

    /// <returns>Whether the photo is new there; null when it couldn't be published.</returns>
    async Task<bool?> PublishIfNeeded(ServerAddress server)
    {
        if (user.data.profilePicType != 1)
            return false;
        var entry = $"{NameOfServer(server)} {user.data.profilePhoto}";
        if (PublishedPhotos.Contains(entry) && (confirmedPhotos.Contains(entry) || await StillHasPhoto(server, entry)))
            return false;
        if (user.data.LoadProfilePic() is not { } photo)
        {
            Log.Error("There is no photo to publish.");
            return false;
        }

        d_profilePics[user.data.UID] = photo;
        var error = await Publish(user.data.UID, photo, server);
        if (IsDestroyed)
            return null;
        if (error != null)
        {
            Log.Warning($"The photo could not be published: {error}");
            return null;
        }

        confirmedPhotos.Add(entry);
        var others = PublishedPhotos.Where(line => !line.StartsWith($"{NameOfServer(server)} ", StringComparison.Ordinal));
        Preferences.SetString(PublishedKey, string.Join('\n', others.Prepend(entry).Take(MaxServers)));
        return true;
    }

    /// <summary>Whether the server still has the user's photo. One that doesn't answer is not asked for more.</summary>
    async Task<bool> StillHasPhoto(ServerAddress server, string entry)
    {
        var response = await Web.Get(PhotoAddress(user.data.UID, server.Server), maxBytes: MaxBytes);
        if (response.IsOk)
            confirmedPhotos.Add(entry);
        return response.Status != 404;
    }

    static string PhotoAddress(string uid, string server) =>
        $"{Servers.PictureServerFor(server)}/~melkorin/profile_pics/{Web.Escape(uid)}.webp";

    /// <summary>Puts a photo where everybody fetches that of this player.</summary>
    /// <returns>What went wrong; null when it is there.</returns>
    public static async Task<string?> Publish(string uid, SKImage photo, ServerAddress server)
    {
        var pictures = Servers.PictureServerFor(server.Server);
        var secret = user.data.SecretFor(pictures == $"http://{server.Server}" ? server : pictures.Split("://")[^1]);
        var upload = new WebFile("file2", "myImage.webp", "image/webp", await Platform.Current.RunInBackground(() => EncodeSmall(photo)));

        string? error = "";
        for (var attempt = 0; attempt < Attempts && error != null && Instance != null; attempt++)
        {
            var response = await Web.PostFiles(
                $"{pictures}/~melkorin/upload.php",
                [new("command", "update_profile"), new("uid", uid), new("secret", secret)],
                [upload]);
            error = response.Error;
        }
        return error;
    }

    static byte[] EncodeSmall(SKImage photo)
    {
        using var small = JUtils.ResampleAndCrop(
            photo, UserDataController.kProfilePicSize_remote, UserDataController.kProfilePicSize_remote);
        using var webp = small.Encode(SKEncodedImageFormat.Webp, UserDataController.kProfilePicQuality_remote);
        return webp.ToArray();
    }
}
