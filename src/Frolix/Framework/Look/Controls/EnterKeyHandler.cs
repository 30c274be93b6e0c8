using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>The Enter key presses the yolk button, unless something covers it or wants the key itself.</summary>
/// <param name="findButton">The button that it would be now; null for none.</param>
sealed class EnterKeyHandler(Func<Button?> findButton) : KeyListener(key =>
{
    if (key is { Key: Key.Enter, Repeat: false }
        && findButton() is { Kind: ButtonKind.Primary, Enabled: true, Btn.IsUncovered: true } found)
    {
        found.Btn.clicked();
    }
});
