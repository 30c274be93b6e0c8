using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Charades;

/// <summary>Lies over a round of charades or of the song quiz while it is stopped.</summary>
public sealed class Guess_PauseComponent : GenericMenuViewComponent
{
    readonly Button btn_yes = new SoftButton("Guess_Pause_btn_quit", "leave");
    readonly Button btn_no = new(ButtonKind.Primary, "Guess_Pause_btn_resume", "play", takesBackKey: true);

    /// <summary>Which game it serves.</summary>
    public bool b_guessSong { get; init; }

    static Guess_PlayingComponent comp_playing => user.menu.Screen<Guess_PlayingComponent>(UIView.Guess_Playing);

    protected override Widget Layout() => new Panel
    {
        Children =
        [
            new DialogPanel("Guess_Pause_title")
            {
                Message = { Key = "Guess_Pause_desc" },
                Buttons = [btn_yes, btn_no],
            },
        ],
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_yes.Tapped = b_guessSong ? user.menu.GuessSong_Pause_Quit : user.menu.Guess_Pause_Quit;
        btn_no.Tapped = b_guessSong
            ? user.menu.GuessSong_Pause_Resume
            : () => user.menu.Guess_Pause_Resume(comp_playing.b_checking);
        ShowWord(false);
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        ShowWord(true);
    }

    /// <summary>During a pause nobody may study the word.</summary>
    void ShowWord(bool shown)
    {
        if (!b_guessSong)
            comp_playing.go_gameplay.Active = shown;
    }
}
