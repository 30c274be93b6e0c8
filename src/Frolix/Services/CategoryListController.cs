using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Services;

/// <summary>
/// Base class of word lists with categories. Remembers the items that have been played.
/// Row 1 of a list has the categories' keys, row 3 their order and row 4 their names. The items begin in row 5.
/// </summary>
/// <typeparam name="T">A word, or another item such as a song.</typeparam>
public abstract class CategoryListController<T> : WordListController where T : notnull
{
    /// <summary>The items of each category. Empty categories are left out.</summary>
    public Dictionary<string, List<T>> map = [];

    /// <summary>The sort position of each category. Negative for new categories.</summary>
    public Dictionary<string, int> order = [];

    public Dictionary<string, string> names = [];

    /// <summary>Categories that are never offered.</summary>
    public List<string> l_exclude = [];

    /// <summary>The texts of the items that have been played, oldest first.</summary>
    public List<string> l_played = [];

    /// <summary>The preference that stores the played items.</summary>
    protected abstract string PlayedKey { get; }

    /// <summary>The preference that stores the last shuffled orders.</summary>
    protected abstract string ShuffleKey { get; }

    /// <summary>How many cells an item has.</summary>
    protected virtual int Columns => 1;

    /// <summary>How many cells apart the order numbers in row 3 are.</summary>
    protected virtual int OrderColumns => Columns;

    /// <summary>Creates an item from its cells. False if they don't contain a valid item.</summary>
    protected abstract bool TryRead(ReadOnlySpan<string> cells, out T item);

    /// <summary>Called for cells that aren't all empty, but don't contain a valid item.</summary>
    protected virtual void OnItemRejected(IReadOnlyList<string> cells) { }

    /// <summary>The text that identifies an item in <see cref="l_played"/>.</summary>
    protected abstract string TextOf(T item);

    protected override void OnStart() => GetPlayed();

    protected override void Clear()
    {
        map = [];
        order = [];
        names = [];
    }

    public override bool ProcessCSV(string csv)
    {
        var rows = CsvReader.Rows(csv).ToList();
        if (rows.Count < 5)
            throw new FormatException("the list has no words");

        var keys = ReadKeys(rows);
        var width = keys.Count * Columns;
        // Cells to the right of the last category are notes.
        foreach (var row in rows.Where(row => row.Count > width))
            row.RemoveRange(width, row.Count - width);
        var filledKeys = keys.FindAll(key => key.Length > 0);
        if (Columns == 1 && filledKeys.Distinct().Count() < filledKeys.Count)
            throw new FormatException("a category is there twice");

        Dictionary<string, int> newOrder = [];
        for (var i = 0; i < rows[2].Count; i += OrderColumns)
            newOrder[keys[i / Columns]] = ReadOrder(rows[2][i]) ?? 0;
        Dictionary<string, string> newNames = [];
        for (var i = 0; i < rows[3].Count; i += Columns)
            newNames[keys[i / Columns]] = rows[3][i];
        newOrder.Remove("");
        newNames.Remove("");

        var items = ReadItems(rows.Skip(4), keys);
        if (items.Count == 0)
            throw new FormatException("the list has no words");
        map = items;
        order = newOrder;
        names = newNames;
        return true;
    }

    /// <summary>The keys of all columns up to the last category. Empty for a column without a category.</summary>
    List<string> ReadKeys(List<List<string>> rows)
    {
        var keys = rows[0].Where((_, i) => i % Columns == 0).Select(key => IsEmpty(key) ? "" : key).ToList();
        var firstEmptyColumn = keys.IndexOf("");
        if (firstEmptyColumn < 0)
            return keys;

        // After the first empty column, there may be notes between the categories.
        var categories = Enumerable.Range(firstEmptyColumn * Columns, rows[0].Count - firstEmptyColumn * Columns)
            .Where(IsCategory)
            .ToLookup(i => i % Columns == 0);
        foreach (var i in categories[false])
            Log.Error($"{s_csv_key}: {rows[0][i]} is left out: before it there must be {Columns} empty columns, or none");

        var count = categories[true].Select(i => i / Columns + 1).LastOrDefault(firstEmptyColumn);
        return [.. keys.Take(count).Select((key, i) => i < firstEmptyColumn || categories[true].Contains(i * Columns) ? key : "")];

        // A category has a key, an order and a name.
        bool IsCategory(int i) =>
            !IsEmpty(rows[0][i])
            && ReadOrder(rows[2].ElementAtOrDefault(i) ?? "") != null
            && !IsEmpty(rows[3].ElementAtOrDefault(i) ?? "");
    }

