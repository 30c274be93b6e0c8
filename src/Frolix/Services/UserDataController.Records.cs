using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Record files: texts too long for a preference, and the user's own photo.</summary>
partial class UserDataController
{
    /// <summary>The side of the photo that is kept, and of the one that is sent to others; the quality of the latter.</summary>
    public const int kProfilePicSize = 600, kProfilePicSize_remote = 256, kProfilePicQuality_remote = 50;

    const string ProfilePic = "profile_pic.jpg";

    static FileStore Files => Platform.Current.Files;

    /// <summary>The user's own charades lists; empty when there are none.</summary>
    public string custom_cats
    {
        get
        {
            MoveToFile("custom");
            return GetPersistant("custom", "");
        }
        set
        {
            if (value == custom_cats)
                return;
            SavePersistant("custom", value);
            UpdatedCustom?.Invoke();
        }
    }

    public void SavePersistant(string key, string value) => Files.WriteText(key + ".txt", value);

    public bool HasPersistant(string key) => Files.Exists(key + ".txt");

    public string GetPersistant(string key, string fallback) => Files.ReadText(key + ".txt") ?? fallback;

    public void DeletePersistant(string key) => Files.Delete(key + ".txt");

    public void SaveProfilePic(SKImage texture)
    {
        var path = Files.PathOf(ProfilePic);
        try
        {
            using var jpeg = texture.Encode(SKEncodedImageFormat.Jpeg, 90);
            Files.WriteBytes(ProfilePic, jpeg.AsSpan());
            Log.Info($"Saved Data to: {path}");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"Failed To Save Data to: {path}");
            Log.Warning($"Error: {e.Message}");
        }
    }

    /// <summary>A new picture for the caller to dispose; null when there is none.</summary>
    public SKImage? LoadProfilePic()
    {
        try
        {
            return Files.ReadBytes(ProfilePic) is { } bytes ? PictureFile.Decode(bytes, kProfilePicSize) : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"Failed To Load Data from: {Files.PathOf(ProfilePic)}");
            Log.Warning($"Error: {e.Message}");
            return null;
        }
    }

    /// <summary>Older versions kept these texts in the preferences.</summary>
    void MoveToFile(string key)
    {
        if (!Preferences.Has(key))
            return;
        SavePersistant(key, GetString(key, ""));
        Unset(key);
    }
}
