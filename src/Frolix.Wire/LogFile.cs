using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.RegularExpressions;

namespace Frolix.Wire;

/// <summary>
/// A text file that shows maintainers what went wrong on a user's computer.
/// Codes, ids and the home folder are masked. A worker writes the file, so that no caller waits for the disk.
/// While the file can't be written, for example on a full disk, the entries wait, and the program continues.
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

    /// <summary>How many entries wait while the disk refuses them. Later ones are lost.</summary>
    const int MaxWaitingEntries = 1000;

    const string FullNotice = "The log is full.", EndNotice = "The program has ended normally.";

    /// <summary>Bytes that are taken from the disk at the start, so that the log works if the disk gets full later.</summary>
    const int PreallocatedSize = 64 << 10;

    /// <summary>Bytes that stay free for the two notices at the end.</summary>
    const int ReservedSize = 200;

    static readonly string Home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);

    /// <param name="Timestamp">From the steady clock, because users can change the system's clock.</param>
    /// <param name="IsHeading">Whether the entry describes the program and its system, and isn't masked.</param>
    readonly record struct Entry(DateTimeOffset Time, long Timestamp, string Text, bool IsHeading = false);

    readonly Lock entriesGate = new(), fileGate = new();
    readonly long startTimestamp = time.GetTimestamp();

    /// <summary>The entries that aren't written yet.</summary>
    readonly LinkedList<Entry> entries = [];

    string? path;
    string program = "";
    FileStream? file;
    bool isWriteDue, hasFailed, isFull, isClosed;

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
            if (!hasFailed || entries.Count < MaxWaitingEntries)
                entries.AddLast(new Entry(time.GetUtcNow(), time.GetTimestamp(), entry));
            if (path == null || isWriteDue)
                return;
            isWriteDue = true;
        }
        Task.Run(Flush);
    }

    /// <summary>Returns when all entries are in the file, or when the disk has refused one of them.</summary>
    public void Flush()
    {
        lock (fileGate)
        {
            lock (entriesGate)
            {
                if (path == null || isClosed)
                    return;
                isWriteDue = false;
            }

            try
            {
                file ??= Create(path);
                // An entry is removed only after it was written, because the disk may be full.
                while (FirstEntry() is { } entry)
                {
                    Write(entry);
                    lock (entriesGate)
                        entries.RemoveFirst();
                }
                hasFailed = false;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // The next call tries again.
                hasFailed = true;
            }
        }
    }

    /// <summary>
    /// Writes the remaining entries, how many were left out, and that the program has ended normally.
    /// Later entries are ignored.
    /// </summary>
    public void Dispose()
    {
        Flush();
        lock (fileGate)
        {
            if (isClosed)
                return;
            isClosed = true;
            if (file == null)
                return;
            try
            {
                foreach (var similar in similarEntries.Values.Where(similar => similar.OmittedCount > 0))
                    WriteUnlessFull(similar.LastOmitted.Time, similar.WithCount(similar.OmittedCount, similar.LastOmitted.Line));
                Append(time.GetUtcNow(), EndNotice);
            }
            catch (IOException)
            {
            }
            file.Dispose();
        }
    }

    /// <summary>The text without room codes, players' ids, secrets, queries of web addresses and the home folder.</summary>
    internal static string Mask(string text)
    {
        if (Home.Length > 1)
            text = text.Replace(Home, "~", OperatingSystem.IsWindows() ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal);
        return Secrets().Replace(text, "…");
    }

    Entry? FirstEntry()
    {
        lock (entriesGate)
            return entries.First?.Value;
    }

    FileStream Create(string newest)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(newest)!);
        var previousEnd = "";
        // On a full disk, the last start has only created an empty file. It must not replace an older log.
        if (new FileInfo(newest) is { Exists: true, Length: > 0 })
        {
            if (!File.ReadLines(newest).Last().EndsWith(EndNotice, StringComparison.Ordinal))
            {
                // Timestamps count from the start of the computer.
                var computerStart = time.GetUtcNow() - time.GetElapsedTime(0);
                var isComputerRestarted = File.GetLastWriteTimeUtc(newest) < computerStart;
                previousEnd = $"{program} didn't end normally last time: it crashed or was killed"
                    + $"{(isComputerRestarted ? ", or the computer was switched off" : "")}. See the log before this one.";
            }
            for (var number = MaxFiles - 1; number > 0; number--)
                if (File.Exists(PathOf(number - 1)))
                    File.Move(PathOf(number - 1), PathOf(number), overwrite: true);
        }

        var created = new FileStream(newest, new FileStreamOptions
        {
            Mode = FileMode.Create,
            Access = FileAccess.Write,
            Share = FileShare.ReadWrite | FileShare.Delete,
            BufferSize = 0, // so that a crash loses nothing that was written
            PreallocationSize = hasFailed ? 0 : PreallocatedSize,
        });
        var now = time.GetLocalNow();
        var system = $"{RuntimeInformation.OSDescription}, {RuntimeInformation.ProcessArchitecture}";
        var timeZone = now.ToString("zzz", CultureInfo.InvariantCulture);
        var heading = $"{program} {ProgramVersion.WithCommit}, {system}, time zone {timeZone}";
        lock (entriesGate)
        {
            if (previousEnd.Length > 0)
                entries.AddFirst(new Entry(now, 0, previousEnd, IsHeading: true));
            entries.AddFirst(new Entry(now, 0, heading, IsHeading: true));
        }
        return created;

        string PathOf(int number) =>
            number == 0 ? newest : $"{newest[..^Path.GetExtension(newest).Length]}-{number}{Path.GetExtension(newest)}";
    }

    void WriteUnlessFull(DateTimeOffset moment, string text)
    {
        if (isFull)
            return;
        isFull = file!.Position + Encoding.UTF8.GetByteCount(text) > MaxSize - ReservedSize;
        Append(moment, isFull ? FullNotice : text);
    }

    void Append(DateTimeOffset moment, string text)
    {
        var start = file!.Position;
        try
        {
            file.Write(Encoding.UTF8.GetBytes($"{Format(moment)} {text}\n"));
        }
        catch (IOException)
        {
            // A full disk may have accepted the first part.
            file.SetLength(start);
            throw;
        }
    }

    static string Format(DateTimeOffset moment) =>
        moment.UtcDateTime.ToString("yyyy-MM-dd HH:mm:ss.fff'Z'", CultureInfo.InvariantCulture);

    /// <summary>
    /// In this order: ids of players and secrets, room codes, the query of a web address, and a value that an exception quotes,
    /// which may be a name or a typed word. Ports and hexadecimal error codes aren't masked.
    /// </summary>
    [GeneratedRegex(
        @"[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}|[0-9a-fA-F]{16,}"
        + @"|(?<=\broom: |/(query|binary)\w*/)[\w-]+"
        + @"|(?<!\d|\b[Pp]ort |(\.[\w-]+|localhost|\]|//[\w-]+|= ?[\w-]+|\b[Ss]erver [\w-]+):|\b0x[0-9a-fA-F]*)\d{5,}"
        + @"|(?<=://[^\s?]*\?)\S+"
        + @"|(?<=\b(key|string|value) ').*(?=')|(?<=\b[Kk]ey: ).+")]
    private static partial Regex Secrets();
}