    static int? ReadOrder(string cell) => int.TryParse(cell.Split(',')[0], out var number) ? number : null;

    Dictionary<string, List<T>> ReadItems(IEnumerable<List<string>> rows, List<string> keys)
    {
        Dictionary<string, List<T>> items = [];
        foreach (var row in rows)
        {
            // In a list of single words, an empty first cell disables the row.
            if (Columns == 1 && row is not [{ Length: > 0 }, ..])
                continue;
            for (var i = 0; i < row.Count; i += Columns)
            {
                // Empty cells at the end of a row are missing.
                List<string> cells = [.. Enumerable.Range(i, Columns).Select(column => row.ElementAtOrDefault(column) ?? "")];
                var key = keys[i / Columns];
                if (key.Length == 0 || l_exclude.Contains(key) || cells.TrueForAll(IsEmpty))
                    continue;
                if (cells.Exists(IsEmpty) || !TryRead(cells.ToArray(), out var item))
                {
                    OnItemRejected(cells);
                    continue;
                }

                if (!items.TryGetValue(key, out var list))
                    items[key] = list = [];
                list.Add(item);
            }
        }
        return items;
    }

    static bool IsEmpty(string cell) => string.IsNullOrWhiteSpace(cell);

    public bool HasKey(string key) => map.ContainsKey(key);

    public string GetName(string key) => names.GetValueOrDefault(key, "ERROR");

    public bool IsNew(string key) => order.GetValueOrDefault(key) < 0;

    /// <summary>All items of these categories, in a different order than in the last games.</summary>
    protected List<T> Pick(IReadOnlyList<string> keys) =>
        JUtils.ShuffleFromMemory([.. keys.Where(HasKey).SelectMany(key => map[key])], ShuffleKey);

    /// <summary>Some items of each category, shuffled.</summary>
    /// <param name="exclude">Texts of unwanted items.</param>
    /// <param name="countPerCategory">How many items to take from each category, if it has that many.</param>
    protected List<T> PickBalanced(IReadOnlyList<string> keys, IReadOnlyCollection<string> exclude, int countPerCategory)
    {
        var unwanted = exclude.ToHashSet();
        List<T> all = [], picked = [];
        foreach (var key in keys.Where(HasKey))
        {
            JUtils.PickFromList(map[key].FindAll(item => !unwanted.Contains(TextOf(item))), countPerCategory, picked);
            all.AddRange(picked);
        }
        return JUtils.ShuffleFromMemory(all, ShuffleKey + "_balanced");
    }

    public void AddPlayed(string text)
    {
        l_played.Add(text);
        SavePlayed();
    }

    /// <summary>Marks the items of these categories as not played yet.</summary>
    public void ClearPlayed(IReadOnlyList<string> keys) =>
        ClearPlayedWords([.. keys.Where(HasKey).SelectMany(key => map[key]).Select(TextOf)]);

    public void ClearPlayedWords(IReadOnlyCollection<string> texts)
    {
        var fresh = texts.ToHashSet();
        l_played.RemoveAll(fresh.Contains);
        SavePlayed();
    }

    /// <summary>Loads the played items.</summary>
    public void GetPlayed() => l_played = user.data.ReadStored<List<string>>(PlayedKey) ?? [];

    protected void SavePlayed() => Preferences.SetString(PlayedKey, Json.Write(l_played));
}
