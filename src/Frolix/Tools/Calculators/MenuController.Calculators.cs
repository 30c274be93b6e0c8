/*
 * Moves the player between the score-sheet screens for Big Two and mahjong. A handler fills the
 * target screen through one of its Init methods and then puts it on the stack of views. A new
 * sheet passes from the settings to the names and then to the sheet itself, where ShowNewSheet
 * clears the finished steps away. Screens hand over a sheet's ID or its loaded entry, and the
 * handlers pass it on. Big2List and MJPlaying look their screen up by its view, so that all
 * handlers refresh the same one.
 */
using Frolix.Engine;
using Frolix.Services;
using Frolix.Tools.Calculators;

namespace Frolix.Shell;

/// <summary>The score sheets for games with real cards and tiles.</summary>
public sealed partial class MenuController
{
    public void ChooseGame_Calc_Big2()
    {
        // The same settings screen also edits existing sheets through InitEntry, so a new sheet
        // has to set it up with InitNew before it is shown.
        Screen<CalcBig2SettingComponent>(UIView.Calc_Big2_Setting).InitNew(0, 8, 10, 13, 3);
        AddViewOnTop(UIView.Calc_Big2_Setting, true, false);
    }

    public void ChooseGame_Calc_MJ()
    {
        Screen<CalcMJSettingComponent>(UIView.Calc_MJ_Setting).Init(3, 10, 0, 1, 2, false, null);
        AddViewOnTop(UIView.Calc_MJ_Setting, true, false);
    }

    public void ChooseGame_Calc_History(Calc_Type type)
    {
        Screen<CalcHistoryComponent>(UIView.Calc_History).InitType(type);
        AddViewOnTop(UIView.Calc_History, true, false);
    }

    /// <summary>
    /// Shows a new sheet.
    /// Removes the screens of the steps before it, so that the back button leads to the game chooser.
    /// </summary>
    void ShowNewSheet(UIView sheet, params ReadOnlySpan<UIView> steps)
    {
        // The sheet is added last, after the steps are gone, so that it ends on top.
        foreach (var step in steps)
            RemoveAllViews(step);
        AddViewOnTop(sheet, true, false);
    }

    // ---- Big Two

    CalcBig2ListComponent Big2List => Screen<CalcBig2ListComponent>(UIView.Calc_Big2_List);

    public void CalcBig2Settings_Next() => AddViewOnTop(UIView.Calc_Big2_EnterName, true, false);

    public void CalcBig2EnterName_Next(string id)
    {
        Big2List.Init(id, true);
        ShowNewSheet(UIView.Calc_Big2_List, UIView.Calc_Big2_EnterName, UIView.Calc_Big2_Setting, UIView.Calc_Big2_Add);
        user.links.LogEvent("play_game", ("game", "計分器 鋤弟"));
    }

    public void CalcBig2Settings_UpdateEntry(string id)
    {
        // The settings are on top of the list here, so removing them uncovers the list, which only
        // needs to be filled again. Adding the list would stack it twice.
        RemoveViewOnTop();
        Big2List.Init(id, false);
    }

    public void CalcBig2List_Settings(string id)
    {
        Screen<CalcBig2SettingComponent>(UIView.Calc_Big2_Setting).InitEntry(id);
        AddViewOnTop(UIView.Calc_Big2_Setting, true, false);
    }

    public void CalcBig2List_Add(CalcData_Big2_Entry entry)
    {
        Screen<CalcBig2AddComponent>(UIView.Calc_Big2_Add).Init(entry);
        AddViewOnTop(UIView.Calc_Big2_Add, true, false);
    }

    public void CalcBig2List_Result(CalcData_Big2_Entry entry)
    {
        Screen<CalcBig2ResultComponent>(UIView.Calc_Big2_Result).Init(entry);
        AddViewOnTop(UIView.Calc_Big2_Result, true, false);
        ShowAdvertEvery(3, "calc_result_times");
    }

    /// <summary>
    /// Nothing is removed here, unlike for a new sheet, so the back button returns to the history.
    /// </summary>
    public void CalcHistory_Big2(string id)
    {
        Big2List.Init(id, true);
        Big2List.ShowLast();
        AddViewOnTop(UIView.Calc_Big2_List, true, false);
    }

    public void Calc_Divide_Big2(string id)
    {
        // Big Two shares the mahjong screen for dividing. The Init method that is called tells it
        // which kind of sheet the ID belongs to.
        Screen<CalcMJDivideComponent>(UIView.Calc_MJ_Divide).InitEntryFromBig2(id);
        Open(UIView.Calc_MJ_Divide);
    }

    // ---- mahjong

    CalcMJPlayingComponent MJPlaying => Screen<CalcMJPlayingComponent>(UIView.Calc_MJ_Playing);

    public void CalcMJSettings_Next() => AddViewOnTop(UIView.Calc_MJ_EnterName, true, false);

    public void CalcMJEnterName_Next(string id)
    {
        MJPlaying.Init(id);
        ShowNewSheet(UIView.Calc_MJ_Playing, UIView.Calc_MJ_EnterName, UIView.Calc_MJ_Setting, UIView.Calc_MJ_Add);
        user.links.LogEvent("play_game", ("game", "計分器 港式麻雀"));
    }

    public void CalcMJAdd_Confirm(CalcData_MJ_Entry entry)
    {
        // Saving has to come before MJPlaying.Init, which gets only the ID and so depends on the
        // stored entry for the new round. The entry must already have its ID, as the ! checks
        // nothing at run time.
        user.data.SaveCalcMJEntry(entry);
        RemoveViewOnTop();
        MJPlaying.Init(entry.id!);
        ShowAdvertEvery(5, "calc_mj_add_times");
    }

    /// <param name="counterKey">The preference that counts the calls.</param>
    static void ShowAdvertEvery(int times, string counterKey)
    {
        // The count is stored before the test, so it grows on calls without an advert too. With
        // times = 5, counts 1 to 4 show nothing, while 5 and 10 show one. Each key counts on its
        // own, so Big Two results don't bring the mahjong advert closer.
        var count = Preferences.GetInt(counterKey) + 1;
        Preferences.SetInt(counterKey, count);
        if (count % times == 0)
            AdsController.Instance.ShowInterstitialAd();
    }

    public void CalcMJSettings_UpdateEntry(string id)
    {
        RemoveViewOnTop();
        MJPlaying.Init(id);
    }

    public void CalcMJPlaying_Settings(string id)
    {
        Screen<CalcMJSettingComponent>(UIView.Calc_MJ_Setting).InitEntry(id);
        AddViewOnTop(UIView.Calc_MJ_Setting, true, false);
    }

    public void CalcMJPlaying_Eat(int seat, CalcData_MJ_Entry entry)
    {
        Screen<CalcMJAddComponent>(UIView.Calc_MJ_Add).Init(seat, entry);
        Open(UIView.Calc_MJ_Add);
    }

    public void CalcMJPlaying_List(string id)
    {
        Screen<CalcMJListComponent>(UIView.Calc_MJ_List).Init(id, true);
        Open(UIView.Calc_MJ_List);
    }

    public void Calc_Divide_MJ(string id)
    {
        Screen<CalcMJDivideComponent>(UIView.Calc_MJ_Divide).InitEntryFromMJ(id);
        Open(UIView.Calc_MJ_Divide);
    }

    public void CalcHistory_MJ(string id)
    {
        MJPlaying.Init(id);
        AddViewOnTop(UIView.Calc_MJ_Playing, true, false);
    }
}
