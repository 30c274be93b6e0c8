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
}

/// <summary>A screen that the back buttons pause instead of closing it.</summary>
interface IPausedByBack
{
    void Pause();
}
