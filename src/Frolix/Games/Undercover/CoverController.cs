using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Games.Undercover;

/// <summary>
/// The words for undercover.
/// Each row has several related words, and a game uses two of them. Rows repeat only after all of them were played.
/// </summary>
public sealed class CoverController : WordListController
{
    const string PlayedKey = "cover_exclude";

    public CoverController()
    {
        s_csv_key = "cover_csv";
        sheetID = "0";
    }

    public static CoverController Instance => FindService<CoverController>();

    public event Action? OnUpdated;

    public List<List<string>> map = [];

    /// <summary>Whether there are words for a game.</summary>
    public bool HasWords => map.Exists(IsUsable);

    protected override string LogName => "cover";

    public override string FileName => "undercover";

    public override bool ProcessCSV(string csv)
    {
        var rows = CsvReader.Rows(csv).Skip(1)
            .Select(row => row.Select(Clean).Where(word => !string.IsNullOrWhiteSpace(word)).ToList())
            .ToList();
        if (!rows.Exists(IsUsable))
            throw new FormatException("no row has two words");
        map = rows;
        return true;
    }

    /// <summary>
    /// Removes spaces, which are typing errors. A space that belongs to a word is a no-break space in the list.
    /// </summary>
    static string Clean(string cell) => cell.Replace(" ", "").Replace('\u00A0', ' ');

    static bool IsUsable(List<string> row) => row.Count >= 2;

    protected override void Clear() => map = [];

    protected override void OnListUpdated() => OnUpdated?.Invoke();

    /// <summary>The indexes of the rows that were played. The list starts again when all rows were played.</summary>
    static List<int> excludeCover
    {
        get => user.data.ReadStored<List<int>>(PlayedKey) ?? [];
        set => Preferences.SetString(PlayedKey, Json.Write(value));
    }

    /// <summary>The index of a random row that wasn't played.</summary>
    public int GetNewIndex()
    {
        var played = excludeCover;
        if (played.Count >= map.Count)
            excludeCover = played = [];
        var unplayed = Enumerable.Range(0, map.Count).Except(played).ToArray();
        return unplayed.Length == 0 ? 0 : unplayed[JUtils.Random.Next(0, unplayed.Length)];
    }

    /// <summary>Marks a row as played.</summary>
    public void CompleteIndex(int i) => excludeCover = [.. excludeCover, i];

    public List<string> GetPhrases(int index) => map[index % map.Count];

    /// <summary>
    /// Chooses the words of a game. If the row has fewer than two words, the next suitable row is used.
    /// Both words are empty if there is no such row.
    /// </summary>
    public void GetPhrases(int index, out string civ, out string spy)
    {
        var row = Enumerable.Range(index, map.Count).Select(GetPhrases).FirstOrDefault(IsUsable);
        var words = row == null ? ["", ""] : JUtils.ShuffleFromMemory(row, "cover_phrases");
        civ = words[0];
        spy = words[1];
    }
}
