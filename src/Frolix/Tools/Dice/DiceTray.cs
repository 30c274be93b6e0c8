using System.Numerics;
using Frolix.Framework;
using Jitter2;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;

namespace Frolix.Tools;

/// <summary>
/// The simulated tray: a floor between four walls.
/// The unit of length is the edge of a die. x points right, y away from the viewer, and z up.
/// </summary>
sealed class DiceTray : IDisposable
{
    /// <summary>Half the size of the floor.</summary>
    public const float HalfWidth = 4.9f, HalfDepth = 2.1f;

    /// <summary>
    /// The length of a die's edge in the physics engine.
    /// Its tolerances are made for things of this size: larger dice tremble instead of resting.
    /// </summary>
    public const float EdgeLength = .2f;

    const float Gravity = 100, CeilingHeight = 5.5f;
    const float Bounce = .3f, Friction = .25f;

    /// <summary>Steps after which all dice should lie still.</summary>
    const int SettleSteps = 240;

    // The engine's sleep mode is off, because sleeping dice missed the next throw.
    readonly World world = new()
    {
        Gravity = new(0, 0, -Gravity * EdgeLength),
        SubstepCount = 4, SolverIterations = (8, 4),
        AllowDeactivation = false,
    };
    readonly List<DiceComponent_Dice> dice = [];
    double pendingTime;
    int steps;

    public DiceTray()
    {
        AddWall(new(0, 0, -2), new(40, 40, 4), Friction);
        AddWall(new(0, 0, CeilingHeight + 2), new(40, 40, 4), Friction);
        foreach (var side in (ReadOnlySpan<int>)[-1, 1])
        {
            // The walls have no friction, so that dice can't stay leaning on them.
            AddWall(new(side * (HalfWidth + 2), 0, 0), new(4, 40, 40), 0);
            AddWall(new(0, side * (HalfDepth + 2), 0), new(40, 4, 40), 0);
        }
    }

    /// <summary>In the order in which they were added.</summary>
    public IReadOnlyList<DiceComponent_Dice> Dice => dice;

    /// <summary>Whether all dice lie still and flat on the floor.</summary>
    public bool IsResting { get; private set; }

    void AddWall(Vector3 middle, Vector3 size, float friction)
    {
        var wall = world.CreateRigidBody();
        wall.AddShape(new BoxShape(size * EdgeLength));
        wall.Position = middle * EdgeLength;
        wall.MotionType = MotionType.Static;
        wall.Friction = friction;
        wall.Restitution = Bounce;
    }

    public DiceComponent_Dice Add(Vector3 position, Quaternion orientation)
    {
        var body = world.CreateRigidBody();
        body.AddShape(new PointCloudShape(DieShape.CollisionPoints));
        body.SetMassInertia(1);
        body.Position = position * EdgeLength;
        body.Orientation = orientation;
        body.Friction = Friction;
        body.Restitution = Bounce;

        var die = new DiceComponent_Dice(body);
        dice.Add(die);
        Wake();
        return die;
    }

    public void Remove(DiceComponent_Dice die)
    {
        dice.Remove(die);
        world.Remove(die.body);
        Wake();
    }

    /// <summary>Continues the simulation. Call this after dice were thrown, locked, added or removed.</summary>
    public void Wake()
    {
        IsResting = false;
        steps = 0;
        foreach (var die in dice)
            die.Wake();
    }

    /// <summary>Advances the simulation in steps of this length. The dice are shown between the last two steps.</summary>
    public void Advance(float seconds, float stepTime)
    {
        // After a long frame, the dice continue from their position. They don't race to catch up.
        for (pendingTime = Math.Min(pendingTime + seconds, 4 * stepTime);
            pendingTime >= stepTime && !IsResting;
            pendingTime -= stepTime)
        {
            Step(stepTime);
        }
        foreach (var die in dice)
            die.Interpolate(IsResting ? 1 : (float)(pendingTime / stepTime));
    }

    void Step(float seconds)
    {
        foreach (var die in dice)
            die.SavePosition();
        world.Step(seconds, multiThread: false);

        IsResting = true;
        var isLate = ++steps % SettleSteps == 0;
        foreach (var die in dice)
        {
            var isStill = die.TrySettle();
            if (!isStill)
                IsResting = false;
            // The die leans on a wall, lies on another die, or trembles.
            var isStuck = isLate ? !isStill : isStill && !die.IsFlat;
            if (isStuck)
            {
                // Pushes the die up and towards the middle.
                var inwards = new Vector3(-die.Position.X, -die.Position.Y, 0) * .8f;
                die.Push(inwards + RandomVector(3) + new Vector3(0, 0, 9), RandomVector(1));
                IsResting = false;
            }
        }
    }

    static Vector3 RandomVector(float max) => new(RandomNumber(max), RandomNumber(max), RandomNumber(max));

    static float RandomNumber(float max) => JUtils.Random.Next(-max, max);

    public void Dispose() => world.Dispose();
}
