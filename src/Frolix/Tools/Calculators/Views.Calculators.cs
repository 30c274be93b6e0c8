/*
 * Registers each calculator screen by pairing a UIView key with a lambda that constructs its
 * component, so registering builds none of them. The lambda decides what its key opens, so the two
 * must match on each line.
 */
using Frolix.Tools.Calculators;

namespace Frolix.Shell;

static partial class Views
{
    static void AddScores()
    {
        Add(UIView.Calc_History, () => new CalcHistoryComponent());
        Add(UIView.Calc_Big2_Setting, () => new CalcBig2SettingComponent());
        // The name entry, Big2 list and MJ playing screens go through AddStep, the others through
        // Add.
        AddStep(UIView.Calc_Big2_EnterName, () => new CalcBig2EnterNameComponent());
        AddStep(UIView.Calc_Big2_List, () => new CalcBig2ListComponent());
        Add(UIView.Calc_Big2_Add, () => new CalcBig2AddComponent());
        Add(UIView.Calc_Big2_Result, () => new CalcBig2ResultComponent());
        Add(UIView.Calc_MJ_Setting, () => new CalcMJSettingComponent());
        AddStep(UIView.Calc_MJ_EnterName, () => new CalcMJEnterNameComponent());
        AddStep(UIView.Calc_MJ_Playing, () => new CalcMJPlayingComponent());
        Add(UIView.Calc_MJ_Add, () => new CalcMJAddComponent());
        Add(UIView.Calc_MJ_List, () => new CalcMJListComponent());
        Add(UIView.Calc_MJ_Divide, () => new CalcMJDivideComponent());
    }
}
