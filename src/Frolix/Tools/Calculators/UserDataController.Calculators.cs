/*
 * Stores the score sheets in two places: a record for each sheet, under a key made from its type
 * and ID, and one history list that names them all. Creating a sheet writes both, and removing it
 * clears both. Saving an entry replaces only its record, so the name and time in the history stay
 * as they were at creation. Reading a record goes through ReadRecord, which turns missing or
 * broken data into null.
 */
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Tools.Calculators;

namespace Frolix.Services;

/// <summary>The score sheets: a file for each, and a list of them, oldest first.</summary>
partial class UserDataController
{
    const string CalcHistoryKey = "calc_history_entries";

    public List<CalcData_History_Entry> GetCalcHistory()
    {
        // Without a stored list the history is empty, not null. Each call also passes every listed
        // record to MoveToFile, which therefore has to bear being repeated for the same key.
        var entries = ReadStored<List<CalcData_History_Entry>>(CalcHistoryKey) ?? [];
        foreach (var entry in entries)
            MoveToFile(CalcKey(entry.type, entry.id));
        return entries;
    }

    public void CreateCalcHistoryEntry(string id, string name, Calc_Type type)
    {
        var entries = GetCalcHistory();
        // Adding at the end keeps the list oldest first. The time is a Windows file time in UTC,
        // counted in steps of 100 nanoseconds.
        entries.Add(new CalcData_History_Entry { id = id, name = name, type = type, time = Clocks.UtcNow.ToFileTimeUtc() });
        SetString(CalcHistoryKey, Json.Write(entries));
    }

    /// <summary>Creates a Big Two sheet and returns its ID.</summary>
    public string CreateCalcBig2Entry(string name, int mode, List<string> players, float ratio, int mul2x, int mul3x, int mul4x)
    {
        var entry = new CalcData_Big2_Entry
        {
            id = NewRecordId(),
            name = name,
            mode = mode,
            ratio = ratio,
            mul_2x = mul2x,
            mul_3x = mul3x,
            mul_4x = mul4x,
            players = players.Count,
            playerNames = players,
        };
        // The record is written before the history entry, so that a failure in between can't leave
        // the list naming a sheet that was never saved.
        SaveCalcBig2Entry(entry);
        CreateCalcHistoryEntry(entry.id, name, Calc_Type.Big2);
        return entry.id;
    }

    /// <summary>Creates a mahjong sheet and returns its ID.</summary>
    public string CreateCalcMJEntry(
        string name, List<string> players,
        int mode, int mul, int min_f, int max_f, int max_p,
        bool custom, List<float> custom_p)
    {
        var entry = new CalcData_MJ_Entry
        {
            id = NewRecordId(),
            name = name,
            mode = mode,
            mul = mul,
            min_f = min_f,
            max_f = max_f,
            max_p = max_p,
            custom = custom,
            playerNames = players,
            custom_p = custom_p,
        };
        SaveCalcMJEntry(entry);
        CreateCalcHistoryEntry(entry.id, name, Calc_Type.MJ_HK);
        return entry.id;
    }

    /// <summary>Null if the sheet doesn't exist or can't be read.</summary>
    public CalcData_Big2_Entry? GetCalcBig2Entry(string id) => ReadRecord<CalcData_Big2_Entry>(CalcKey(Calc_Type.Big2, id));

    /// <summary>Null if the sheet doesn't exist or can't be read.</summary>
    public CalcData_MJ_Entry? GetCalcMJEntry(string id) => ReadRecord<CalcData_MJ_Entry>(CalcKey(Calc_Type.MJ_HK, id));

    public void SaveCalcBig2Entry(CalcData_Big2_Entry entry) =>
        SavePersistant(CalcKey(Calc_Type.Big2, entry.id), Json.Write(entry));

    public void SaveCalcMJEntry(CalcData_MJ_Entry entry) =>
        SavePersistant(CalcKey(Calc_Type.MJ_HK, entry.id), Json.Write(entry));

    public void RemoveCalcEntry(string id, Calc_Type type)
    {
        var entries = GetCalcHistory();
        // Entries are matched by ID alone, and the type serves only to find the record. A wrong
        // type would take the sheet off the list but leave its record behind.
        entries.RemoveAll(e => e.id == id);
        SetString(CalcHistoryKey, Json.Write(entries));
        DeletePersistant(CalcKey(type, id));
    }

    T? ReadRecord<T>(string key) where T : class
    {
        MoveToFile(key);
        if (Json.TryRead<T>(GetPersistant(key, ""), out var record))
            return record;
        // This separates a record that exists but can't be parsed, which is logged, from one that
        // isn't there, which gives null silently.
        if (HasPersistant(key))
            Log.Error($"The record \"{key}\" can't be read.");
        return null;
    }

    /// <summary>
    /// Every type except Big2 gets the mahjong prefix, so another game would need a case of its
    /// own. The ID "42" gives "calc_big2_42" or "calc_mj_42". Stored sheets are found only by these
    /// prefixes, so changing one would lose them.
    /// </summary>
    static string CalcKey(Calc_Type type, string? id) => (type == Calc_Type.Big2 ? "calc_big2_" : "calc_mj_") + id;

    static string NewRecordId() => Guid.NewGuid().ToString();
}
