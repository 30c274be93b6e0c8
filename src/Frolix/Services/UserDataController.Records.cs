using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Record files, for texts that are too long for a preference, and the user's photo.</summary>
partial class UserDataController
{
    /// <summary>
    /// The width and height of the saved photo and of the published photo, in pixels,
    /// and the quality of the published photo.
    /// </summary>
    public const int kProfilePicSize = 600, kProfilePicSize_remote = 256, kProfilePicQuality_remote = 50;

    const string PhotoFile = "profile_pic.jpg", PhotoIdKey = "photo";

    /// <summary>Records that couldn't be written to disk. They are lost when the app closes.</summary>
    readonly Dictionary<string, string> unsaved = [];

    static FileStore Files => Platform.Current.Files;

    public void SavePersistant(string key, string value)
    {
        if (Files.WriteText(key + ".txt", value))
            unsaved.Remove(key);
        else
            unsaved[key] = value;
    }

    public bool HasPersistant(string key) => unsaved.ContainsKey(key) || Files.Exists(key + ".txt");

    public string GetPersistant(string key, string fallback) =>
        unsaved.GetValueOrDefault(key) ?? Files.ReadText(key + ".txt") ?? fallback;

    public void DeletePersistant(string key)
    {
        unsaved.Remove(key);
        Files.Delete(key + ".txt");
    }

    /// <summary>False if the photo couldn't be saved. The previous photo then remains.</summary>
    public bool SaveProfilePic(SKImage texture)
    {
        using var jpeg = texture.Encode(SKEncodedImageFormat.Jpeg, 90);
        var saved = Files.WriteBytes(PhotoFile, jpeg.AsSpan());
        Log.Info($"{(saved ? "Saved Data" : "Failed To Save Data")} to: {Files.PathOf(PhotoFile)}");
        if (saved)
            Preferences.SetString(PhotoIdKey, $"{Clocks.UtcNow.ToFileTimeUtc():x}");
        return saved;
    }

    /// <summary>The ID of the user's photo. It changes with every new photo.</summary>
    public string profilePhoto => Preferences.GetString(PhotoIdKey);

    /// <summary>The user's photo, which the caller must dispose. Null if there is none.</summary>
    public SKImage? LoadProfilePic() =>
        Files.ReadBytes(PhotoFile) is { } bytes ? PictureFile.Decode(bytes, kProfilePicSize) : null;

    /// <summary>Moves a text from the preferences, which older versions used, to a file.</summary>
    void MoveToFile(string key)
    {
        if (!Preferences.Has(key))
            return;
        if (Files.WriteText(key + ".txt", GetString(key, "")))
            Unset(key);
    }
}
