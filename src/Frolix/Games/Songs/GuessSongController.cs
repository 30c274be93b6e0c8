using System.Globalization;
using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Games.Songs;

/// <summary>The songs of the quiz by category.</summary>
public sealed class GuessSongController : CategoryListController<GuessSongController.SongEntry>
{
    /// <summary>A song, and the stretch of its clip that may be played.</summary>
    public sealed class SongEntry
    {
        /// <summary>As "title - who sings it".</summary>
        public string title = "";

        public string link = "";

        /// <summary>Seconds.</summary>
        public int from, to;

        /// <summary>Whether the game can play the whole stretch from a clip of this length.</summary>
        public bool FitsInto(TimeSpan clip) => from < to && to < clip.TotalSeconds + 1;

        /// <summary>The title, and the rest of its line; empty without one.</summary>
        public (string Main, string Sub) SplitTitle()
        {
            var parts = title.Split(title.Contains(" - ") ? " - " : ";");
            return parts.Length > 1 ? (parts[0].Trim(), parts[1].Trim()) : (title, "");
        }
    }

    bool isListValid;

    /// <summary>What the last list had that is no song, for who mends it.</summary>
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

    /// <summary>Reads "1:30-2:45", or "75" for the first 75 seconds. An end of 0 stands for what can't be read.</summary>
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

    /// <summary>A list with songs whose stretch can't be read is played, but not kept.</summary>
    public override bool ProcessCSV(string csv)
    {
        isListValid = true;
        InvalidSongs.Clear();
        return base.ProcessCSV(csv) && isListValid;
    }

    /// <summary>All songs of these categories, shuffled.</summary>
    public List<SongEntry> GetEntries(IReadOnlyList<string> keys) => Pick(keys);

    /// <summary>About so many songs, an even share of each category.</summary>
    public List<SongEntry> GetEntriesBalanced(IReadOnlyList<string> keys, IReadOnlyCollection<string> exclude, int size) =>
        keys.Count == 0 ? [] : PickBalanced(keys, exclude, (size + keys.Count - 1) / keys.Count);

    /// <summary>The song could not be heard after all.</summary>
    public void RemovePlayed(string title)
    {
        l_played.Remove(title);
        SavePlayed();
    }
}
