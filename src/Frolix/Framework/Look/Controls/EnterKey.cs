using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>The Enter key presses the yolk button, unless something covers it or wants the key itself.</summary>
/// <param name="button">The button that it would be now; null for none.</param>
sealed class EnterKey(Func<Button?> button) : KeyListener(key =>
{
    if (key is { Key: Key.Enter, Repeat: false }
        && button() is { Kind: ButtonKind.Primary, Enabled: true, Btn.IsInReach: true } found)
    {
        found.Btn.clicked();
    }
});
