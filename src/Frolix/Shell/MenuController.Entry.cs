using Frolix.Online;
using Frolix.Services;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>The way from the title to the games.</summary>
public sealed partial class MenuController
{
    /// <summary>Opens the chooser. New players choose their region first, because each region has different words.</summary>
    public void Title_Tap()
    {
        if (user.data.locale.Length > 0)
            AddViewOnTop(UIView.ChooseGame, true, false);
        else
            PickRegion(Locale_EnterGame, null);
    }

    void Locale_EnterGame(string region)
    {
        user.regions.SaveLocale(region);
        RemoveViewOnTop();
        AddViewOnTop(UIView.ChooseGame, true, false);
    }

    public void Title_SetLocale() => PickRegion(Title_Locale_Set_Entry, RemoveViewOnTop);

    void Title_Locale_Set_Entry(string region)
    {
        if (region != user.data.locale)
            user.regions.SaveLocale(region);
        RemoveViewOnTop();
    }

    public void Settings_SetLocale() => PickRegion(Settings_Locale_SetEntry, RemoveViewOnTop);

    /// <summary>Another region has other games and words, so all games end and the chooser opens.</summary>
    void Settings_Locale_SetEntry(string region)
    {
        if (region == user.regions.currentLocale)
        {
            Title_Locale_Set_Entry(region);
            return;
        }
        StopAllGames();
        user.regions.SaveLocale(region);
        BackToChooser();
    }

    void PickRegion(Action<string> onPicked, Action? onBack)
    {
        ((IRegionPicker)getComp(UIView.Locale)!).SetCallback(onPicked, onBack);
        Open(UIView.Locale);
    }

    /// <summary>Shows a saved game, if its game has a screen for that.</summary>
    public void ShowHistory(string id, GameID game)
    {
        if (OnlineGame.Find(game)?.History is not { } view || getComp(view) is not IHistoryScreen screen)
            return;
        screen.Init(id);
        Open(view);
    }
}
