using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Players' photos. Fetches the photos of other players, and publishes the user's own.</summary>
public sealed class ProfileController : Service
{
    /// <summary>Published photos are much smaller than these limits. Larger files are ignored.</summary>
    const int MaxBytes = 1 << 20, MaxPixels = 2048 * 2048;

    const int Attempts = 3;

    /// <summary>Seconds that the player waits for the upload of their photo before they enter a room.</summary>
    const double PhotoTimeout = 3;

    /// <summary>
    /// The preference that lists the servers with a photo of the user. Each line has a server and the photo's ID.
    /// </summary>
    const string PublishedKey = "photo_at";

    const int MaxServers = 8;

    readonly Dictionary<string, SKImage> d_profilePics = [];

    /// <summary>The ID of each player's fetched photo, by the player's UID.</summary>
    readonly Dictionary<string, string> fetchedPhotoIds = [];

    /// <summary>
    /// Lines of <see cref="PublishedKey"/> that have been checked since the app's start.
    /// A server may have lost a photo.
    /// </summary>
    readonly HashSet<string> confirmedPhotos = [];

    public static ProfileController Instance => FindService<ProfileController>();

    /// <summary>How pictures were framed since the app's start, by file.</summary>
    internal Dictionary<string, IGFrame.Framing> Framings { get; } = [];

    /// <summary>Called before the profile is published, so that screens refresh the profile that they show.</summary>
    public event Action? BeginUpdateSelfProfile;

    /// <summary>Called after the profile has been published.</summary>
    public event Action? UpdatedSelfProfile;

    /// <summary>The photo, if it has already been fetched. The caller must not dispose it.</summary>
    public SKImage? GetProfilePic(string uid) => d_profilePics.GetValueOrDefault(uid);

    /// <summary>
    /// Fetches a player's photo. Calls <paramref name="done"/> immediately with a known photo,
    /// and again if a newer one has arrived. Without a photo, it isn't called.
    /// </summary>
    /// <param name="server">The server of the room in which the player is.</param>
    /// <param name="cached">If false, the photo is fetched again.</param>
    /// <param name="photoId">
    /// The ID of the player's current photo, if it is known.
    /// An older photo is only shown until the current one has arrived.
    /// </param>
    public async Task DownloadProfilePic(
        string uid, string server, Action<string, SKImage> done, bool cached, string? photoId = null)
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

        var picture = await Platform.Current.RunInBackground(() =>
            PictureFile.Decode(response.Bytes, UserDataController.kProfilePicSize, MaxPixels));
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

    /// <summary>Publishes the user's profile in the rooms that the user is in.</summary>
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
    /// Publishes the user's photo for the players in a room. The caller waits for a few seconds at most.
    /// A longer upload continues in the background, and the room is informed afterwards.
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

    /// <summary>
    /// The ID of the photo that other players can fetch from a room's server.
    /// It changes with every new photo. Empty if there is none.
    /// </summary>
    public static string PublishedPhotoId(ServerAddress server) =>
        PublishedPhotos
            .FirstOrDefault(line => line.StartsWith($"{NameOfServer(server)} ", StringComparison.Ordinal))
            ?.Split(' ')[1]
        ?? "";

    static string[] PublishedPhotos => Preferences.GetString(PublishedKey).Split('\n');

    static string NameOfServer(ServerAddress server) =>
        server.Key.Length > 0 ? server.Key : Servers.PictureServerFor(server.Server);

    /// <returns>True if the photo was uploaded, false if this wasn't necessary, null if the upload has failed.</returns>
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

    /// <summary>
    /// False if the server has lost the user's photo.
    /// True if the server doesn't answer, because an upload would fail too.
    /// </summary>
    async Task<bool> StillHasPhoto(ServerAddress server, string entry)
    {
        var response = await Web.Get(PhotoAddress(user.data.UID, server.Server), maxBytes: MaxBytes);
        if (response.IsOk)
            confirmedPhotos.Add(entry);
        return response.Status != 404;
    }

    static string PhotoAddress(string uid, string server) =>
        $"{Servers.PictureServerFor(server)}/~melkorin/profile_pics/{Web.Escape(uid)}.webp";

    /// <summary>Uploads a player's photo to the place from which the other players fetch it.</summary>
    /// <returns>The error. Null if the upload has succeeded.</returns>
    public static async Task<string?> Publish(string uid, SKImage photo, ServerAddress server)
    {
        var pictures = Servers.PictureServerFor(server.Server);
        var secret = user.data.SecretFor(pictures == $"http://{server.Server}" ? server : pictures.Split("://")[^1]);
        var upload = new WebFile(
            "file2", "myImage.webp", "image/webp",
            await Platform.Current.RunInBackground(() => EncodeSmall(photo)));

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
