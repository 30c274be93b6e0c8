using Frolix.Engine;
using Frolix.Games.Songs;

namespace Frolix.Devtools.Lists;

/// <summary>Looks at all songs quickly, several at a time, and plays single links.</summary>
/// <param name="resolve">The length of a clip by its id; null when there is none.</param>
sealed class YoutubeTest(GuessSongController songs, Func<string, CancellationToken, Task<TimeSpan?>> resolve, Action<string> log)
{
    const double RequestInterval = .5;
    const int Attempts = 3;

    /// <summary>Those that can't be heard, in the order in which that was found.</summary>
    public List<string> l_links { get; } = [];

    public async Task Run()
    {
        l_links.Clear();
        List<Task> tests = [];
        foreach (var (key, entries) in songs.map.ToArray())
            foreach (var entry in entries)
            {
                tests.Add(Test(entry, $"{songs.GetName(key)} ; {entry.title}"));
                await Clocks.Delay(RequestInterval);
            }
        await Task.WhenAll(tests);
        log($"{l_links.Count} can't be heard:\n{string.Join("\n", l_links)}");
    }

    /// <summary>A question that nobody could answer is a failure too.</summary>
    public async Task Test(GuessSongController.SongEntry song, string name)
    {
        bool plays;
        try
        {
            plays = await resolve(ZarpYoutubeTest.GetVideoId(song.link), CancellationToken.None) is { } length
                && song.FitsInto(length);
        }
        catch (Exception e) when (e is ArgumentException or IOException or HttpRequestException)
        {
            plays = false;
        }
        log($"{name} : {(plays ? "Success" : "Failed")}");
        if (!plays)
            l_links.Add($"{name} ; {song.link}");
    }

    /// <summary>Plays a link from its beginning.</summary>
    public async Task _SetEntry(string s)
    {
        var player = SongPlayer.Instance;
        for (var attempt = 1; attempt <= Attempts; attempt++)
        {
            player.PlayVideo(Framework.JUtils.TryParseVideoId(s, out var id) ? id : null, 0);
            if (!player.IsMissing)
                return;
            log($"retry: {attempt}");
            await Clocks.Delay(RequestInterval);
        }
        player.StopVideo();
        log("failed");
    }
}
