using System.Collections.Concurrent;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Room;

/// <summary>The timings of the rules: a general table, and additional tables for some content regions.</summary>
partial class WolfRoom
{
    const string BaseLocale = "hk";

    static readonly ConcurrentDictionary<string, bool> MissingConstants = [];

    /// <summary>The tables that have been read, by region. They never change while the app is running.</summary>
    static readonly ConcurrentDictionary<string, Dictionary<string, int>> table_constants_locale = [];

    /// <summary>Reads the tables for this region.</summary>
    public static void InitConstants(string locale)
    {
        foreach (var name in (string[])[BaseLocale, locale])
            if (!table_constants_locale.ContainsKey(name) && ReadConstants(name) is { } table)
                table_constants_locale[name] = table;
    }

    /// <summary>
    /// The value for the region of the current room, in seconds unless the key says otherwise.
    /// 0 if it is missing, so that the game doesn't wait.
    /// </summary>
    public static int k(string key)
    {
        if (Instance is { } room
            && table_constants_locale.GetValueOrDefault(room.settings.locale)?.TryGetValue(key, out var regionValue) == true)
        {
            return regionValue;
        }
        if (table_constants_locale.GetValueOrDefault(BaseLocale)?.TryGetValue(key, out var value) == true)
            return value;
        if (MissingConstants.TryAdd(key, true))
            Engine.Log.Error($"constant not found: {key}");
        return 0;
    }

    /// <summary>Null if the region has no table. The region's name comes from the room, so it may be any text.</summary>
    static Dictionary<string, int>? ReadConstants(string locale)
    {
        var name = $"texts/{locale}/wolf_constants.json";
        if (locale.Length == 0 || !locale.All(char.IsAsciiLetterOrDigit) || Assets.Find(name) is not { } path)
            return null;
        if (Json.TryRead(File.ReadAllText(path), out Dictionary<string, int>? table))
            return table;
        Engine.Log.Error($"{name} can't be read.");
        return null;
    }
}
