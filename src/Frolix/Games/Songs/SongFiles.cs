using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Songs;

/// <summary>Finds the clips of the song quiz. They are in the app, or in the folder "Frolix" in the user's music.</summary>
static class SongFiles
{
    /// <summary>The folder for the players' own clips.</summary>
    public static string Folder { get; set; } =
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.MyMusic), "Frolix");

    /// <summary>The file of a clip; null if there is none. The players' own files may have any sound or film format.</summary>
    public static (string Path, bool IsOwn)? Find(string id)
    {
        if (!JUtils.ValidateVideoId(id))
            return null;
        if (Assets.Find($"songs/{id}.ogg") is { } shipped)
            return (shipped, false);
        if (!Directory.Exists(Folder))
            return null;
        var ownFile = Directory.EnumerateFiles(Folder, id + ".*").Order(StringComparer.Ordinal).FirstOrDefault();
        return ownFile == null ? null : (ownFile, true);
    }
}
