using System.Globalization;
using System.Text.RegularExpressions;

namespace Frolix.Wire;

/// <summary>Writes only a few of many similar entries, and counts the others.</summary>
partial class LogFile
{
    /// <summary>
    /// How many similar entries are written at once.
    /// After that, only one is written in each <see cref="RepeatInterval"/>, with the number of entries since the last one.
    /// </summary>
    const int MaxRepeatsAtOnce = 10;

    /// <summary>How many different stack traces are written for similar entries.</summary>
    const int MaxStackTraces = 3;

    static readonly TimeSpan RepeatInterval = TimeSpan.FromSeconds(10);

    /// <summary>Entries whose first lines differ only in their numbers.</summary>
    sealed class SimilarEntries
    {
        /// <summary>
        /// The second lines of the entries that were written completely.
        /// In a stack trace, this is the method that threw the exception.
        /// </summary>
        public HashSet<string> StackTraces { get; } = [];

        /// <summary>
        /// On the steady clock. Each written entry moves this moment forward by <see cref="RepeatInterval"/>.
        /// While it is too far ahead, similar entries are only counted.
        /// </summary>
        public TimeSpan BusyUntil { get; set; }

        public DateTimeOffset WrittenAt { get; set; }

        /// <summary>How many entries were left out since the last written one.</summary>
        public int OmittedCount { get; set; }

        public (DateTimeOffset Time, string Line) LastOmitted { get; set; }

        public string WithCount(int count, string text) =>
            count > 1 ? string.Create(CultureInfo.InvariantCulture, $"({count} times since {WrittenAt:HH:mm:ss}) {text}") : text;
    }

    readonly Dictionary<string, SimilarEntries> similarEntries = [];

    /// <summary>
    /// Writes an entry, or only counts it if there were many similar ones.
    /// A repeated entry has only one line, unless its stack trace is new.
    /// </summary>
    void Write(Entry entry)
    {
        if (entry.IsHeading)
        {
            Append(entry.Time, entry.Text);
            return;
        }

        var text = Mask(entry.Text).TrimEnd();
        if (text.Length > MaxEntryLength)
            text = text[..MaxEntryLength];
        var lines = text.Split('\n', 3);
        var key = Digits().Replace(lines[0], "");
        var stackTrace = Digits().Replace(lines.ElementAtOrDefault(1) ?? "", "");
        if (!similarEntries.TryGetValue(key, out var similar))
            similarEntries[key] = similar = new();
        var isNew = similar.StackTraces.Count < MaxStackTraces && !similar.StackTraces.Contains(stackTrace);

        var now = time.GetElapsedTime(startTimestamp, entry.Timestamp);
        var busyUntil = (similar.BusyUntil > now ? similar.BusyUntil : now) + RepeatInterval;
        // Repeated entries fill only half of the file, so that there is always space for others.
        if (!isNew && (busyUntil > now + MaxRepeatsAtOnce * RepeatInterval || file!.Position > MaxSize / 2))
        {
            similar.OmittedCount++;
            similar.LastOmitted = (entry.Time, lines[0]);
            return;
        }

        WriteUnlessFull(entry.Time, similar.WithCount(similar.OmittedCount + 1, isNew ? text : lines[0]));
        similar.StackTraces.Add(stackTrace);
        similar.BusyUntil = busyUntil;
        similar.WrittenAt = entry.Time;
        similar.OmittedCount = 0;
    }

    [GeneratedRegex(@"\d+")]
    private static partial Regex Digits();
}
