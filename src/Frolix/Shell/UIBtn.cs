namespace Frolix.Shell;

/// <summary>The kinds of buttons that do the same on every screen. The hub handles them.</summary>
public enum UIBtn
{
    /// <summary>Runs only its own action.</summary>
    Generic,
    Back,
    Cover_Exit = 4, Cover_Exit_Confirm, Cover_Exit_Cancel,
    Settings, Wheel,
    Dice = 10, Profile, Remote,
}
