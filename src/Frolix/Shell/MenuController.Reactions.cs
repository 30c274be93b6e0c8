using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>Reactions to view changes, and the buttons that do the same on every screen.</summary>
public sealed partial class MenuController
{
    void HandleViewChange(UIView view)
    {
        // The update screen must stay above all others.
        if (b_require_update)
            Open(UIView.Update);
        AskAboutInvitation();
        UpdateKeepsScreenOn();
        if (Views.MusicOf(view) is { } music)
            AudioSet.playBGM(music);
        Log.Info($"View - {view}");
    }

    /// <summary>
    /// Keeps the screen on while players look at it without touching anything,
    /// or while players from other computers are in a room on this one.
    /// </summary>
    void UpdateKeepsScreenOn() => Platform.Current.KeepsScreenOn = Views.KeepsScreenOn(currentViewEnum) || user.guests.Count > 0;

    void HandleButton(UIBtn button)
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

    /// <summary>Handles the back buttons.</summary>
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
