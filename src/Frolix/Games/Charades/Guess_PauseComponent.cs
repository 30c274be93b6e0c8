using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Songs;
using Frolix.Shell;

namespace Frolix.Games.Charades;

/// <summary>The pause dialog of charades and of the song quiz.</summary>
public sealed class Guess_PauseComponent : GenericMenuViewComponent
{
    readonly Button btn_yes = new SoftButton("Guess_Pause_btn_quit", "leave");
    readonly Button btn_no = new(ButtonKind.Primary, "Guess_Pause_btn_resume", "play", takesBackKey: true);

    DialogPanel dialog = null!;

    /// <summary>Whether the dialog belongs to the song quiz, and not to charades.</summary>
    public bool b_guessSong { get; init; }

    static Guess_PlayingComponent comp_playing => user.menu.Screen<Guess_PlayingComponent>(UIView.Guess_Playing);

    protected override Widget Layout() => new Panel
    {
        Children =
        [
            dialog = new DialogPanel("Guess_Pause_title") { Buttons = [btn_yes, btn_no] },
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

        // Before the first word or song, nothing can be lost.
        ILocalGame game = b_guessSong ? GuessSongGame.Instance : GuessGame.Instance;
        dialog.Message.Key = game.IsRunning ? "Guess_Pause_desc" : "";
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        ShowWord(true);
    }

    /// <summary>Hides the word during a pause, so that the players don't get extra time to think.</summary>
    void ShowWord(bool shown)
    {
        if (!b_guessSong)
            comp_playing.go_gameplay.Active = shown;
    }
}
