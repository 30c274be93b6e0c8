using Frolix.Engine;
using Frolix.Games.Songs;

namespace Frolix.Devtools.Lists;

/// <summary>Checks all songs quickly, several at a time, and plays single links.</summary>
/// <param name="resolve">Returns the length of a clip by its ID. Null if the clip doesn't exist.</param>
sealed class YoutubeTest(GuessSongController songs, Func<string, CancellationToken, Task<TimeSpan?>> resolve, Action<string> log)
{
    const double RequestInterval = .5;
    const int Attempts = 3;

    /// <summary>The songs that can't be played, in the order in which they were found.</summary>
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

    /// <summary>Checks a song. If the request has failed, the song also counts as one that can't be played.</summary>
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
