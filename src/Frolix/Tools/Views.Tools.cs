using Frolix.Tools;
using Frolix.Tools.Calculators;

namespace Frolix.Shell;

static partial class Views
{
    /// <summary>Adds one stall for all tools. Its further backs lead to the score sheets.</summary>
    static void AddTools()
    {
        AddStall(new("btn_tools", "wheel", "ChooseGame_tools", () => new ToolsPicture("game/wheel", "game/dice", "game/score"),
            StallButton.CreateForView("btn_tools_dice", "ChooseGame_tools_btn_dice", "dice", UIView.Dice, isOverlay: true),
            StallButton.CreateForView("btn_tools_wheel", "ChooseGame_tools_btn_wheel", "wheel", UIView.Wheel, isOverlay: true),
            StallButton.CreateForBack("btn_tools_calc", "ChooseGame_tools_btn_calc", "scores", "calc"))
        {
            Backs =
            [
                ("calc", "ChooseGame_tools_btn_calc",
                [
                    StallButton.CreateForBack("btn_tools_calc_big2", "ChooseGame_calc_btn_big2", "spade", "big2"),
                    StallButton.CreateForBack("btn_tools_calc_mj", "ChooseGame_calc_btn_mj", "mahjong", "mj"),
                    StallButton.CreateForBack("btn_tools_calc_back", "common_btn_back", "back", "wheel"),
                ]),
                ("big2", "ChooseGame_calc_btn_big2",
                [
                    new("btn_tools_calc_big2_add", "ChooseGame_calc_btn_new", "plus",
                        UIView.Calc_Big2_Setting, () => user.menu.ChooseGame_Calc_Big2()),
                    new("btn_tools_calc_big2_record", "ChooseGame_calc_btn_record", "record",
                        UIView.Calc_History, () => user.menu.ChooseGame_Calc_History(Calc_Type.Big2)),
                    StallButton.CreateForBack("btn_tools_calc_big2_back", "common_btn_back", "back", "calc"),
                ]),
                ("mj", "ChooseGame_calc_btn_mj",
                [
                    new("btn_tools_calc_mj_add", "ChooseGame_calc_btn_new", "plus",
                        UIView.Calc_MJ_Setting, () => user.menu.ChooseGame_Calc_MJ()),
                    new("btn_tools_calc_mj_record", "ChooseGame_calc_btn_record", "record",
                        UIView.Calc_History, () => user.menu.ChooseGame_Calc_History(Calc_Type.MJ_HK)),
                    StallButton.CreateForBack("btn_tools_calc_mj_back", "common_btn_back", "back", "calc"),
                ]),
            ],
        });

        Add(UIView.Wheel, () => new WheelComponent(), music: null);
        Add(UIView.Dice, () => new DiceComponent(), music: null);
    }
}
