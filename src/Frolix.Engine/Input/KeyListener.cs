namespace Frolix.Engine;

/// <summary>
/// Hears each key that goes down and that neither the widget with the keyboard
/// nor the moving of the focus has used, while nothing covers its object.
/// </summary>
public class KeyListener(Action<KeyPress> onKeyPress) : Component
{
    internal void HandleKeyPress(KeyPress key) => onKeyPress(key);

    protected internal override void OnEnable() => Platform.Current.Input.Listen(this, true);

    protected internal override void OnDisable() => Platform.Current.Input.Listen(this, false);
}
