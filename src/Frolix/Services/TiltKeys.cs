using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>How the phone was held against the forehead: upright, face down for "guessed", face up for "pass".</summary>
public enum AccelPos { RIGHT, DOWN, UP }

/// <summary>The arrow keys in place of tilting: down or up while they are held, else upright.</summary>
public sealed class TiltKeys : Service
{
    public static TiltKeys? Instance => The<TiltKeys>();

    public static event Action<AccelPos>? OnChange;

    public AccelPos current { get; private set; }

    protected override void OnStep()
    {
        var held = IsHeld(Key.Down) ? AccelPos.DOWN : IsHeld(Key.Up) ? AccelPos.UP : AccelPos.RIGHT;
        if (held == current)
            return;
        current = held;
        OnChange?.Invoke(held);
    }

    /// <summary>A quick tap may begin and end within one frame.</summary>
    static bool IsHeld(Key key) => Platform.Current.Input.IsHeld(key) || Platform.Current.Input.IsPressed(key);
}
