namespace Frolix.Shell;

public sealed partial class MenuController
{
    /// <summary>Has a screen come in by its own way, or by the opposite one when it is a way back.</summary>
    void SetEntryDirection(UIView view, bool isBack = false)
    {
        if (getComp(view) is { } screen)
            screen.EntryOffset = isBack ? -screen.ForwardOffset : screen.ForwardOffset;
    }
}
