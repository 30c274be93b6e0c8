namespace Frolix.Room;

partial class Wolf
{
    /// <summary>The maximum lengths of texts from other devices.</summary>
    internal const int MaxNameLength = 100, MaxCodeLength = 40, MaxMessageLength = 500, MaxAddressLength = 520;

    /// <summary>The maximum number of players, roles or rounds that a host can set, and the maximum of all counters.</summary>
    internal const int MaxPlayers = 100, MaxCount = 1_000_000_000;

    /// <summary>Milliseconds. A host can't choose more than a day, and no timestamp can be after the year 2099.</summary>
    const int MaxTime = 24 * 60 * 60 * 1000;
    const long MaxTimestamp = 4_102_444_800_000;

    /// <summary>Shortens a text without splitting a character in two.</summary>
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(text))]
    internal static string? Truncate(string? text, int maxLength)
    {
        if (text == null || text.Length <= maxLength)
            return text;
        return text[..(char.IsHighSurrogate(text[maxLength - 1]) ? maxLength - 1 : maxLength)];
    }

    /// <summary>Shortens a text and puts it on one line. A line break in a name would hide the rest of it.</summary>
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(text))]
    internal static string? ToSingleLine(string? text, int maxLength)
    {
        if (text == null)
            return null;
        var line = Truncate(text.ReplaceLineEndings(" "), maxLength);
        return string.Concat(line.Select(c => char.IsControl(c) ? ' ' : c));
    }
}
