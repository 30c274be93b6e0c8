namespace Frolix.Room;

partial class Wolf
{
    /// <summary>The most letters that are taken from somebody else's device.</summary>
    internal const int MaxNameLength = 100, MaxCodeLength = 40, MaxMessageLength = 500, MaxAddressLength = 520;

    /// <summary>The most that a host's number of players, roles or rounds can be, and how far anything is counted.</summary>
    internal const int MaxPlayers = 100, MaxCount = 1_000_000_000;

    /// <summary>Milliseconds: no choice of the host lasts longer than a day, and no time lies after the year 2099.</summary>
    const int MaxTime = 24 * 60 * 60 * 1000;
    const long MaxTimestamp = 4_102_444_800_000;

    /// <summary>The beginning of a text, without half a letter at its end.</summary>
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(text))]
    internal static string? Truncate(string? text, int maxLength)
    {
        if (text == null || text.Length <= maxLength)
            return text;
        return text[..(char.IsHighSurrogate(text[maxLength - 1]) ? maxLength - 1 : maxLength)];
    }

    /// <summary>The same on one line: a break would push all else off a name's plate.</summary>
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(text))]
    internal static string? ToSingleLine(string? text, int maxLength)
    {
        if (text == null)
            return null;
        var line = Truncate(text.ReplaceLineEndings(" "), maxLength);
        return string.Concat(line.Select(c => char.IsControl(c) ? ' ' : c));
    }
}
