using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Games.Undercover;

/// <summary>
/// The groups of related words, a row each, from which every game of undercover takes two.
/// Rows come back only when all have been played.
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

    /// <summary>Whether there is anything to play with.</summary>
    public bool HasWords => map.Exists(IsUsable);

    protected override string LogName => "cover";

    public override string FileName => "undercover";

    public override bool ProcessCSV(string csv)
    {
        var rows = CsvReader.Rows(csv).Skip(1).Select(ReadWords).ToList();
        if (!rows.Exists(IsUsable))
            throw new FormatException("no row has two words");
        map = rows;
        return true;
    }

    /// <summary>Behind two words an empty cell ends the row: what follows it is a note.</summary>
    static List<string> ReadWords(List<string> row)
    {
        List<string> words = [];
        foreach (var word in row.Select(Clean))
        {
            if (!string.IsNullOrWhiteSpace(word))
                words.Add(word);
            else if (IsUsable(words))
                break;
        }
        return words;
    }

    /// <summary>A space in a cell is a slip of the pen. Where a word has one, the list has a no-break space.</summary>
    static string Clean(string cell) => cell.Replace(" ", "").Replace('\u00A0', ' ');

    static bool IsUsable(List<string> row) => row.Count >= 2;

    protected override void Clear() => map = [];

    protected override void OnListUpdated() => OnUpdated?.Invoke();

    /// <summary>The rows played since all of them were.</summary>
    static List<int> excludeCover
    {
        get => user.data.ReadStored<List<int>>(PlayedKey) ?? [];
        set => Preferences.SetString(PlayedKey, Json.Write(value));
    }

    /// <summary>A row that has not been played.</summary>
    public int GetNewIndex()
    {
        var played = excludeCover;
        if (played.Count >= map.Count)
            excludeCover = played = [];
        var unplayed = Enumerable.Range(0, map.Count).Except(played).ToArray();
        return unplayed.Length == 0 ? 0 : unplayed[JUtils.Random.Next(0, unplayed.Length)];
    }

    /// <summary>Notes that a row has been played.</summary>
    public void CompleteIndex(int i) => excludeCover = [.. excludeCover, i];

    public List<string> GetPhrases(int index) => map[index % map.Count];

    /// <summary>The words of a game. A row that has no two gives way to the next that has; both are empty when there is none.</summary>
    public void GetPhrases(int index, out string civ, out string spy)
    {
        var row = Enumerable.Range(index, map.Count).Select(GetPhrases).FirstOrDefault(IsUsable);
        var words = row == null ? ["", ""] : JUtils.ShuffleFromMemory(row, "cover_phrases");
        civ = words[0];
        spy = words[1];
    }
}
