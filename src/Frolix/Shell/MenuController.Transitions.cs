namespace Frolix.Shell;

public sealed partial class MenuController
{
    /// <summary>Lets a screen enter from its own direction, or from the opposite direction on the way back.</summary>
    void SetEntryDirection(UIView view, bool isBack = false)
    {
        if (getComp(view) is { } screen)
            screen.EntryOffset = isBack ? -screen.ForwardOffset : screen.ForwardOffset;
    }
}
