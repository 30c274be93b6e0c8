namespace Frolix.Shell;

/// <summary>
/// The storage of one player on this computer. Only one window at a time can use it.
/// Otherwise both windows would be the same player in a room, and would overwrite each other's settings.
/// If nothing can be written, the app works, but saves nothing.
/// </summary>
sealed class ProfileFolder : IDisposable
{
    const int LockedOnLinux = 11, LockedOnMac = 35, LockedOnWindows = unchecked((int)0x80070020);

    readonly FileStream? lockFile;
    bool isTemporary;

    ProfileFolder(string path, FileStream? lockFile)
    {
        Path = path;
        this.lockFile = lockFile;
    }

    public string Path { get; }

    /// <summary>
    /// Takes the profile of this name, or the first free profile if the name is null.
    /// Null if another window uses the profile.
    /// </summary>
    public static ProfileFolder? Claim(string profilesFolder, string? name)
    {
        if (name != null)
            return ClaimFolder(profilesFolder, name);
        for (var number = 1; number < 100; number++)
            if (ClaimFolder(profilesFolder, number.ToString(System.Globalization.CultureInfo.InvariantCulture)) is { } free)
                return free;
        return null;
    }

    /// <summary>Creates a new player, whose data is deleted at the end.</summary>
    public static ProfileFolder CreateTemporary() =>
        new(Directory.CreateTempSubdirectory("frolix-").FullName, null) { isTemporary = true };

    static ProfileFolder? ClaimFolder(string profilesFolder, string name)
    {
        var path = System.IO.Path.Combine(profilesFolder, name);
        try
        {
            Directory.CreateDirectory(path);
            return new ProfileFolder(path, new FileStream(
                System.IO.Path.Combine(path, "open"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None));
        }
        catch (IOException e) when (e.HResult is LockedOnLinux or LockedOnMac or LockedOnWindows)
        {
            return null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return new ProfileFolder(path, null);
        }
    }

    public void Dispose()
    {
        lockFile?.Dispose();
        if (isTemporary)
            Directory.Delete(Path, recursive: true);
    }
}
