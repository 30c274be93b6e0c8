using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A button that shows something while it is held down.
/// A pointer, Enter and Space can hold it. All of them call <see cref="Widget.Pressed"/>.
/// </summary>
public sealed class HoldButton(ButtonKind kind, string key, string icon) : Button(kind, key, icon)
{
    bool isHeldByKey;

    bool IsKeyDown
    {
        get
        {
            if (!this.ShowsFocus)
                return false;
            var input = Platform.Current.Input;
            return input.IsHeld(Key.Enter) || input.IsHeld(Key.Space);
        }
    }

    /// <summary>Keys tap when they go down, but pointers tap when they are released.</summary>
    protected override void OnTap()
    {
        base.OnTap();
        isHeldByKey = IsKeyDown;
        if (isHeldByKey)
            OnPress(true);
    }

    protected override bool Animate(float seconds)
    {
        if (isHeldByKey && !IsKeyDown)
        {
            isHeldByKey = false;
            OnPress(false);
        }
        return base.Animate(seconds) || isHeldByKey;
    }
}
