using Frolix.Engine;
using Frolix.Framework;
using Frolix.Tools.Calculators;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

public sealed partial class ChooseGameComponent
{
    /// <summary>A button on the back of a stall.</summary>
    /// <param name="Leads">The view that must exist for it.</param>
    sealed record Way(string Name, string Key, string Icon, UIView Leads, Action Go);

    static MenuController Hub => MenuController.Instance!;

    /// <summary>Goes to a view that needs no preparation.</summary>
    static Action Push(UIView view, bool hidePrevious = true) => () => Hub.AddViewOnTop(view, hidePrevious, false);

    /// <summary>Every game, in the order of the street; what can't be entered yet is left out.</summary>
    IEnumerable<StallCard> MakeStalls()
    {
        StallCard?[] stalls =
        [
            go_wolf = Stall("btn_wolf", "werewolf", "ChooseGame_wolf", CardsPicture.Werewolf(), 5, Back("5", "werewolf", "ChooseGame_wolf",
                new("btn_wolf_real", "ChooseGame_wolf_btn_real", "moon", UIView.Wolf_Playing, () => Hub.ChooseGame(GameID.wolf)),
                new("btn_wolf_simple", "ChooseGame_wolf_btn_simple", "host", UIView.Wolf_Main, () => Hub.ChooseGame(GameID.wolf_simple)))),
            Stall("btn_cover", "undercover", "ChooseGame_cover", CardsPicture.Undercover(), 2, Back("2", "undercover", "ChooseGame_cover",
                new("btn_spy_local", "ChooseGame_cover_btn_local", "local", UIView.Cover_Settings, () => Hub.ChooseGame_Cover()),
                new("btn_spy_online", "ChooseGame_cover_btn_online", "online", UIView.Cover_Online_Main, () => Hub.ChooseGame(GameID.spy)))),
            Stall("btn_draw", "draw", "ChooseGame_draw", new EaselPicture(), 4, Back("4", "draw", "ChooseGame_draw",
                new("btn_draw_normal", "ChooseGame_draw_btn_normal", "brush", UIView.Draw_Playing, () => Hub.ChooseGame(GameID.draw)),
                new("btn_draw_phone", "ChooseGame_draw_btn_phone", "phone", UIView.Draw_Phone_Result, () => Hub.ChooseGame(GameID.draw_phone)))),
            Stall("btn_guess", "charades", "ChooseGame_guess", new TvPicture(), 1, Back("1", "charades", "ChooseGame_guess",
                new("btn_guess_now", "ChooseGame_guess_btn_now", "play", UIView.Guess_Playing, () => Hub.Guess_PlayNow()),
                new("btn_guess_cat", "ChooseGame_guess_btn_cat", "topic", UIView.Guess_ChooseCategory, () => Hub.Guess_ChooseMode_Category()),
                new("btn_guess_rand", "ChooseGame_guess_btn_rand", "random", UIView.Guess_ChooseCategory, () => Hub.Guess_ChooseMode_Random()),
                new("btn_guess_custom", "ChooseGame_guess_btn_custom", "pencil", UIView.Guess_ChooseCategory, () => Hub.Guess_ChooseMode_Custom()))),
            Direct("btn_mm", "code", "ChooseGame_mm", new ChooseGameComponent_Mastermind(), UIView.MM_Main, () => Hub.ChooseGame(GameID.mastermind)),
            Stall("btn_guess_song", "song", "ChooseGame_song", new LyricsPicture(), 3, Back("3", "song", "ChooseGame_song",
                new("btn_guess_song_cat", "ChooseGame_song_btn_cat", "topic", UIView.GuessSong_ChooseCategory, () => Hub.GuessSong_ChooseMode_Category()),
                new("btn_guess_song_rand", "ChooseGame_song_btn_rand", "random", UIView.GuessSong_ChooseCategory, () => Hub.GuessSong_ChooseMode_Random()))),
            go_rm = Stall("btn_rummi", "tiles", "ChooseGame_rm", CardsPicture.Tiles(), 8, Back("8", "tiles", "ChooseGame_rm",
                new("btn_rummi_play", "ChooseGame_rm_btn_play", "play", UIView.RM_Main, () => Hub.ChooseGame(GameID.rummi)),
                new("btn_rummi_history", "ChooseGame_rm_btn_history", "record", UIView.RM_History, Push(UIView.History_List)))),
            Direct("btn_fire", "cheers", "ChooseGame_fire", CardsPicture.Cheers(), UIView.Fire_Tutorial, Push(UIView.Fire_Tutorial)),
            Stall("btn_tools", "wheel", "ChooseGame_tools", new ToolsPicture(Icons()), 6, [.. ToolPanels()]),
        ];
        return stalls.OfType<StallCard>();

        IEnumerable<string> Icons()
        {
            if (Offers(UIView.Wheel))
                yield return "game/wheel";
            if (Offers(UIView.Dice))
                yield return "game/dice";
            if (Offers(UIView.Calc_History))
                yield return "game/score";
        }
    }

