using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Lets the Enter key press the main button, unless something covers the button or another widget uses the key.
/// </summary>
/// <param name="findButton">Returns the main button. Null if there is none at the moment.</param>
sealed class EnterKeyHandler(Func<Button?> findButton) : KeyListener(key =>
{
    if (key is { Key: Key.Enter, Repeat: false }
        && findButton() is { Kind: ButtonKind.Primary, Enabled: true, Btn.IsUncovered: true } found)
    {
        found.Btn.clicked();
    }
});
