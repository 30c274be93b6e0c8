using System.Reflection;

namespace Frolix.Wire;

/// <summary>The version of the app and of the room server. It is set in Directory.Build.props.</summary>
public static class ProgramVersion
{
    const int CommitLength = 8;

    const string ChangedMark = "-changed";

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
        // The compiler writes "1.2.0+d9ec0deb…", and Frolix.Wire.csproj adds the changes.
        var full = typeof(ProgramVersion).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()!.InformationalVersion;
        if (full.Split('+') is not [_, { Length: >= CommitLength } commit])
            return Number;
        var changes = commit.EndsWith(ChangedMark, StringComparison.Ordinal) ? " with changes" : "";
        return $"{Number} ({commit[..CommitLength]}{changes})";
    }
}
