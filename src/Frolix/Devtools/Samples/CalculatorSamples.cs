using Frolix.Framework;
using Frolix.Shell;
using Frolix.Tools.Calculators;

namespace Frolix.Devtools.Samples;

/// <summary>The score calculators.</summary>
static class CalculatorSamples
{
    static readonly List<string> Friends = ["阿樂", "Wilhelmina", "Kit", "芷晴"];

    public static IEnumerable<Sample> All =>
    [
        new("Calc_History/none", () => Start(() => user.menu.ChooseGame_Calc_History(Calc_Type.Big2))),
        new("Calc_History/some", () => Start(() =>
        {
            Big2(4, 2);
            Big2(2, 2);
            user.menu.ChooseGame_Calc_History(Calc_Type.Big2);
        })),
        new("Calc_Big2_Setting/new", () => Start(user.menu.ChooseGame_Calc_Big2)),
        new("Calc_Big2_Setting/hands", () => Start(() => user.menu.CalcHistory_Big2(Big2(4, 3)), () => user.menu.CalcBig2List_Settings(LastId))),
        new("Calc_Big2_EnterName/new", () => Start(user.menu.ChooseGame_Calc_Big2, user.menu.CalcBig2Settings_Next)),
        new("Calc_Big2_List/new", () => Start(() => user.menu.CalcHistory_Big2(Big2(3, 0)))),
        new("Calc_Big2_List/rounds", () => Start(() => user.menu.CalcHistory_Big2(Big2(4, 12)))),
        new("Calc_Big2_Add/round", () => Start(() => user.menu.CalcHistory_Big2(Big2(4, 3)), () => user.menu.CalcBig2List_Add(Last))),
        new("Calc_Big2_Add/two", () => Start(() => user.menu.CalcHistory_Big2(Big2(2, 3)), () => user.menu.CalcBig2List_Add(Last))),
        new("Calc_Big2_Result/four", () => Start(() => user.menu.CalcBig2List_Result(Read(Big2(4, 12))))),
        new("Calc_Big2_Result/for-honour", () => Start(() => user.menu.CalcBig2List_Result(Read(Big2(4, 12, ratio: 0))))),
        new("Calc_MJ_Divide/big-two", () => Start(() => user.menu.CalcBig2List_Result(Read(Big2(4, 12))), () => user.menu.Calc_Divide_Big2(Last.id!))),
        new("Calc_MJ_Divide/even", () => Start(() => user.menu.CalcHistory_MJ(Mahjong(0)), () => user.menu.Calc_Divide_MJ(LastId))),
        new("Calc_MJ_Setting/new", () => Start(user.menu.ChooseGame_Calc_MJ)),
        new("Calc_MJ_Setting/hands", () => Start(() => user.menu.CalcHistory_MJ(Mahjong(9)), () => user.menu.CalcMJPlaying_Settings(LastId))),
        new("Calc_MJ_Setting/own-points", () => Start(() =>
        {
            user.menu.ChooseGame_Calc_MJ();
            user.menu.Screen<CalcMJSettingComponent>(UIView.Calc_MJ_Setting)
                .Init(1, 13, 1, 0, 9, true, [.. Enumerable.Range(1, 13).Select(f => f % 3 == 0 ? f * 1.5f : 0)]);
        })),
        new("Calc_MJ_EnterName/new", () => Start(user.menu.ChooseGame_Calc_MJ, user.menu.CalcMJSettings_Next)),
        new("Calc_MJ_Playing/new", () => Start(() => user.menu.CalcHistory_MJ(Mahjong(0)))),
        new("Calc_MJ_Playing/hands", () => Start(() => user.menu.CalcHistory_MJ(Mahjong(9)))),
        new("Calc_MJ_Add/hand", () => Start(() => user.menu.CalcHistory_MJ(Mahjong(9)), () => user.menu.CalcMJPlaying_Eat(1, user.data.GetCalcMJEntry(LastId)!))),
        new("Calc_MJ_List/hands", () => Start(() => user.menu.CalcHistory_MJ(Mahjong(9)), () => user.menu.CalcMJPlaying_List(LastId))),
        new("Calc_MJ_List/none", () => Start(() => user.menu.CalcHistory_MJ(Mahjong(0)), () => user.menu.CalcMJPlaying_List(LastId))),
    ];

    static void Start(params ReadOnlySpan<Action> steps)
    {
        JUtils.Random.Seed(4);
        user.menu.AddViewOnTop(UIView.ChooseGame, true, false);
        foreach (var step in steps)
            step();
    }

    static string LastId => user.data.GetCalcHistory()[^1].id!;

    static CalcData_Big2_Entry Read(string id) => user.data.GetCalcBig2Entry(id)!;

    static CalcData_Big2_Entry Last => Read(LastId);

    static string Big2(int players, int rounds, float ratio = .5f)
    {
        var id = user.data.CreateCalcBig2Entry(
            user.loc("Calc_Big2_EnterName_default", "05 - 03 - 2026"), 0, Friends[..players], ratio, 8, 10, 13);
        var entry = Read(id);
        for (var i = 0; i < rounds; i++)
        {
            var winner = i * i % players;
            var cards = Enumerable.Range(0, players).Select(seat => seat == winner ? 0 : JUtils.Random.Next(1, 14));
            entry.rounds.Add(CalcData_Big2_Entry_Round.Of([.. cards]));
        }
        user.data.SaveCalcBig2Entry(entry);
        return id;
    }

    static string Mahjong(int hands)
    {
        var id = user.data.CreateCalcMJEntry(
            user.loc("Calc_Big2_EnterName_default", "05 - 03 - 2026"), Friends, 1, 1, 3, 10, 2, false, []);
        var entry = user.data.GetCalcMJEntry(id)!;
        for (var i = 0; i < hands; i++)
        {
            var from = i % 4;
            var to = (i + 1 + i / 4) % 4;
            if (to == from)
                to = (i + 1) % 4;
            entry.AddRound(JUtils.Random.Next(3, 11), i % 3 == 1, i % 6 == 1, from, to);
        }
        user.data.SaveCalcMJEntry(entry);
        return id;
    }
}
