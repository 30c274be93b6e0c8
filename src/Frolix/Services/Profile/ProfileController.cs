using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Players' photos: fetches those of the others, once a run unless asked for anew, and publishes the user's own.</summary>
public sealed class ProfileController : Service
{
    /// <summary>A photo as players publish it stays far below these; anything larger is not looked into.</summary>
    const int MaxBytes = 1 << 20, MaxPixels = 2048 * 2048;

    const int Attempts = 3;

    /// <summary>The preference with the server that has a photo of the user, and which one. On another server friends don't see it yet.</summary>
    const string Published = "photo_at";

    readonly Dictionary<string, SKImage> d_profilePics = [];

    /// <summary>Which of a player's photos was fetched, by uid.</summary>
    readonly Dictionary<string, string> fetched = [];

    /// <summary>What of <see cref="Published"/> was found to be true in this run: a server may lose a photo.</summary>
    string seen = "";

    public static ProfileController Instance => The<ProfileController>();

    /// <summary>How pictures of this run were framed, by their files.</summary>
    internal Dictionary<string, IGFrame.Framing> Framings { get; } = [];

    /// <summary>The profile is about to be published; screens that show it draw it again.</summary>
    public event Action? BeginUpdateSelfProfile;

    /// <summary>The profile is published, as far as it had to be.</summary>
    public event Action? UpdatedSelfProfile;

    /// <summary>Which photo the others can see; it changes with every new one. Empty when there is none.</summary>
    public static string PublishedPhoto => Preferences.GetString(Published).Split(' ').ElementAtOrDefault(1) ?? "";

    /// <summary>The photo, if it is there already. It belongs to this service.</summary>
    public SKImage? GetProfilePic(string uid) => d_profilePics.GetValueOrDefault(uid);

    /// <summary>Hands over a player's photo: at once when it is there, else when it has come. Without one nothing is called.</summary>
    /// <param name="cached">False fetches it anew.</param>
    /// <param name="photo">Which one it is by now, if that is known: an older one is only shown until it has come.</param>
    public async Task DownloadProfilePic(string uid, Action<string, SKImage> done, bool cached, string? photo = null)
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
        var answer = await Web.Get(Address(uid), maxBytes: MaxBytes);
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

    /// <summary>Publishes the user's profile.</summary>
    /// <param name="changedTex">The photo is not the one published last.</param>
    /// <returns>Whether the photo was published.</returns>
    public async Task<bool> UpdateSelfProfile(bool changedTex)
    {
        BeginUpdateSelfProfile?.Invoke();
        if (Servers.IsGuest && (await user.home.Follow(Servers.Rooms)).Length == 0)
        {
            UpdatedSelfProfile?.Invoke();
            return false;
        }
        var place = $"{Servers.Pictures} {user.data.profilePhoto}";
        if (user.data.profilePicType != 1 || !changedTex && Preferences.GetString(Published) == place && await IsThere(place))
        {
            UpdatedSelfProfile?.Invoke();
            return false;
        }
        if (user.data.LoadProfilePic() is not { } photo)
        {
            Log.Error("There is no photo to publish.");
            UpdatedSelfProfile?.Invoke();
            return false;
        }
        d_profilePics[user.data.UID] = photo;
        var error = await Publish(user.data.UID, photo);
        if (IsDestroyed)
            return false;
        if (error == null)
        {
            Preferences.SetString(Published, seen = place);
            UpdatedSelfProfile?.Invoke();
        }
        else
            Log.Warning($"The photo could not be published: {error}");
        return error == null;
    }

    /// <summary>Whether the server still has the user's photo. One that doesn't answer is not asked for more.</summary>
    async Task<bool> IsThere(string place)
    {
        if (seen == place)
            return true;
        var answer = await Web.Get(Address(user.data.UID), maxBytes: MaxBytes);
        if (answer.IsOk)
            seen = place;
        return answer.Status != 404;
    }

    static string Address(string uid) => $"{Servers.Pictures}/~melkorin/profile_pics/{Web.Escape(uid)}.webp";

    /// <summary>Puts a photo where everybody fetches that of this player.</summary>
    /// <returns>What went wrong; null when it is there.</returns>
    public static async Task<string?> Publish(string uid, SKImage photo)
    {
        var upload = new WebFile("file2", "myImage.webp", "image/webp", await Platform.Current.Beside(() => Shrink(photo)));
        string? error = "";
        for (var attempt = 0; attempt < Attempts && error != null && Instance != null; attempt++)
            error = (await Web.PostFiles($"{Servers.Pictures}/~melkorin/upload.php", [new("command", "update_profile"), new("uid", uid), new("secret", user.data.SecretFor(Servers.Pictures.Split("://")[^1]))], [upload])).Error;
        return error;
    }

    static byte[] Shrink(SKImage photo)
    {
        using var small = JUtils.ResampleAndCrop(photo, UserDataController.kProfilePicSize_remote, UserDataController.kProfilePicSize_remote);
        using var webp = small.Encode(SKEncodedImageFormat.Webp, UserDataController.kProfilePicQuality_remote);
        return webp.ToArray();
    }
}
