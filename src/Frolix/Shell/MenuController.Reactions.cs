using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>What follows from a change of the view on top, and what the buttons do that are the same everywhere.</summary>
public sealed partial class MenuController
{
    void HandleViewChange(UIView view)
    {
        // Whatever has changed below it, or was laid over it: nobody gets past that one.
        if (b_require_update)
            Open(UIView.Update);
        AskAboutInvitation();
        UpdateKeepsScreenOn();
        if (Views.MusicOf(view) is { } music)
            AudioSet.playBGM(music);
        Log.Info($"View - {view}");
    }

    /// <summary>While people look at it without touching anything, and as long as friends play here.</summary>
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
