namespace Frolix.Engine;

/// <summary>The files that ship with the app, by their path below assets/, with forward slashes.</summary>
public static class Assets
{
    static readonly HashSet<string> Reported = [];

    /// <summary>The folder; beside the program, or up the tree when run from the source.</summary>
    public static string Folder { get; set; } = FindFolder();

    /// <summary>The full path, or null when there is no such file.</summary>
    public static string? Find(string name)
    {
        var path = Path.Combine(Folder, name);
        if (!File.Exists(path))
            return null;
        Found?.Invoke(name);
        return path;
    }

    /// <summary>Raised with the name of every file that is asked for and there, on any thread.</summary>
    public static event Action<string>? Found;

    /// <summary>Raised with the kind and the name whenever something that should ship with the app is not there.</summary>
    public static event Action<string, string>? Missing;

    /// <summary>Reports a missing file or text; logs each once, by name.</summary>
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
