using System.Numerics;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Frolix.Tools;

/// <summary>One die: a body in the tray, and whether it is held back from throws. Lengths are edges of a die.</summary>
sealed class DiceComponent_Dice(RigidBody body)
{
    /// <summary>Radians a second; what a die may turn after a throw.</summary>
    const float MostSpin = 30;

    const float Quiet = .12f;
    const int QuietSteps = 8;

    public readonly RigidBody body = body;
    Vector3 positionBefore = body.Position * (1 / DiceTray.Edge);
    Quaternion orientationBefore = body.Orientation;
    int quiet;

    public bool locked { get; private set; }

    /// <summary>Where the die is shown: between the last two steps of the world.</summary>
    public Vector3 Position { get; private set; } = body.Position * (1 / DiceTray.Edge);

    public Quaternion Orientation { get; private set; } = body.Orientation;

    /// <summary>Where the body is now.</summary>
    Vector3 Place => (Vector3)body.Position / DiceTray.Edge;

    /// <summary>Whether one face lies on the floor.</summary>
    public bool IsFlat
    {
        get
        {
            var up = Vector3.Abs(Vector3.Transform(Vector3.UnitZ, Quaternion.Conjugate(body.Orientation)));
            return Place.Z < .6f && MathF.Max(up.X, MathF.Max(up.Y, up.Z)) > .995f;
        }
    }

    /// <summary>Holds the die back from throws, or frees it. One that still rolls comes to rest first.</summary>
    public void Lock(bool flag)
    {
        locked = flag;
        if (!flag)
            body.MotionType = MotionType.Dynamic;
    }

    /// <summary>A throw: an impulse at a point of the world, then one of spin. A locked die does not react.</summary>
    public void Throw(Vector3 impulse, Vector3 at, Vector3 spin)
    {
        if (!locked)
            Push(impulse, Vector3.Cross(at - Place, impulse) + spin);
    }

    internal void Push(Vector3 impulse, Vector3 spin)
    {
        Wake();
        body.Velocity += impulse * DiceTray.Edge / body.Mass;
        Vector3 turning = body.AngularVelocity + JVector.Transform(spin * (DiceTray.Edge * DiceTray.Edge), body.InverseInertia);
        body.AngularVelocity = turning.Length() > MostSpin ? Vector3.Normalize(turning) * MostSpin : turning;
    }

    internal void Wake() => quiet = 0;

    internal void Remember()
    {
        positionBefore = Place;
        orientationBefore = body.Orientation;
    }

    internal void Show(float part)
    {
        Position = Vector3.Lerp(positionBefore, Place, part);
        Orientation = Quaternion.Slerp(orientationBefore, body.Orientation, part);
    }

    /// <summary>Whether the die has been still for a moment; a locked one is then fixed to its place.</summary>
    internal bool Settle()
    {
        var isStill = body.Velocity.Length() < Quiet * DiceTray.Edge && body.AngularVelocity.Length() < Quiet;
        quiet = isStill ? quiet + 1 : 0;
        if (quiet < QuietSteps)
            return false;
        if (locked && IsFlat && body.MotionType == MotionType.Dynamic)
        {
            body.MotionType = MotionType.Kinematic;
            body.Velocity = body.AngularVelocity = JVector.Zero;
        }
        return true;
    }
}