    IEnumerable<StallBack?> ToolPanels()
    {
        yield return Back("6", "wheel", "ChooseGame_tools",
            new("btn_tools_dice", "ChooseGame_tools_btn_dice", "dice", UIView.Dice, Push(UIView.Dice, false)),
            new("btn_tools_wheel", "ChooseGame_tools_btn_wheel", "wheel", UIView.Wheel, Push(UIView.Wheel, false)),
            new("btn_tools_calc", "ChooseGame_tools_btn_calc", "scores", UIView.Calc_History, () => Choose("6b", 5)));
        yield return Back("6b", "wheel", "ChooseGame_tools_btn_calc",
            new("btn_tools_calc_big2", "ChooseGame_calc_btn_big2", "spade", UIView.Calc_Big2_Setting, () => Choose("6ba", 5)),
            new("btn_tools_calc_mj", "ChooseGame_calc_btn_mj", "mahjong", UIView.Calc_MJ_Setting, () => Choose("6bb", 5)),
            new("btn_tools_calc_back", "common_btn_back", "back", UIView.Calc_History, () => Choose("6", 5)));
        yield return Back("6ba", "wheel", "ChooseGame_calc_btn_big2",
            new("btn_tools_calc_big2_add", "ChooseGame_calc_btn_new", "plus", UIView.Calc_Big2_Setting, () => Hub.ChooseGame_Calc_Big2()),
            new("btn_tools_calc_big2_record", "ChooseGame_calc_btn_record", "record", UIView.Calc_Big2_Setting, () => Hub.ChooseGame_Calc_History(Calc_Type.Big2)),
            new("btn_tools_calc_big2_back", "common_btn_back", "back", UIView.Calc_Big2_Setting, () => Choose("6b", 5)));
        yield return Back("6bb", "wheel", "ChooseGame_calc_btn_mj",
            new("btn_tools_calc_mj_add", "ChooseGame_calc_btn_new", "plus", UIView.Calc_MJ_Setting, () => Hub.ChooseGame_Calc_MJ()),
            new("btn_tools_calc_mj_record", "ChooseGame_calc_btn_record", "record", UIView.Calc_MJ_Setting, () => Hub.ChooseGame_Calc_History(Calc_Type.MJ_HK)),
            new("btn_tools_calc_mj_back", "common_btn_back", "back", UIView.Calc_MJ_Setting, () => Choose("6b", 5)));
    }

    /// <summary>A stall that opens; null when nothing on its back can be entered.</summary>
    StallCard? Stall(string name, string game, string key, Widget picture, int chose, params StallBack?[] backs)
    {
        var there = backs.OfType<StallBack>().ToArray();
        return there.Length == 0 ? null : new StallCard(Front(name, game, key, picture, () => Choose(there[0].Name, chose)), there) { IsWide = picture is LyricsPicture };
    }

    /// <summary>A stall with only one way in.</summary>
    StallCard? Direct(string name, string game, string key, Widget picture, UIView leads, Action go) =>
        Offers(leads) ? new StallCard(Front(name, game, key, picture, go)) : null;

    static GameStall Front(string name, string game, string key, Widget picture, Action tapped) =>
        new(game, key, picture) { Name = name, Tapped = tapped };

    StallBack? Back(string group, string game, string key, params Way[] ways)
    {
        var open = ways.Where(w => Offers(w.Leads)).ToArray();
        return open.Length == 0 ? null : new StallBack(group, Theme.Game(game), key, open.Select(w => new PaperButton(w.Key, w.Icon) { Name = w.Name, Tapped = w.Go }));
    }
}
