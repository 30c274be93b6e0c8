using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>What follows from a change of the view on top, and what the buttons do that are the same everywhere.</summary>
public sealed partial class MenuController
{
    void React(UIView view)
    {
        // Whatever has changed below it, or was laid over it: nobody gets past that one.
        if (b_require_update)
            Open(UIView.Update);
        Platform.Current.KeepsAwake = IsWatched(view);
        if (MusicOf(view) is { } music)
        {
            if (view != UIView.Draw_Playing)
                user.audio.bgm_group = "group_bgm";
            AudioSet.playBGM(music);
        }
        Log.Info($"View - {view}");
    }

    /// <summary>Whether people look at a view for long without touching anything.</summary>
    static bool IsWatched(UIView view) => view is UIView.Guess_Pause or UIView.Guess_Playing or UIView.Cover_Playing or UIView.Cover_ChooseCard or UIView.Cover_GetCard
        or UIView.GuessSong_Playing or UIView.GuessSong_Pause or UIView.Draw_Playing or UIView.Draw_Phone_Playing or UIView.Draw_Phone_Result
        or (>= UIView.Wolf_Join_Dlink and <= UIView.Wolf_Deck) or (>= UIView.Cover_Online_Main and <= UIView.Cover_Online_Result);

    /// <summary>The music of a view; null when what plays goes on.</summary>
    static string? MusicOf(UIView view)
    {
        switch (view)
        {
            case UIView.Placeholder or UIView.Guess_Pause or UIView.Guess_Playing or UIView.GuessSong_Playing or UIView.Settings or UIView.Wheel or UIView.Dice
                or UIView.Wolf_Join_Dlink or UIView.Wolf_CardList or UIView.Wolf_Card or UIView.Dialog:
                return null;
            case UIView.Cover_Playing or UIView.Cover_ChooseCard or UIView.Cover_GetCard or UIView.Cover_Result or UIView.Cover_Tutorial or UIView.Cover_First
                or UIView.Cover_Next or UIView.Cover_Exit or UIView.Cover_Online_ChooseCard or UIView.Cover_Online_Playing or UIView.Cover_Online_Result:
                return "bgm_spy";
            case UIView.Wolf_MC or UIView.Wolf_Choose_Card or UIView.Wolf_Playing or UIView.Wolf_Deck:
                return "bgm_wolf";
            case UIView.Draw_Playing or UIView.Draw_Result or UIView.Draw_Phone_Playing or UIView.Draw_Phone_Result:
                return "bgm_draw";
            case UIView.MM_Playing:
                return "bgm_mm";
            case UIView.RM_Playing:
                return "bgm_rm";
            default:
                return "bgm";
        }
    }

    void Press(UIBtn button)
    {
        switch (button)
        {
            case UIBtn.Back:
                Back();
                break;
            case UIBtn.Cover_Exit:
                Cover_Exit();
                break;
            case UIBtn.Cover_Exit_Confirm:
                Cover_Exit_Confirm();
                break;
            case UIBtn.Cover_Exit_Cancel:
                Cover_Exit_Cancel();
                break;
            case UIBtn.Settings:
                Open(UIView.Settings);
                break;
            case UIBtn.Wheel:
                Open(UIView.Wheel);
                break;
            case UIBtn.Dice:
                Open(UIView.Dice);
                break;
            case UIBtn.Profile:
                AddViewOnTop(UIView.Profile, true, false);
                break;
            case UIBtn.Remote:
                user.remote_menu.Open();
                break;
        }
    }

    /// <summary>What the back buttons do.</summary>
    public void Back()
    {
        if (_blocking)
            return;
        if (getComp(currentViewEnum) is IPausedByBack screen)
            screen.Pause();
        else
            RemoveViewOnTop();
    }
}
