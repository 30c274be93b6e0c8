using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Songs;

namespace Frolix.Devtools.Lists;

/// <summary>
/// Checks the songs of the quiz one after another. The songs that can't be played are listed in four reports,
/// by category. The same line of each report is about the same song.
/// </summary>
/// <param name="resolve">Returns the length of a clip by its ID. Null if the clip doesn't exist.</param>
/// <param name="folder">The folder for the reports.</param>
sealed class ZarpYoutubeTest(
    GuessSongController guessSongController,
    Func<string, CancellationToken, Task<TimeSpan?>> resolve,
    string folder,
    Action<string> log)
{
    const string Separator = "--------------------";
    const double SongTimeout = 15, SongInterval = 2, RetryDelay = 1;
    const int Attempts = 3;

    static readonly string[] ReportFiles =
        ["ZarpYoutubeTest.txt", "ZarpYoutubeTest_title.txt", "ZarpYoutubeTest_link.txt", "ZarpYoutubeTest_length.txt"];

    /// <summary>Checks the songs that are currently in the quiz.</summary>
    public async Task StartTask()
    {
        Directory.CreateDirectory(folder);
        foreach (var report in ReportFiles)
            File.WriteAllText(Path.Combine(folder, report), "");

        var count = 0;
        foreach (var (key, songs) in guessSongController.map.ToArray())
        {
            count += songs.Count;
            Append(guessSongController.GetName(key));
            Append(Separator);
            foreach (var song in songs)
            {
                using var source = new CancellationTokenSource();
                await DoEntry(song, source);
                await Clocks.Delay(SongInterval);
            }
            EndSection();
        }

        if (guessSongController.InvalidSongs.Count > 0)
        {
            Append("Rows that can't be read");
            Append(Separator);
            foreach (var row in guessSongController.InvalidSongs)
                ReportFailure(row, "ROW");
            EndSection();
        }
        log($"{count} songs; reports are in {folder}");
    }

    void EndSection()
    {
        foreach (var footer in (string[])[Separator, "", ""])
            Append(footer);
    }

    /// <summary>Whether the song can be played as in the game.</summary>
    public async Task<bool> DoEntry(GuessSongController.SongEntry entry, CancellationTokenSource source)
    {
        var resolution = _SetEntry(entry, source.Token);
        for (var end = Clocks.RealTime + SongTimeout; !resolution.IsCompleted && Clocks.RealTime < end;)
            await Clocks.Delay(.05);

        if (!resolution.IsCompleted)
        {
            source.Cancel();
            log($"timeout: {entry.title}");
            await ((Task)resolution).ConfigureAwait(
                ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);
            ReportFailure(entry, "TIMEOUT");
            return false;
        }

        if (resolution is { IsCompletedSuccessfully: true, Result: { } length })
        {
            log($"{entry.title},{entry.link},{length.Minutes}:{length.Seconds:00}");
            if (entry.FitsInto(length))
                return true;
            ReportFailure(entry, "STRETCH");
            return false;
        }

        log($"invalid: {entry.title}");
        ReportFailure(entry, "INVALID");
        return false;
    }

    async Task<TimeSpan?> _SetEntry(GuessSongController.SongEntry entry, CancellationToken cancel)
    {
        for (var attempt = 1; ; attempt++)
        {
            try
            {
                var length = await resolve(GetVideoId(entry.link), cancel);
                cancel.ThrowIfCancellationRequested();
                return length;
            }
            catch (Exception e)
                when (e is ArgumentException or IOException or HttpRequestException && !cancel.IsCancellationRequested)
            {
                log($"{entry.title}: {e.Message}");
                if (attempt == Attempts)
                    throw;
                await Clocks.Delay(RetryDelay);
            }
        }
    }

    /// <exception cref="ArgumentException">The link has no video ID.</exception>
    public static string GetVideoId(string videoUrl) =>
        JUtils.TryParseVideoId(videoUrl, out var id) ? id : throw new ArgumentException("Invalid youtube url", nameof(videoUrl));

    void ReportFailure(GuessSongController.SongEntry entry, string kind) =>
        Append($"{entry.title},{entry.link},{kind}", entry.title, entry.link, kind);

    void Append(string line) => Append(line, line, line, line);

    void Append(params ReadOnlySpan<string> lines)
    {
        for (var i = 0; i < ReportFiles.Length; i++)
            File.AppendAllText(Path.Combine(folder, ReportFiles[i]), lines[i].ReplaceLineEndings(" ") + Environment.NewLine);
    }
}
