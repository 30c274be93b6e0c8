using System.Globalization;

namespace Frolix.Engine;

/// <summary>
/// The folders in which people look for pictures and films, with an album for those that the app makes.
/// Without a window they are in the profile's folder.
/// </summary>
/// <param name="pictures">Where albums of pictures are.</param>
/// <param name="films">Where albums of films are.</param>
public sealed class Albums(string pictures, string films)
{
    /// <summary>The name of the app's album.</summary>
    public const string Name = "Frolix";

    /// <summary>The local time, with which the names of pictures and films begin.</summary>
    public static string Timestamp =>
        string.Create(CultureInfo.InvariantCulture, $"{Clocks.AppTimeProvider.GetLocalNow():yyyy-dd-M--HH-mm-ss}");

    public string Pictures { get; } = Path.Combine(pictures, Name);

    public string Films { get; } = Path.Combine(films, Name);

    /// <summary>Whether both can be written.</summary>
    public bool AreWritable => IsWritable(Pictures) && IsWritable(Films);

    /// <summary>A folder as people find it: from their own one on, such as "Pictures/Frolix".</summary>
    public static string ShortPathOf(string folder)
    {
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        return home.Length > 1 && folder.StartsWith(home + Path.DirectorySeparatorChar, StringComparison.Ordinal)
            ? folder[(home.Length + 1)..]
            : folder;
    }

    /// <summary>Puts a picture there. Returns its path; null when it can't be written.</summary>
    public string? AddPicture(string name, byte[] data) => Add(Pictures, name, path => File.WriteAllBytes(path, data));

    /// <summary>Copies a film there.</summary>
    /// <param name="file">Any film.</param>
    public string? AddFilm(string name, string file) => Add(Films, name, path => File.Copy(file, path, overwrite: true));

    /// <summary>Tries it in the nearest folder that is there, so that no empty one is left behind.</summary>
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
