using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using SongEntry = Frolix.Games.Songs.GuessSongController.SongEntry;

namespace Frolix.Games.Songs;

/// <summary>A round of the song quiz: its songs, and which team knew which.</summary>
public sealed class GuessSongGame : Service, ILocalGame
{
    public enum State { START, READY, PLAYING, PAUSED, FINISH }

    /// <summary>About so many songs are drawn from several categories.</summary>
    const int MixedSongs = 100;

    /// <summary>So many more songs than rounds must be fresh, or played ones come again.</summary>
    const int MinSpareSongs = 10;

    /// <summary>Seconds after a pause in which nothing can be skipped.</summary>
    const float ResumeDelay = 1;

    public const int MaxTeams = 8;

    public static GuessSongGame Instance => FindService<GuessSongGame>();

    public State state { get; private set; }

    /// <summary>Songs that are still to come, with the current one.</summary>
    public int i_titleLeft { get; private set; }

    public int i_titleTotal { get; set; }

    public List<SongEntry> l_currentList { get; private set; } = [];

    public int i_currentIndex { get; private set; }

    /// <summary>Seconds that a song plays.</summary>
    public float f_songDuration => debug && current is { } song ? song.to - song.from : 30;

    /// <summary>
    /// For whoever keeps the lists: every song of the chosen categories, one after another, for the whole of its stretch.
    /// </summary>
    public bool debug { get; set; }

    /// <summary>Each song starts anywhere in its stretch rather than at its beginning.</summary>
    public bool b_randomStartTime { get; set; }

    /// <summary>The title is hidden until somebody asks for it.</summary>
    public bool b_hideAnswers { get; set; }

    public int i_teams { get; set; } = 2;

    /// <summary>The songs that each team has guessed, from 1; those of 0 were skipped.</summary>
    public Dictionary<int, List<SongEntry>> d_teamScores { get; } = [];

    public SongEntry? current => l_currentList.ElementAtOrDefault(i_currentIndex);

    static GuessSongController Songs => GuessSongController.Instance;

    /// <param name="exclude">
    /// Titles that have been played: the controller's own list, which may be emptied to make them fresh again.
    /// </param>
    public void ReadyGame(int titles, int teams, int rounds, IReadOnlyList<string> keys, IReadOnlyCollection<string> exclude)
    {
        StopSequences();
        InitGame();
        i_titleLeft = i_titleTotal = titles;

        var unwanted = exclude.ToHashSet();
        // One song may stand in several categories, with a link of its own in each; the last one counts.
        List<SongEntry> fresh =
        [
            .. Draw()
                .GroupBy(song => song.title)
                .Select(same => same.Last())
                .Where(song => !unwanted.Contains(song.title)),
        ];
        if (fresh.Count < rounds + MinSpareSongs)
        {
            Songs.ClearPlayed(keys);
            fresh = Draw();
        }
        l_currentList = JUtils.ShuffleFromMemory(fresh, "guess_song");
        if (debug)
        {
            l_currentList = [.. keys.Where(Songs.HasKey).SelectMany(key => Songs.map[key]).DistinctBy(song => song.title)];
            i_titleLeft = i_titleTotal = l_currentList.Count;
        }

        state = State.READY;
        d_teamScores.Clear();
        for (var team = 0; team <= teams; team++)
            d_teamScores[team] = [];

        List<SongEntry> Draw() =>
            keys.Count == 1 ? Songs.GetEntries(keys) : Songs.GetEntriesBalanced(keys, exclude, MixedSongs);
    }

    public bool IsRunning => state is State.PLAYING or State.PAUSED;

    public void StartGame() => state = State.PLAYING;

    public void PauseGame(bool paused)
    {
        StopSequences();
        if (!paused)
        {
            new Sequence(this, unscaled: true).Wait(ResumeDelay).Call(() =>
            {
                // A pause before the first song leaves everybody getting ready.
                if (state == State.PAUSED)
                    state = State.PLAYING;
            });
        }
        else if (state == State.PLAYING)
        {
            state = State.PAUSED;
        }
    }

    public void QuitGame()
    {
        StopSequences();
        InitGame();
        state = State.START;
    }

    public void FinishGame()
    {
        StopSequences();
        state = State.FINISH;
    }

    /// <summary>Clears the round. The state stays as it is.</summary>
    public void InitGame()
    {
        l_currentList = [];
        i_currentIndex = 0;
    }

    /// <summary>Whoever leaves by an invitation has not stopped the round before.</summary>
    void ILocalGame.InitGame() => QuitGame();

    void StopSequences() => Object.Scene?.Sequences.Kill(this);

    /// <summary>The current song is done: on to the next one, or to the end.</summary>
    public void Next()
    {
        i_titleLeft--;
        if (i_titleLeft <= 0)
        {
            FinishGame();
            return;
        }
        SkipCurrent();
        state = State.PLAYING;
    }

    /// <summary>Puts the next song in the place of one that can't be played.</summary>
    public void SkipCurrent() => i_currentIndex = (i_currentIndex + 1) % Math.Max(1, l_currentList.Count);

    /// <param name="team">From 1; 0 for a song that nobody knew.</param>
    public void AddScore(int team)
    {
        if (current != null && d_teamScores.TryGetValue(team, out var songs))
            songs.Add(current);
    }
}
