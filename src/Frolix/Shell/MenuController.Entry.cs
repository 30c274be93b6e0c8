namespace Frolix.Shell;

/// <summary>From the title to a game.</summary>
public sealed partial class MenuController
{
    public void Title_Tap() => AddViewOnTop(UIView.ChooseGame, true, false);

    public void Title_SetLocale() => AddViewOnTop(UIView.Locale, false, false);

    public void Settings_SetLocale() => AddViewOnTop(UIView.Locale, false, false);

    void Enter(UIView view, string key)
    {
        AddViewOnTop(view, true, false);
        s_iapGameKey = key;
    }

    public void ChooseGame_Cover_Online() => AddViewOnTop(UIView.Cover_Online_Main, true, false);

    public void ChooseGame_Draw() => AddViewOnTop(UIView.Draw_Main, true, false);

    public void ChooseGame_DrawPhone() => AddViewOnTop(UIView.Draw_Main, true, false);

    public void ChooseGame_Wolf_Simple() => AddViewOnTop(UIView.Wolf_Main, true, false);

    public void ChooseGame_Wolf(bool remote) => AddViewOnTop(UIView.Wolf_Main, true, false);

    public void ChooseGame_MM() => AddViewOnTop(UIView.MM_Main, true, false);

    public void ChooseGame_RM() => AddViewOnTop(UIView.RM_Main, true, false);

    public void ShowHistory(string id, Room.Wolf.GameID game) => AddViewOnTop(UIView.RM_History, false, false);
}
