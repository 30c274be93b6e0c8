using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.RegularExpressions;

namespace Frolix.Wire;

/// <summary>
/// A text file that shows maintainers what went wrong on a user's computer.
/// Codes, ids and the home folder are masked. A worker writes the file, so that no caller waits for the disk.
/// If the file can't be written, the program continues without a log.
/// </summary>
public sealed partial class LogFile(TimeProvider time) : IDisposable
{
    /// <summary>Bytes.</summary>
    internal const int MaxSize = 1 << 20;

    /// <summary>The number of log files: one for each of the last starts, including the current start.</summary>
    const int MaxFiles = 3;

    /// <summary>
    /// Characters. The end of a longer entry is left out. In a stack trace, the end contains the outermost calls.
    /// </summary>
    const int MaxEntryLength = 16_000;

    const string FullNotice = "The log is full.\n";

    static readonly string Home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);

    readonly Lock entriesGate = new(), fileGate = new();

    /// <summary>The entries that aren't written yet.</summary>
    List<(DateTimeOffset Time, string Text)> entries = [];

    /// <summary>
    /// The first two lines of each entry, and how often such an entry has occurred.
    /// For an exception, these lines are usually the message and the method that threw it.
    /// Entries count as the same if only their digits or later lines differ.
    /// </summary>
    readonly Dictionary<string, (string Start, int Count)> written = [];

    string? path;
    string program = "";
    FileStream? file;
    bool isWriteDue, isClosed;

    /// <summary>
    /// Creates the file, and writes the entries that were added before.
    /// The files of the last two starts are kept under other names: "log.txt" becomes "log-1.txt".
    /// </summary>
    /// <param name="program">The program's name, for the first line.</param>
    public void Open(string path, string program)
    {
        lock (entriesGate)
        {
            this.path = path;
            this.program = program;
        }
        Task.Run(Flush);
    }

    /// <summary>Adds an entry of one or more lines. Callable from any thread.</summary>
    public void Add(string entry)
    {
        lock (entriesGate)
        {
            entries.Add((time.GetUtcNow(), entry));
            if (path == null || isWriteDue)
                return;
            isWriteDue = true;
        }
        Task.Run(Flush);
    }

    /// <summary>Returns when all entries are in the file.</summary>
    public void Flush()
    {
        lock (fileGate)
        {
            List<(DateTimeOffset Time, string Text)> added;
            lock (entriesGate)
            {
                if (path == null)
                    return;
                isWriteDue = false;
                (added, entries) = (entries, []);
            }

            try
            {
                if (!isClosed)
                    file ??= Create(path);
                foreach (var (moment, text) in added)
                    if (!isClosed)
                        WriteEntry(moment, text);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // An open file stays in use, because a full disk may have space again for later entries.
                isClosed = file == null;
            }
        }
    }

    /// <summary>Writes the remaining entries, and how often each repeated entry has occurred. Later entries are ignored.</summary>
    public void Dispose()
    {
        Flush();
        lock (fileGate)
        {
            foreach (var (start, count) in written.Values.Where(entry => entry.Count > 1).ToArray())
                Add($"{count} times in all: {start}");
            Flush();
            Close();
        }
    }

    /// <summary>The text without room codes, players' ids, secrets, queries of web addresses and the home folder.</summary>
    internal static string Mask(string text)
    {
        if (Home.Length > 1)
            text = text.Replace(Home, "~", OperatingSystem.IsWindows() ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal);
        return Secrets().Replace(text, "…");
    }

    FileStream Create(string newest)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(newest)!);
        for (var number = MaxFiles - 1; number > 0; number--)
            if (File.Exists(PathOf(number - 1)))
                File.Move(PathOf(number - 1), PathOf(number), overwrite: true);

        // Without a buffer, a crash loses nothing that was written.
        var created = new FileStream(newest, FileMode.Create, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete, bufferSize: 0);
        var system = $"{RuntimeInformation.OSDescription}, {RuntimeInformation.ProcessArchitecture}";
        created.Write(Encoding.UTF8.GetBytes($"{program} {ProgramVersion.WithCommit}, {system}\n"));
        return created;

        string PathOf(int number) =>
            number == 0 ? newest : $"{newest[..^Path.GetExtension(newest).Length]}-{number}{Path.GetExtension(newest)}";
    }

    void WriteEntry(DateTimeOffset moment, string text)
    {
        text = Mask(text).TrimEnd();
        if (text.Length > MaxEntryLength)
            text = text[..MaxEntryLength];
        var start = string.Join('\n', text.Split('\n', 3).Take(2)).TrimEnd();
        var key = Digits().Replace(start, "");
        var count = written.GetValueOrDefault(key).Count + 1;
        written[key] = (start, count);
        if (count > 1)
        {
            // If the program crashes, the file still shows roughly how often the entry has occurred.
            if (count is not (10 or 100 or 1000 or 10_000 or 100_000))
                return;
            text = $"{count} times: {start}";
        }

        var date = moment.ToString("yyyy-MM-dd HH:mm:ss.fff'Z'", CultureInfo.InvariantCulture);
        var bytes = Encoding.UTF8.GetBytes($"{date} {text}\n");
        if (file!.Length + bytes.Length + FullNotice.Length <= MaxSize)
        {
            file.Write(bytes);
            return;
        }
        file.Write(Encoding.UTF8.GetBytes(FullNotice));
        Close();
    }

    void Close()
    {
        isClosed = true;
        file?.Dispose();
        written.Clear();
    }

    /// <summary>
    /// In this order: ids of players and secrets, room codes, the query of a web address, and a value that an exception quotes,
    /// which may be a name or a typed word. Ports and hexadecimal error codes aren't masked.
    /// </summary>
    [GeneratedRegex(
        @"[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}|[0-9a-fA-F]{16,}"
        + @"|(?<=\broom: )[\w-]+|(?<!\d|\b[Pp]ort |\b0x[0-9a-fA-F]*)\d{5,}"
        + @"|(?<=://[^\s?]*\?)\S+"
        + @"|(?<=\b(key|string|value) ').*(?=')|(?<=\b[Kk]ey: ).+")]
    private static partial Regex Secrets();

    [GeneratedRegex(@"\d+")]
    private static partial Regex Digits();
}
