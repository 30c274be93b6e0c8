using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>The list of score sheets of one kind, newest first.</summary>
public sealed class CalcHistoryComponent() : StoredGamesComponent("score", "Calc_History_none")
{
    Calc_Type type;

    /// <summary>Shows the sheets of this kind.</summary>
    public void InitType(Calc_Type type)
    {
        this.type = type;
        Init();
    }

    protected override IEnumerable<Widget> CreateRows() => user.data.GetCalcHistory()
        .Where(e => e.type == type && e.id != null)
        .OrderByDescending(e => e.time)
        .Select(entry => CreateRow(
            entry.name ?? "",
            () => Enter(entry.id!),
            () => AskToRemove("Calc_History_remove", entry.name ?? "", () => user.data.RemoveCalcEntry(entry.id!, type)),
            [.. (Players(entry.id!) ?? []).Select(SheetFaces.Of)]));

    /// <summary>The names of the players. Null if the sheet can't be read.</summary>
    List<string>? Players(string id)
    {
        if (type == Calc_Type.Big2)
            return user.data.GetCalcBig2Entry(id) is { IsUsable: true } big2 ? big2.playerNames : null;
        return user.data.GetCalcMJEntry(id) is { IsUsable: true } mahjong ? mahjong.playerNames : null;
    }

    /// <summary>Opens a sheet. A sheet that can't be read isn't changed, so that it can still be repaired.</summary>
    void Enter(string id)
    {
        if (Players(id) == null)
            user.dialog.Show(user.loc("Calc_History_unreadable"), null);
        else if (type == Calc_Type.Big2)
            user.menu.CalcHistory_Big2(id);
        else
            user.menu.CalcHistory_MJ(id);
    }
}
