namespace Frolix.Games.Undercover;

/// <summary>
/// A screen that is shown while the players pass the device around.
/// Its main button is at the same place as on the last screen, so the screen ignores taps for a moment.
/// Otherwise, a second tap on the last button would skip the screen.
/// </summary>
public abstract class HandOverScreen : CoverScreen
{
    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        IgnoreTaps(.6);
    }
}
