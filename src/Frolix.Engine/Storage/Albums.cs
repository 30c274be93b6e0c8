using System.Globalization;

namespace Frolix.Engine;

/// <summary>
/// The folders in which users look for their pictures and films.
/// The app has an album in each of them. Without a window, both are in the folder for the app's data.
/// </summary>
/// <param name="pictures">The user's folder for pictures.</param>
/// <param name="films">The user's folder for films.</param>
public sealed class Albums(string pictures, string films)
{
    /// <summary>The name of the app's albums.</summary>
    public const string Name = "Frolix";

    /// <summary>The local time, for the beginning of a file name.</summary>
    public static string Timestamp =>
        string.Create(CultureInfo.InvariantCulture, $"{Clocks.AppTimeProvider.GetLocalNow():yyyy-dd-M--HH-mm-ss}");

    public string Pictures { get; } = Path.Combine(pictures, Name);

    public string Films { get; } = Path.Combine(films, Name);

    /// <summary>Whether files can be created in both albums.</summary>
    public bool AreWritable => IsWritable(Pictures) && IsWritable(Films);

    /// <summary>The path of a folder as users know it: without their home folder, such as "Pictures/Frolix".</summary>
    public static string ShortPathOf(string folder)
    {
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        return home.Length > 1 && folder.StartsWith(home + Path.DirectorySeparatorChar, StringComparison.Ordinal)
            ? folder[(home.Length + 1)..]
            : folder;
    }

    /// <summary>Saves a picture in the album. Returns its path, or null if it can't be written.</summary>
    public string? AddPicture(string name, byte[] data) => Add(Pictures, name, path => File.WriteAllBytes(path, data));

    /// <summary>Copies a film to the album. Returns its path, or null if it can't be written.</summary>
    /// <param name="file">The path of the film to copy.</param>
    public string? AddFilm(string name, string file) => Add(Films, name, path => File.Copy(file, path, overwrite: true));

    /// <summary>Tests the nearest existing folder, so that no empty folders are created.</summary>
    static bool IsWritable(string folder)
    {
        while (!Directory.Exists(folder))
        {
            if (File.Exists(folder) || Path.GetDirectoryName(folder) is not { Length: > 0 } parent)
                return false;
            folder = parent;
        }

        try
        {
            using var testFile = File.Create(Path.Combine(folder, $".frolix-{Guid.NewGuid():n}"), 1, FileOptions.DeleteOnClose);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    static string? Add(string album, string name, Action<string> writeTo)
    {
        var path = Path.Combine(album, Path.GetFileName(name));
        try
        {
            Directory.CreateDirectory(album);
            writeTo(path + ".part");
            File.Move(path + ".part", path, overwrite: true);
            return path;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"{path} can't be written: {e.Message}");
            return null;
        }
    }
}
