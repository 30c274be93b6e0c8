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
    const double Patience = 3;

    /// <summary>The preference with the servers that have a photo of the user, and which one, a line each.</summary>
    const string Published = "photo_at";

    const int MostPlaces = 8;

    readonly Dictionary<string, SKImage> d_profilePics = [];

    /// <summary>Which of a player's photos was fetched, by uid.</summary>
    readonly Dictionary<string, string> fetched = [];

    /// <summary>What of <see cref="Published"/> was found to be true in this run: a server may lose a photo.</summary>
    readonly HashSet<string> seen = [];

    public static ProfileController Instance => The<ProfileController>();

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
    /// <param name="photo">Which one it is by now, if that is known: an older one is only shown until it has come.</param>
    public async Task DownloadProfilePic(string uid, string server, Action<string, SKImage> done, bool cached, string? photo = null)
    {
        var isOwn = uid == user.data.UID && user.data.profilePicType == 1;
        if (isOwn && !d_profilePics.ContainsKey(uid) && user.data.LoadProfilePic() is { } own)
            d_profilePics[uid] = own;
        if ((cached || isOwn) && d_profilePics.TryGetValue(uid, out var known))
        {
            done(uid, known);
            if (isOwn || string.IsNullOrEmpty(photo) || fetched.GetValueOrDefault(uid) == photo)
                return;
        }

        var answer = await Web.Get(Address(uid, server), maxBytes: MaxBytes);
        if (!answer.IsOk)
        {
            Log.Info($"No photo of {uid}: {answer.Error}");
            return;
        }

        var picture = await Platform.Current.Beside(() => PictureFile.Decode(answer.Bytes, UserDataController.kProfilePicSize, MaxPixels));
        if (IsDestroyed)
            return;
        if (picture == null)
        {
            Log.Warning($"The photo of {uid} can't be shown.");
            return;
        }

        d_profilePics[uid] = picture;
        fetched[uid] = photo ?? "";
        done(uid, picture);
    }

    /// <summary>Publishes the user's profile in the rooms in which they are.</summary>
    public async Task UpdateSelfProfile()
    {
        BeginUpdateSelfProfile?.Invoke();
        List<bool?> brought = [];
        SharedRoom[] rooms = [user.room, user.remote];
        foreach (var server in rooms.Where(room => !room.HasLeft()).Select(room => room.place).DistinctBy(NameOf))
            brought.Add(await user.places.Locate(server) is { } found ? await Bring(found) : null);
        if (!IsDestroyed && (brought.Count == 0 || brought.Exists(one => one != null)))
            UpdatedSelfProfile?.Invoke();
    }

    /// <summary>
    /// Puts the user's photo where those in a room will look for it. Keeps nobody from the room for long:
    /// it goes on, and the room hears when it has arrived.
    /// </summary>
    public Task BringPhoto(RoomPlace server)
    {
        return Task.WhenAny(Arrive(), Clocks.Delay(Patience));

        async Task Arrive()
        {
            if (await Bring(server) == true)
                UpdatedSelfProfile?.Invoke();
        }
    }

    /// <summary>Which photo the others can fetch from a room's server; it changes with every new one. Empty when there is none.</summary>
    public static string PhotoAt(RoomPlace server) =>
        Places.FirstOrDefault(line => line.StartsWith($"{NameOf(server)} ", StringComparison.Ordinal))?.Split(' ')[1] ?? "";

    static string[] Places => Preferences.GetString(Published).Split('\n');

    static string NameOf(RoomPlace server) => server.Key.Length > 0 ? server.Key : Servers.Pictures(server.Server);

    /// <returns>Whether the photo is new there; null when it couldn't be published.</returns>
    async Task<bool?> Bring(RoomPlace server)
    {
        if (user.data.profilePicType != 1)
            return false;
        var place = $"{NameOf(server)} {user.data.profilePhoto}";
        if (Places.Contains(place) && (seen.Contains(place) || await IsThere(server, place)))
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

        seen.Add(place);
        var others = Places.Where(line => !line.StartsWith($"{NameOf(server)} ", StringComparison.Ordinal));
        Preferences.SetString(Published, string.Join('\n', others.Prepend(place).Take(MostPlaces)));
        return true;
    }

    /// <summary>Whether the server still has the user's photo. One that doesn't answer is not asked for more.</summary>
    async Task<bool> IsThere(RoomPlace server, string place)
    {
        var answer = await Web.Get(Address(user.data.UID, server.Server), maxBytes: MaxBytes);
        if (answer.IsOk)
            seen.Add(place);
        return answer.Status != 404;
    }

    static string Address(string uid, string server) =>
        $"{Servers.Pictures(server)}/~melkorin/profile_pics/{Web.Escape(uid)}.webp";

    /// <summary>Puts a photo where everybody fetches that of this player.</summary>
    /// <returns>What went wrong; null when it is there.</returns>
    public static async Task<string?> Publish(string uid, SKImage photo, RoomPlace server)
    {
        var pictures = Servers.Pictures(server.Server);
        var secret = user.data.SecretFor(pictures == $"http://{server.Server}" ? server : pictures.Split("://")[^1]);
        var upload = new WebFile("file2", "myImage.webp", "image/webp", await Platform.Current.Beside(() => Shrink(photo)));

        string? error = "";
        for (var attempt = 0; attempt < Attempts && error != null && Instance != null; attempt++)
        {
            var answer = await Web.PostFiles(
                $"{pictures}/~melkorin/upload.php",
                [new("command", "update_profile"), new("uid", uid), new("secret", secret)],
                [upload]);
            error = answer.Error;
        }
        return error;
    }

    static byte[] Shrink(SKImage photo)
    {
        using var small = JUtils.ResampleAndCrop(
            photo, UserDataController.kProfilePicSize_remote, UserDataController.kProfilePicSize_remote);
        using var webp = small.Encode(SKEncodedImageFormat.Webp, UserDataController.kProfilePicQuality_remote);
        return webp.ToArray();
    }
}
