using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using SongEntry = Frolix.Games.Songs.GuessSongController.SongEntry;

namespace Frolix.Games.Songs;

/// <summary>A round of the song quiz: its songs, and which team guessed which.</summary>
public sealed class GuessSongGame : Service, ILocalGame
{
    public enum State { START, READY, PLAYING, PAUSED, FINISH }

    /// <summary>About how many songs are picked from several categories.</summary>
    const int MixedSongs = 100;

    /// <summary>How many more unplayed songs than rounds must be left. Otherwise, played songs are used again.</summary>
    const int MinSpareSongs = 10;

    /// <summary>How long songs can't be skipped after a pause. Seconds.</summary>
    const float ResumeDelay = 1;

    public const int MaxTeams = 8;

    public static GuessSongGame Instance => FindService<GuessSongGame>();

    public State state { get; private set; }

    /// <summary>How many songs are left, including the current one.</summary>
    public int i_titleLeft { get; private set; }

    public int i_titleTotal { get; set; }

    public List<SongEntry> l_currentList { get; private set; } = [];

    public int i_currentIndex { get; private set; }

    /// <summary>Seconds that a song plays.</summary>
    public float f_songDuration => debug && current is { } song ? song.to - song.from : 30;

    /// <summary>
    /// Whether every song of the chosen categories is played, for its whole section.
    /// This is for people who maintain the lists.
    /// </summary>
    public bool debug { get; set; }

    /// <summary>Whether each song starts at a random point of its section.</summary>
    public bool b_randomStartTime { get; set; }

    /// <summary>Whether titles are hidden until a player asks for them.</summary>
    public bool b_hideAnswers { get; set; }

    public int i_teams { get; set; } = 2;

    /// <summary>The songs that each team has guessed. Teams are numbered from 1, and 0 has the skipped songs.</summary>
    public Dictionary<int, List<SongEntry>> d_teamScores { get; } = [];

    public SongEntry? current => l_currentList.ElementAtOrDefault(i_currentIndex);

    static GuessSongController Songs => GuessSongController.Instance;

    /// <param name="exclude">
    /// The played titles. Pass the controller's own list: the method removes titles from it if too few others are left.
    /// </param>
    public void ReadyGame(int titles, int teams, int rounds, IReadOnlyList<string> keys, IReadOnlyCollection<string> exclude)
    {
        StopSequences();
        InitGame();
        i_titleLeft = i_titleTotal = titles;

        var unwanted = exclude.ToHashSet();
        // A song can be in several categories, with different links. The last one is used.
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
                // If the quiz was paused before the first song, the round hasn't started yet.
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

    /// <summary>Clears the round, but keeps the state.</summary>
    public void InitGame()
    {
        l_currentList = [];
        i_currentIndex = 0;
    }

    /// <summary>Players who follow an invitation leave without stopping the round.</summary>
    void ILocalGame.InitGame() => QuitGame();

    void StopSequences() => Object.Scene?.Sequences.Kill(this);

    /// <summary>Continues with the next song, or ends the round after the last one.</summary>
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

    /// <summary>Replaces the current song by the next one.</summary>
    public void SkipCurrent() => i_currentIndex = (i_currentIndex + 1) % Math.Max(1, l_currentList.Count);

    /// <param name="team">From 1; 0 for a skipped song.</param>
    public void AddScore(int team)
    {
        if (current != null && d_teamScores.TryGetValue(team, out var songs))
            songs.Add(current);
    }
}
