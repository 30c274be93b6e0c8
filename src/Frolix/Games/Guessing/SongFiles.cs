using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Guessing;

/// <summary>Where the clips of the song quiz are: in the app, else among the players' own music, in a folder that is called like the app.</summary>
static class SongFiles
{
    /// <summary>The players' folder.</summary>
    public static string Folder => Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.MyMusic), "Frolix");

    /// <summary>The file that plays a clip; null when there is none.</summary>
    public static string? Find(string id)
    {
        if (!JUtils.ValidateVideoId(id))
            return null;
        var own = Path.Combine(Folder, id + ".ogg");
        return Assets.Find($"songs/{id}.ogg") ?? (File.Exists(own) ? own : null);
    }
}
