namespace Frolix.Shell;

/// <summary>A game at one machine, one of the app's services. The hub ends all of them when the chooser shows.</summary>
interface ILocalGame
{
    void InitGame();

    /// <summary>Something would be lost if the app ended now: no game at one machine is kept.</summary>
    bool IsRunning { get; }
}

/// <summary>A screen that the back buttons stop for a while instead of leaving it.</summary>
interface IPausedByBack
{
    void Pause();
}
