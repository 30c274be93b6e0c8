using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Services;

/// <summary>
/// The texts of the interface, in a table with a column for each language.
/// If a region words a text differently, a row "key@region" replaces the row "key".
/// </summary>
public sealed class Texts : Service
{
    public const string ENGLISH = "english", CHINESE_TRAD = "t.chinese";

    readonly Dictionary<string, string[]> texts = new(1500);
    readonly Dictionary<string, Dictionary<string, string[]>> textsByRegion = [];
    Dictionary<string, string[]>? regionTexts;
    string[] languages = [];
    int column;

    public static Texts Instance => FindService<Texts>();

    /// <summary>Called after the language or region has changed. The labels already show the new texts.</summary>
    public event Action? OnLocalizationUpdate;

    /// <summary>Always used instead of the chosen language. Meant for pictures of screens.</summary>
    public string? FixedLanguage { get; init; }

    public string CurrentLanguage => languages.Length == 0 ? ENGLISH : languages[column];

    protected override void OnCreate()
    {
        base.OnCreate();
        InitLanguage();
        Platform.Current.FindText = Find;
    }

    protected override void OnDestroy()
    {
        Platform.Current.FindText = static _ => null;
        base.OnDestroy();
    }

    /// <summary>
    /// The text in the current language, in the region's wording if there is one.
    /// Null if the table doesn't contain the key.
    /// </summary>
    public string? Find(string key) =>
        regionTexts?.TryGetValue(key, out var cells) == true || texts.TryGetValue(key, out cells) ? cells[column] : null;

    /// <summary>A text in all languages and in the wording of all regions.</summary>
    public IEnumerable<string> FindAllVersions(string key) => textsByRegion.Values
        .Append(texts)
        .SelectMany(table => table.GetValueOrDefault(key, []));

    /// <param name="region">The region whose wording is used. Empty for none.</param>
    public void SetCurrentLanguage(string language, string region = "")
    {
        Preferences.SetString("lang", language);
        SetColumn(FixedLanguage ?? language);
        regionTexts = textsByRegion.GetValueOrDefault(region);
        Platform.Current.Scene.RefreshTexts();
        OnLocalizationUpdate?.Invoke();
    }

    void SetColumn(string language)
    {
        var languageIndex = Array.IndexOf(languages, language);
        if (languageIndex < 0)
            Log.Error($"There are no texts in \"{language}\".");
        column = Math.Max(0, languageIndex);
    }

    void InitLanguage()
    {
        if (Assets.Find("texts/texts.csv") is not { } path)
        {
            Assets.ReportMissing("text table", "texts/texts.csv");
            return;
        }

        foreach (var row in CsvReader.Rows(File.ReadAllText(path)))
        {
            if (languages.Length == 0)
                languages = [.. row.Skip(1)];
            else if (row.Count == languages.Length + 1)
                Add(row[0].Split('@'), [.. row.Skip(1)]);
            else
                Log.Error($"The text \"{row[0]}\" has {row.Count - 1} columns.");
        }

        if (FixedLanguage != null)
            SetColumn(FixedLanguage);
    }

    void Add(string[] key, string[] cells)
    {
        var table = texts;
        if (key is [_, var region] && !textsByRegion.TryGetValue(region, out table))
            textsByRegion[region] = table = [];
        table[key[0]] = cells;
    }
}
