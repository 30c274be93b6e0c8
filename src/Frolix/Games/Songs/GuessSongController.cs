using System.Globalization;
using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Games.Songs;

/// <summary>The songs of the quiz by category.</summary>
public sealed class GuessSongController : CategoryListController<GuessSongController.SongEntry>
{
    /// <summary>A song, and the section of its clip that may be played.</summary>
    public sealed class SongEntry
    {
        /// <summary>The title and the singer, for example "title - singer".</summary>
        public string title = "";

        public string link = "";

        /// <summary>The section's start and end. Seconds.</summary>
        public int from, to;

        /// <summary>Whether a clip of this length contains the whole section.</summary>
        public bool FitsInto(TimeSpan clip) => from < to && to < clip.TotalSeconds + 1;

        /// <summary>The song's title, and the rest of the line. The rest is empty if there is none.</summary>
        public (string Main, string Sub) SplitTitle()
        {
            var parts = title.Split(title.Contains(" - ") ? " - " : ";");
            return parts.Length > 1 ? (parts[0].Trim(), parts[1].Trim()) : (title, "");
        }
    }

    bool isListValid;

    /// <summary>The entries of the last list that aren't valid songs, for the people who maintain it.</summary>
    public List<SongEntry> InvalidSongs { get; } = [];

    public GuessSongController() => s_csv_key = "guess_song_csv_v220";

    public static GuessSongController Instance => FindService<GuessSongController>();

    public event Action? OnUpdated;

    protected override string LogName => "guess song";

    public override string FileName => "songs";

    protected override string PlayedKey => "guess_song_played";

    protected override string ShuffleKey => "guess_song_entries";

    protected override int Columns => 3;

    protected override bool TryRead(ReadOnlySpan<string> cells, out SongEntry song)
    {
        song = new SongEntry { title = cells[0], link = cells[1] };
        (song.from, song.to) = ReadSection(cells[2]);
        if (song.to != 0)
            return true;
        Log.Warning($"INVALID TIME: {song.title} {song.link}");
        isListValid = false;
        return false;
    }

    /// <summary>Reads "1:30-2:45", or "75" for the first 75 seconds. The end is 0 if the text can't be read.</summary>
    internal static (int From, int To) ReadSection(string text)
    {
        if (!text.Contains('-'))
            return (0, ReadTime(text));
        var parts = text.Replace(" ", "").Split('-');
        return (ReadTime(parts[0]), ReadTime(parts[1]));
    }

    static int ReadTime(string text)
    {
        var parts = text.Split(':');
        return parts.Length == 1 ? ParseNumber(parts[0]) : ParseNumber(parts[0]) * 60 + ParseNumber(parts[1]);

        static int ParseNumber(string digits)
        {
            var isNumber = int.TryParse(digits, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number);
            return isNumber && number is > 0 and < 100_000 ? number : 0;
        }
    }

    protected override void OnItemRejected(IReadOnlyList<string> cells) =>
        InvalidSongs.Add(new SongEntry { title = cells[0], link = cells[1] });

    protected override string TextOf(SongEntry song) => song.title;

    protected override void OnListUpdated() => OnUpdated?.Invoke();

    /// <summary>False if a song's section can't be read. The list is used, but not saved.</summary>
    public override bool ProcessCSV(string csv)
    {
        isListValid = true;
        InvalidSongs.Clear();
        return base.ProcessCSV(csv) && isListValid;
    }

    /// <summary>All songs of these categories, shuffled.</summary>
    public List<SongEntry> GetEntries(IReadOnlyList<string> keys) => Pick(keys);

    /// <summary>About this many songs, with an equal share of each category.</summary>
    public List<SongEntry> GetEntriesBalanced(IReadOnlyList<string> keys, IReadOnlyCollection<string> exclude, int size) =>
        keys.Count == 0 ? [] : PickBalanced(keys, exclude, (size + keys.Count - 1) / keys.Count);

    /// <summary>Makes a song count as not played, because its clip is missing.</summary>
    public void RemovePlayed(string title)
    {
        l_played.Remove(title);
        SavePlayed();
    }
}
