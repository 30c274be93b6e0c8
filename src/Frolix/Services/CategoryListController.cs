using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Services;

/// <summary>
/// The base of word lists in categories, and the memory of what has been played from them. Row 1 of a list has the
/// categories' keys, row 3 their order, row 4 their names; all rows from the fifth on hold an item of each category.
/// </summary>
/// <typeparam name="T">A word, or what a game has in its place.</typeparam>
public abstract class CategoryListController<T> : WordListController where T : notnull
{
    /// <summary>The items by category, which is there only when it has some.</summary>
    public Dictionary<string, List<T>> map = [];

    /// <summary>Where a category stands among the others; below 0 for a new one.</summary>
    public Dictionary<string, int> order = [];

    public Dictionary<string, string> names = [];

    /// <summary>Categories that are never offered.</summary>
    public List<string> l_exclude = [];

    /// <summary>The texts of what has been played, oldest first.</summary>
    public List<string> l_played = [];

    /// <summary>The preference that remembers what has been played.</summary>
    protected abstract string PlayedKey { get; }

    /// <summary>The preference that remembers the last orders.</summary>
    protected abstract string ShuffleKey { get; }

    /// <summary>Cells that an item takes up.</summary>
    protected virtual int Columns => 1;

    /// <summary>Row 3 has a number in every so many cells.</summary>
    protected virtual int OrderColumns => Columns;

    /// <summary>Makes an item of its cells; false when they hold none.</summary>
    protected abstract bool TryRead(ReadOnlySpan<string> cells, out T item);

    /// <summary>These cells hold something, but no item.</summary>
    protected virtual void OnItemRejected(IReadOnlyList<string> cells) { }

    /// <summary>The text by which an item is known to have been played.</summary>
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
        // What stands beside the last category are notes.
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

    /// <summary>The keys of all categories up to the last one; empty for a column that is none.</summary>
    List<string> ReadKeys(List<List<string>> rows)
    {
        var keys = rows[0].Where((_, i) => i % Columns == 0).Select(key => IsEmpty(key) ? "" : key).ToList();
        var firstEmptyColumn = keys.IndexOf("");
        if (firstEmptyColumn < 0)
            return keys;

        // From the first empty column on people write notes, too.
        var categories = Enumerable.Range(firstEmptyColumn * Columns, rows[0].Count - firstEmptyColumn * Columns)
            .Where(IsCategory)
            .ToLookup(i => i % Columns == 0);
        foreach (var i in categories[false])
            Log.Error($"{s_csv_key}: {rows[0][i]} is left out: before it there must be {Columns} empty columns, or none");

        var count = categories[true].Select(i => i / Columns + 1).LastOrDefault(firstEmptyColumn);
        return [.. keys.Take(count).Select((key, i) => i < firstEmptyColumn || categories[true].Contains(i * Columns) ? key : "")];

        // It has a key, an order and a name.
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
            // A list of single words is switched off row by row through its first cell.
            if (Columns == 1 && row is not [{ Length: > 0 }, ..])
                continue;
            for (var i = 0; i < row.Count; i += Columns)
            {
                // A row has no empty cells at its end.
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

    /// <summary>All items of these categories, in an order that the last games didn't have.</summary>
    protected List<T> Pick(IReadOnlyList<string> keys) =>
        JUtils.ShuffleFromMemory([.. keys.Where(HasKey).SelectMany(key => map[key])], ShuffleKey);

    /// <summary>Some items of each category.</summary>
    /// <param name="exclude">Texts of items that are not wanted.</param>
    /// <param name="countPerCategory">How many of each, if it has as many.</param>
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

    /// <summary>Makes everything in these categories fresh again.</summary>
    public void ClearPlayed(IReadOnlyList<string> keys) =>
        ClearPlayedWords([.. keys.Where(HasKey).SelectMany(key => map[key]).Select(TextOf)]);

    public void ClearPlayedWords(IReadOnlyCollection<string> texts)
    {
        var fresh = texts.ToHashSet();
        l_played.RemoveAll(fresh.Contains);
        SavePlayed();
    }

    /// <summary>Reads again what has been played.</summary>
    public void GetPlayed() => l_played = user.data.ReadStored<List<string>>(PlayedKey) ?? [];

    protected void SavePlayed() => Preferences.SetString(PlayedKey, Json.Write(l_played));
}
