using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>Finished online games: a list, oldest first, and a record file each.</summary>
partial class UserDataController
{
    const string GameIndex = "history_entries";

    public List<Wolf.WolfHistoryEntry> GetHistoryEntries() => ReadStored<List<Wolf.WolfHistoryEntry>>(GameIndex) ?? [];

    public void CreateHistoryEntry(string id, string name, Wolf.GameID game)
    {
        var entries = GetHistoryEntries();
        entries.Add(new Wolf.WolfHistoryEntry { id = id, name = name, game = game, time = Clocks.UtcNow.ToFileTimeUtc() });
        SetString(GameIndex, Json.Write(entries));
    }

    public void RemoveHistoryEntry(string id)
    {
        var entries = GetHistoryEntries();
        entries.RemoveAll(e => e.id == id);
        SetString(GameIndex, Json.Write(entries));
        DeletePersistant("history_" + id);
    }
}
