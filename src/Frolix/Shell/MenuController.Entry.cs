using static Frolix.Room.Wolf;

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

    public void ChooseGame_Cover_Online() => EnterRoomGame(GameID.spy, "cover");

    public void ChooseGame_Draw() => EnterRoomGame(GameID.draw, "draw");

    public void ChooseGame_DrawPhone() => EnterRoomGame(GameID.draw_phone, "draww");

    public void ChooseGame_Wolf_Simple() => EnterRoomGame(GameID.wolf_simple, "wolf");

    /// <param name="remote">The players are not in one place and hear each other through the app.</param>
    public void ChooseGame_Wolf(bool remote) => EnterRoomGame(GameID.wolf, "wolfr", remote);

    public void ChooseGame_MM() => EnterRoomGame(GameID.mastermind, "mm");

    public void ChooseGame_RM() => EnterRoomGame(GameID.rummi, "rm");

    void EnterRoomGame(GameID id, string greeting, bool remote = false) => Greet(greeting, () =>
    {
        var game = OnlineGame.Of(id);
        (getComp(game.Main) as IEntryScreen)?.Init(id, remote);
        Enter(game.Main, game.Key);
    });

    /// <summary>Shows a stored game. Only those of the tile game have a screen.</summary>
    public void ShowHistory(string id, GameID game)
    {
        if (game != GameID.rummi || getComp(UIView.RM_History) is not IHistoryScreen screen)
            return;
        screen.Init(id);
        Open(UIView.RM_History);
    }
}
