namespace Frolix.Room;

partial class Wolf
{
    /// <summary>The most letters that are taken from somebody else's device.</summary>
    internal const int MostOfName = 100, MostOfCode = 40, MostOfMessage = 500, MostOfPlace = 520;

    /// <summary>The most that a host's number of players, roles or rounds can be, and how far anything is counted.</summary>
    internal const int MostPlayers = 100, MostCounted = 1_000_000_000;

    /// <summary>Milliseconds: no choice of the host lasts longer than a day, and no time lies after the year 2099.</summary>
    const int LongestTime = 24 * 60 * 60 * 1000;
    const long LastTime = 4_102_444_800_000;

    /// <summary>The beginning of a text, without half a letter at its end.</summary>
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(text))]
    internal static string? Cut(string? text, int most)
    {
        if (text == null || text.Length <= most)
            return text;
        return text[..(char.IsHighSurrogate(text[most - 1]) ? most - 1 : most)];
    }

    /// <summary>The same on one line: a break would push all else off a name's plate.</summary>
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(text))]
    internal static string? Line(string? text, int most)
    {
        if (text == null)
            return null;
        var line = Cut(text.ReplaceLineEndings(" "), most);
        return string.Concat(line.Select(c => char.IsControl(c) ? ' ' : c));
    }
}
