using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>The score sheets of one kind, newest first.</summary>
public sealed class CalcHistoryComponent() : StoredGamesComponent("score", "Calc_History_title", "Calc_History_none")
{
    Calc_Type type;

    /// <summary>Which kind the list shows.</summary>
    public void InitType(Calc_Type type)
    {
        this.type = type;
        Init();
    }

    protected override IEnumerable<Widget> Rows() => user.data.GetCalcHistory().Where(e => e.type == type && e.id != null).OrderByDescending(e => e.time)
        .Select(entry => Row(entry.name ?? "", "Calc_History_btn_enter", () => Enter(entry.id!), () => Remove("Calc_History_remove", entry.name ?? "", () => user.data.RemoveCalcEntry(entry.id!, type))));

    /// <summary>Opens a sheet. One that can't be read stays as it is, in case somebody can mend it.</summary>
    void Enter(string id)
    {
        if (type == Calc_Type.Big2 && user.data.GetCalcBig2Entry(id) is { IsUsable: true })
            user.menu.CalcHistory_Big2(id);
        else if (type == Calc_Type.MJ_HK && user.data.GetCalcMJEntry(id) is { IsUsable: true })
            user.menu.CalcHistory_MJ(id);
        else
            user.dialog.Show(user.loc("Calc_History_unreadable"), null);
    }
}
