using Frolix.Engine;

namespace Frolix.Services;

/// <summary>
/// Stands before everything that is saved among the user's own files. Where their folders can't be written,
/// the system's window asks for another one, which is remembered.
/// </summary>
public static class PermissionChecker
{
    const string FolderKey = "album_folder";

    /// <param name="success">Saves; runs at once where that is possible.</param>
    /// <param name="refused">Runs instead when no folder was chosen.</param>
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
