using Frolix.Engine;

namespace Frolix.Services;

/// <summary>
/// Checks whether the app can save files in the user's folders.
/// If it can't, the user chooses another folder, which is remembered.
/// </summary>
public static class PermissionChecker
{
    const string FolderKey = "album_folder";

    /// <param name="success">Saves the file. Called immediately if the user's folders are writable.</param>
    /// <param name="refused">Called if the user has chosen no writable folder.</param>
    public static void Grant(Action success, Action refused)
    {
        if (HasPermissions())
            success();
        else
            AskPermission(success, refused).Forget();
    }

    static bool HasPermissions()
    {
        var platform = Platform.Current;
        if (platform.Albums.AreWritable)
            return true;
        if (Preferences.GetString(FolderKey) is not { Length: > 0 } folder)
            return false;
        var chosen = new Albums(folder, folder);
        if (!chosen.AreWritable)
            return false;
        platform.Albums = chosen;
        return true;
    }

    static async Task AskPermission(Action success, Action refused)
    {
        if (await Platform.Current.FileDialogs.ChooseFolder() is { Length: > 0 } folder)
            Preferences.SetString(FolderKey, folder);
        if (HasPermissions())
            success();
        else
            refused();
    }
}
