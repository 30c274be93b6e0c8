namespace Frolix.Wire;

/// <summary>The version of the app and of the room server. It is set in Directory.Build.props.</summary>
public static class ProgramVersion
{
    /// <summary>Three numbers, such as "1.2.0".</summary>
    public static string Number { get; } = typeof(ProgramVersion).Assembly.GetName().Version!.ToString(3);

    /// <summary>
    /// The number and the commit, such as "1.2.0 (d9ec0deb)", or "1.2.0 (d9ec0deb with changes)"
    /// if some of the code wasn't committed.
    /// Only the number if Frolix wasn't built from a Git repository.
    /// </summary>
    public static string WithCommit { get; } = AddCommit();

    static string AddCommit()
    {
        // Frolix.Wire.csproj writes this text.
        using var text = new StreamReader(typeof(ProgramVersion).Assembly.GetManifestResourceStream("commit.txt")!);
        return text.ReadLine() is { Length: > 0 } commit ? $"{Number} ({commit})" : Number;
    }
}
