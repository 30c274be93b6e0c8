using System.Numerics;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Frolix.Tools;

/// <summary>One die: a body in the tray that can be locked against throws. The unit of length is the edge of a die.</summary>
sealed class DiceComponent_Dice(RigidBody body)
{
    /// <summary>The maximum rotation after a throw, in radians per second.</summary>
    const float MaxSpin = 30;

    const float MaxStillSpeed = .12f;
    const int MinStillSteps = 8;

    public readonly RigidBody body = body;
    Vector3 positionBefore = body.Position * (1 / DiceTray.EdgeLength);
    Quaternion orientationBefore = body.Orientation;
    int stillStepCount;

    public bool locked { get; private set; }

    /// <summary>The position at which the die is shown, between the last two steps of the simulation.</summary>
    public Vector3 Position { get; private set; } = body.Position * (1 / DiceTray.EdgeLength);

    public Quaternion Orientation { get; private set; } = body.Orientation;

    /// <summary>The current position in the simulation.</summary>
    Vector3 BodyPosition => (Vector3)body.Position / DiceTray.EdgeLength;

    /// <summary>Whether the die lies flat on the floor.</summary>
    public bool IsFlat
    {
        get
        {
            var up = Vector3.Abs(Vector3.Transform(Vector3.UnitZ, Quaternion.Conjugate(body.Orientation)));
            return BodyPosition.Z < .6f && MathF.Max(up.X, MathF.Max(up.Y, up.Z)) > .995f;
        }
    }

    /// <summary>Locks the die against throws, or unlocks it. If it is still rolling, it first comes to rest.</summary>
    public void Lock(bool flag)
    {
        locked = flag;
        if (!flag)
            body.MotionType = MotionType.Dynamic;
    }

    /// <summary>Pushes the die at a point in the tray, and adds spin. A locked die doesn't react.</summary>
    public void Throw(Vector3 impulse, Vector3 point, Vector3 spin)
    {
        if (!locked)
            Push(impulse, Vector3.Cross(point - BodyPosition, impulse) + spin);
    }

    internal void Push(Vector3 impulse, Vector3 spin)
    {
        Wake();
        body.Velocity += impulse * DiceTray.EdgeLength / body.Mass;
        Vector3 newSpin = body.AngularVelocity
            + JVector.Transform(spin * (DiceTray.EdgeLength * DiceTray.EdgeLength), body.InverseInertia);
        body.AngularVelocity = newSpin.Length() > MaxSpin ? Vector3.Normalize(newSpin) * MaxSpin : newSpin;
    }

    internal void Wake() => stillStepCount = 0;

    internal void SavePosition()
    {
        positionBefore = BodyPosition;
        orientationBefore = body.Orientation;
    }

    internal void Interpolate(float fraction)
    {
        Position = Vector3.Lerp(positionBefore, BodyPosition, fraction);
        Orientation = Quaternion.Slerp(orientationBefore, body.Orientation, fraction);
    }

    /// <summary>Whether the die has been still for several steps. A locked die that lies flat then becomes immovable.</summary>
    internal bool TrySettle()
    {
        var isStill = body.Velocity.Length() < MaxStillSpeed * DiceTray.EdgeLength
            && body.AngularVelocity.Length() < MaxStillSpeed;
        stillStepCount = isStill ? stillStepCount + 1 : 0;
        if (stillStepCount < MinStillSteps)
            return false;
        if (locked && IsFlat && body.MotionType == MotionType.Dynamic)
        {
            body.MotionType = MotionType.Kinematic;
            body.Velocity = body.AngularVelocity = JVector.Zero;
        }
        return true;
    }
}
