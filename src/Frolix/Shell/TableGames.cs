namespace Frolix.Shell;

/// <summary>
/// A game that is played on one device.
/// It is a service of the app. The hub ends all of these games when the chooser opens.
/// </summary>
interface ILocalGame
{
    void InitGame();

    /// <summary>Whether a round would be lost if the app ended now. Local games aren't saved.</summary>
    bool IsRunning { get; }

    /// <summary>The question before the window closes. Empty if nothing would be lost.</summary>
    string ClosingQuestion => IsRunning ? user.loc("Dialog_close_ask") : "";
}

/// <summary>A screen that the back buttons pause instead of closing it.</summary>
interface IPausedByBack
{
    void Pause();
}
