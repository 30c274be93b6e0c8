using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Shell;

/// <summary>The saved online games, newest first. Players can open or delete them.</summary>
public sealed class HistoryListComponent() : StoredGamesComponent("tiles", "History_List_none")
{
    public static HistoryListComponent Instance => user.menu.Screen<HistoryListComponent>(UIView.History_List);

    protected override IEnumerable<Widget> CreateRows() => user.data.GetHistoryEntries()
        .OrderByDescending(entry => entry.time)
        .Select(entry => CreateRow(entry.name, () => Enter(entry.id, entry.game), () => Remove(entry.id, entry.name)));

    public void Remove(string id, string name) => AskToRemove("History_remove", name, () => user.data.RemoveHistoryEntry(id));

    public void Enter(string id, Wolf.GameID game) => user.menu.ShowHistory(id, game);
}
