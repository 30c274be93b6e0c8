using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Songs;

/// <summary>
/// Where the clips of the song quiz are: in the app, else among the players' own music, in a folder that is called like the app.
/// </summary>
static class SongFiles
{
    /// <summary>The players' folder.</summary>
    public static string Folder { get; set; } =
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.MyMusic), "Frolix");

    /// <summary>The file that plays a clip; null when there is none. One of the players' own may be any sound or film.</summary>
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
