using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// The answer in Charades, by an arrow key or a tilted gamepad or tablet:
/// none while upright, down for "guessed", up for "pass".
/// </summary>
public enum AccelPos { RIGHT, DOWN, UP }

/// <summary>Tilting a tablet or a gamepad, once <see cref="IMotion.Open"/> has found one. An arrow key that is held always wins.</summary>
public sealed class TiltSensor : Service
{
    /// <summary>Seconds for which a new position must hold: a face-up one longer, because hands come back past it.</summary>
    const float HoldTime = .112f, FaceUpHoldTime = .224f;

    /// <summary>Seconds after which a device that isn't upright has been put down.</summary>
    const float MaxTiltTime = 3;

    AccelPos sensedPosition, newPosition;
    float newPositionElapsed, tiltElapsed;
    bool isLaidDown = true;

    public static TiltSensor Instance => FindService<TiltSensor>();

    public event Action<AccelPos>? OnChange;

    public AccelPos current { get; private set; }

    /// <summary>It isn't upright because the device is tilted, not because of a key.</summary>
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

    /// <summary>A quick tap may begin and end within one frame.</summary>
    static bool IsHeld(Key key) => Platform.Current.Input.IsHeld(key) || Platform.Current.Input.IsPressed(key);
}
