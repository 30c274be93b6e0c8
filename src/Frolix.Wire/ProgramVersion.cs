using System.Reflection;

namespace Frolix.Wire;

/// <summary>The version of the app and of the room server. It is set in Directory.Build.props.</summary>
public static class ProgramVersion
{
    const int CommitLength = 8;

    /// <summary>Three numbers, such as "1.2.0".</summary>
    public static string Number { get; } = typeof(ProgramVersion).Assembly.GetName().Version!.ToString(3);

    /// <summary>
    /// The number and the commit, such as "1.2.0 (d9ec0deb)".
    /// Only the number if Frolix wasn't built from a Git repository.
    /// </summary>
    public static string WithCommit { get; } = AddCommit();

    static string AddCommit()
    {
        // The compiler writes "1.2.0+d9ec0deb…".
        var full = typeof(ProgramVersion).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()!.InformationalVersion;
        return full.Split('+') is [_, { Length: >= CommitLength } commit] ? $"{Number} ({commit[..CommitLength]})" : Number;
    }
}
