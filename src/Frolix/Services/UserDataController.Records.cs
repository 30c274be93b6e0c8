using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Record files: texts too long for a preference, and the user's own photo.</summary>
partial class UserDataController
{
    /// <summary>The side of the photo that is kept, and of the one that is sent to others; the quality of the latter.</summary>
    public const int kProfilePicSize = 600, kProfilePicSize_remote = 256, kProfilePicQuality_remote = 50;

    const string PhotoFile = "profile_pic.jpg", PhotoIdKey = "photo";

    /// <summary>Records that the disk refused: they last as long as the app runs.</summary>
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

    /// <summary>False when the photo can't be kept; then the last one is still there.</summary>
    public bool SaveProfilePic(SKImage texture)
    {
        using var jpeg = texture.Encode(SKEncodedImageFormat.Jpeg, 90);
        var saved = Files.WriteBytes(PhotoFile, jpeg.AsSpan());
        Log.Info($"{(saved ? "Saved Data" : "Failed To Save Data")} to: {Files.PathOf(PhotoFile)}");
        if (saved)
            Preferences.SetString(PhotoIdKey, $"{Clocks.UtcNow.ToFileTimeUtc():x}");
        return saved;
    }

    /// <summary>Which photo the user has; it changes with every new one.</summary>
    public string profilePhoto => Preferences.GetString(PhotoIdKey);

    /// <summary>A new picture for the caller to dispose; null when there is none.</summary>
    public SKImage? LoadProfilePic() =>
        Files.ReadBytes(PhotoFile) is { } bytes ? PictureFile.Decode(bytes, kProfilePicSize) : null;

    /// <summary>Older versions kept these texts in the preferences.</summary>
    void MoveToFile(string key)
    {
        if (!Preferences.Has(key))
            return;
        if (Files.WriteText(key + ".txt", GetString(key, "")))
            Unset(key);
    }
}
