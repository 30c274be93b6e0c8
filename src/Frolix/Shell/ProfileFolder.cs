namespace Frolix.Shell;

/// <summary>
/// One player's storage on this machine. Only one window at a time may have it: two would be the same player to a room,
/// and would overwrite each other's settings. Where nothing may be written nobody can claim anything,
/// and one plays without being remembered.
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

    /// <summary>Takes the profile of this name, or with none the first that is free; null when another window has it.</summary>
    public static ProfileFolder? Claim(string profilesFolder, string? name)
    {
        if (name != null)
            return ClaimFolder(profilesFolder, name);
        for (var number = 1; number < 100; number++)
            if (ClaimFolder(profilesFolder, number.ToString(System.Globalization.CultureInfo.InvariantCulture)) is { } free)
                return free;
        return null;
    }

    /// <summary>A new player, who is forgotten at the end.</summary>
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
