using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Shows something for as long as it is held down, by a pointer or by Enter or Space:
/// <see cref="Widget.Pressed"/> hears of both.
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

    /// <summary>A key taps when it goes down, a pointer when it comes up.</summary>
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
