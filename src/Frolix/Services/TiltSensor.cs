using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// The answer in Charades, from an arrow key or from tilting a gamepad or tablet.
/// RIGHT is upright and means no answer, DOWN means "guessed" and UP means "pass".
/// </summary>
public enum AccelPos { RIGHT, DOWN, UP }

/// <summary>
/// Detects how a tablet or gamepad is tilted, after <see cref="IMotion.Open"/> has found one.
/// An arrow key that is held has priority.
/// </summary>
public sealed class TiltSensor : Service
{
    /// <summary>
    /// Seconds for which a new position must last.
    /// Face up takes longer, because hands that return to upright often swing too far.
    /// </summary>
    const float HoldTime = .112f, FaceUpHoldTime = .224f;

    /// <summary>Seconds after which a tilted device counts as put down.</summary>
    const float MaxTiltTime = 3;

    AccelPos sensedPosition, newPosition;
    float newPositionElapsed, tiltElapsed;
    bool isLaidDown = true;

    public static TiltSensor Instance => FindService<TiltSensor>();

    public event Action<AccelPos>? OnChange;

    public AccelPos current { get; private set; }

    /// <summary>Whether the device is tilted. False while an arrow key is held.</summary>
    public bool IsTilted => current != AccelPos.RIGHT && !IsHeld(Key.Down) && !IsHeld(Key.Up);

    protected override void OnStep()
    {
        ReadSensor();
        var position = IsHeld(Key.Down) ? AccelPos.DOWN
            : IsHeld(Key.Up) ? AccelPos.UP
            : sensedPosition;
        if (position == current)
            return;
        current = position;
        OnChange?.Invoke(position);
    }

    void ReadSensor()
    {
        if (Platform.Current.Motion.Gravity is not { } gravity)
        {
            isLaidDown = true;
            sensedPosition = AccelPos.RIGHT;
            return;
        }

        AccelPos? reading = gravity switch
        {
            { Y: > -.85f, Z: > .3f } => AccelPos.DOWN,
            { Y: < -.9f } => AccelPos.RIGHT,
            { Y: > -.85f, Z: < -.3f } => AccelPos.UP,
            _ => null,
        };

        tiltElapsed = reading == AccelPos.RIGHT ? 0 : tiltElapsed + Clocks.Delta;
        isLaidDown = reading != AccelPos.RIGHT && (isLaidDown || tiltElapsed > MaxTiltTime);
        if (isLaidDown)
        {
            sensedPosition = newPosition = AccelPos.RIGHT;
        }
        else if (reading == null || reading != newPosition)
        {
            newPosition = reading ?? newPosition;
            newPositionElapsed = 0;
        }
        else if (newPosition != sensedPosition)
        {
            newPositionElapsed += Clocks.Delta;
            if (newPositionElapsed > (newPosition == AccelPos.UP ? FaceUpHoldTime : HoldTime))
                sensedPosition = newPosition;
        }
    }

    /// <summary>Whether a key is held, or was tapped so quickly that the tap began and ended within one frame.</summary>
    static bool IsHeld(Key key) => Platform.Current.Input.IsHeld(key) || Platform.Current.Input.IsPressed(key);
}
