namespace Frolix.Shell;

/// <summary>The views. Most of them consist of one screen, which has the same name.</summary>
public enum UIView
{
    Placeholder, Title, ChooseGame,
    Guess_ChooseMode = 4, Guess_ChooseCategory, Guess_Settings, Guess_Tutorial, Guess_Ready, Guess_Pause, Guess_Playing, Guess_Result, Guess_Search,
    Cover_Settings, Cover_Playing, Cover_ChooseCard, Cover_GetCard, Cover_Result, Cover_Tutorial, Cover_First, Cover_Next, Cover_Exit = 22,
    GuessSong_ChooseMode = 24, GuessSong_ChooseCategory, GuessSong_Settings, GuessSong_Tutorial, GuessSong_Playing, GuessSong_Pause, GuessSong_Result,
    Guess_Edit,
    Settings, Wheel, Update, Dice = 36,
    Fire_Title, Fire_Settings, Fire_Playing, Fire_Tutorial,
    Profile = 42, Profile_Crop,
    Wolf_Join_Dlink, Wolf, Wolf_Main, Wolf_Lobby, Wolf_Setting, Wolf_Setting2, Wolf_Setting3, Wolf_MC, Wolf_Choose_Card, Wolf_Playing, Wolf_Result,
    Wolf_CardList, Wolf_Card, Wolf_Deck = 58,
    Cover_Online_Main, Cover_Online_Lobby, Cover_Online_Setting, Cover_Online_ChooseCard, Cover_Online_Playing, Cover_Online_Result,
    Draw_Main, Draw_Lobby, Draw_Setting, Draw_Playing, Draw_Result,
    Draw_Phone_Main, Draw_Phone_Lobby, Draw_Phone_Setting, Draw_Phone_Playing, Draw_Phone_Result,
    Calc_History,
    Calc_Big2_Setting, Calc_Big2_EnterName, Calc_Big2_Add, Calc_Big2_List, Calc_Big2_Result,
    Calc_MJ_Setting, Calc_MJ_EnterName, Calc_MJ_Playing, Calc_MJ_Add, Calc_MJ_List, Calc_MJ_Divide,
    MM_Main, MM_Lobby, MM_Setting, MM_Playing,
    Dialog, Locale,
    RM_Main, RM_Lobby, RM_Setting, RM_Playing, RM_Result, RM_History,
    History_List, None,
}
