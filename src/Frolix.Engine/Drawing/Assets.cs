namespace Frolix.Engine;

/// <summary>The files that ship with the app, by their path below assets/, with forward slashes.</summary>
public static class Assets
{
    static readonly HashSet<string> Reported = [];

    /// <summary>The folder; beside the program, or up the tree when run from the source.</summary>
    public static string Folder { get; set; } = Locate();

    /// <summary>The full path, or null when there is no such file.</summary>
    public static string? Find(string name)
    {
        var path = Path.Combine(Folder, name);
        return File.Exists(path) ? path : null;
    }

    /// <summary>Logs a missing file once, by name.</summary>
    public static void ReportMissing(string kind, string name)
    {
        lock (Reported)
            if (!Reported.Add(kind + name))
                return;
        Log.Error($"Missing {kind}: {name}");
    }

    static string Locate()
    {
        for (var folder = AppContext.BaseDirectory; folder != null; folder = Path.GetDirectoryName(folder))
            if (Directory.Exists(Path.Combine(folder, "assets", "fonts")))
                return Path.Combine(folder, "assets");
        return Path.Combine(AppContext.BaseDirectory, "assets");
    }
}
