namespace Frolix.Engine;

/// <summary>The files that come with the app, by their path below assets/, with forward slashes.</summary>
public static class Assets
{
    static readonly HashSet<string> Reported = [];

    /// <summary>
    /// The folder with the files. It is next to the program, or in a parent folder if the app runs from its source.
    /// </summary>
    public static string Folder { get; set; } = FindFolder();

    /// <summary>The full path of a file. Null if it doesn't exist.</summary>
    public static string? Find(string name)
    {
        var path = Path.Combine(Folder, name);
        if (!File.Exists(path))
            return null;
        Found?.Invoke(name);
        return path;
    }

    /// <summary>Raised with the name of every file that <see cref="Find"/> has found, on any thread.</summary>
    public static event Action<string>? Found;

    /// <summary>Raised with the kind and name of a file or text that is missing.</summary>
    public static event Action<string, string>? Missing;

    /// <summary>Reports a missing file or text. Each is logged only once.</summary>
    public static void ReportMissing(string kind, string name)
    {
        Missing?.Invoke(kind, name);
        lock (Reported)
            if (!Reported.Add(kind + name))
                return;
        Log.Error($"Missing {kind}: {name}");
    }

    static string FindFolder()
    {
        for (var folder = AppContext.BaseDirectory; folder != null; folder = Path.GetDirectoryName(folder))
            if (Directory.Exists(Path.Combine(folder, "assets", "fonts")))
                return Path.Combine(folder, "assets");
        return Path.Combine(AppContext.BaseDirectory, "assets");
    }
}
