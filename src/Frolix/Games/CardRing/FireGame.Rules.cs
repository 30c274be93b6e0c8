using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.CardRing;

/// <summary>The sets of rules. The first set follows the app's language, and the players can edit the others.</summary>
partial class FireGame
{
    const string kFireRules = "fire_rules", kFireRulesIndex = "fire_rules_index";
    const string NewSetKey = "Fire_Setting_rule_new_json";

    /// <summary>The index of the set for games without alcohol. It has no cup.</summary>
    const int NoAlcoholIndex = 1;

    static readonly string[] json_default =
        ["Fire_Setting_rule_default_json", "Fire_Setting_rule_1_json", "Fire_Setting_rule_2_json"];

    /// <summary>The sets as they were loaded, as JSON.</summary>
    List<string> json_cache = [];

    public List<List<FireRule>> data { get; private set; } = [];

    public int index { get; private set; }

    public List<FireRule> rules => data[index];

    /// <summary>Whether the kings fill a cup.</summary>
    public bool HasCup => index != NoAlcoholIndex;

    static List<FireRule> ReadFromTexts(string key) => Json.Read<List<FireRule>>(user.loc(key))!;

    static List<FireRule> CreateSet() => ReadFromTexts(NewSetKey);

    void LoadRules()
    {
        data = user.data.ReadStored<List<List<FireRule>>>(kFireRules) ?? [];
        for (var i = 1; i < data.Count; i++)
        {
            // The set may have been saved in another language.
            var key = json_default.ElementAtOrDefault(i) ?? NewSetKey;
            if (!IsEdited(data[i], key))
                data[i] = ReadFromTexts(key);
        }
        for (var i = data.Count; i < json_default.Length; i++)
            data.Add(ReadFromTexts(json_default[i]));
        data[0] = ReadFromTexts(json_default[0]);
        SetRule(Math.Max(0, Preferences.GetInt(kFireRulesIndex)));
        json_cache = data.ConvertAll(set => Json.Write(set));
    }

    static bool IsEdited(List<FireRule> set, string key)
    {
        var json = Json.Write(set);
        return !user.texts.FindAllVersions(key).Any(text => Json.Write(Json.Read<List<FireRule>>(text)) == json);
    }

    /// <summary>Selects a set. An index beyond the last set adds a new one.</summary>
    public void SetRule(int i)
    {
        if (i >= data.Count)
        {
            i = data.Count;
            data.Add(CreateSet());
        }
        index = i;
        Preferences.SetInt(kFireRulesIndex, i);
    }

    public void NextRule() => SetRule(index + 1);

    public void PrevRule() => SetRule(Math.Max(0, index - 1));

    FireRule? FindRule(int number) => rules.Find(r => r.number == number);

    public string GetName(int number) => FindRule(number)?.name ?? "";

    public string GetDesc(int number) => FindRule(number)?.desc ?? "";

    public void UpdateName(int number, string text)
    {
        if (FindRule(number) is { } rule)
            rule.name = text;
    }

    public void UpdateDesc(int number, string text)
    {
        if (FindRule(number) is { } rule)
            rule.desc = text;
    }

    public void SaveRules() => user.data.fireRules = Json.Write(data);

    /// <summary>Sends the sets that have changed since they were loaded. The app doesn't need the response.</summary>
    public async void PostRules()
    {
        var changed = data
            .Where((set, k) => Json.Write(set) != (json_cache.ElementAtOrDefault(k) ?? Json.Write(CreateSet())))
            .ToList();
        if (changed.Count == 0)
            return;

        var response = await Web.Post($"{Servers.App}/frolix_app.php",
        [
            new("command", "custom_fire_rules"),
            new("uid", user.data.UID),
            new("details", Json.Write(changed)),
        ]);
        Log.Info($"rules: {response.Error ?? response.Text}");
    }
}
