namespace Frolix.Engine;

/// <summary>
/// Receives keys that neither the focused widget nor the focus navigation has used.
/// It receives none while something covers its object.
/// </summary>
public class KeyListener(Action<KeyPress> onKeyPress) : Component
{
    internal void HandleKeyPress(KeyPress key) => onKeyPress(key);

    protected internal override void OnEnable() => Platform.Current.Input.Listen(this, true);

    protected internal override void OnDisable() => Platform.Current.Input.Listen(this, false);
}
