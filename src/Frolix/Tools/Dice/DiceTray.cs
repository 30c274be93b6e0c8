using System.Numerics;
using Frolix.Framework;
using Jitter2;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;

namespace Frolix.Tools;

/// <summary>
/// The world that the dice roll in: a floor between four walls.
/// Lengths are edges of a die, x points right, y away from the viewer, z up from the floor.
/// </summary>
sealed class DiceTray : IDisposable
{
    /// <summary>Half the size of the floor.</summary>
    public const float HalfWidth = 4.9f, HalfDepth = 2.1f;

    /// <summary>
    /// An edge in the units of the physics, whose tolerances suit things of this size: larger dice tremble instead of resting.
    /// </summary>
    public const float Edge = .2f;

    const float Gravity = 100, Ceiling = 5.5f;
    const float Bounce = .3f, Grip = .25f;

    /// <summary>Steps after which dice should lie still.</summary>
    const int MostSteps = 240;

    // Without the engine's own sleep: dice that had fallen asleep missed the next throw.
    readonly World world = new()
    {
        Gravity = new(0, 0, -Gravity * Edge),
        SubstepCount = 4, SolverIterations = (8, 4),
        AllowDeactivation = false,
    };
    readonly List<DiceComponent_Dice> dice = [];
    double pending;
    int steps;

    public DiceTray()
    {
        AddWall(new(0, 0, -2), new(40, 40, 4), Grip);
        AddWall(new(0, 0, Ceiling + 2), new(40, 40, 4), Grip);
        foreach (var side in (ReadOnlySpan<int>)[-1, 1])
        {
            // Smooth, so that no die stays leaning on a wall.
            AddWall(new(side * (HalfWidth + 2), 0, 0), new(4, 40, 40), 0);
            AddWall(new(0, side * (HalfDepth + 2), 0), new(40, 4, 40), 0);
        }
    }

    /// <summary>In the order in which they came.</summary>
    public IReadOnlyList<DiceComponent_Dice> Dice => dice;

    /// <summary>Whether every die lies still and flat on the floor.</summary>
    public bool IsResting { get; private set; }

    void AddWall(Vector3 middle, Vector3 size, float grip)
    {
        var wall = world.CreateRigidBody();
        wall.AddShape(new BoxShape(size * Edge));
        wall.Position = middle * Edge;
        wall.MotionType = MotionType.Static;
        wall.Friction = grip;
        wall.Restitution = Bounce;
    }

    public DiceComponent_Dice Add(Vector3 position, Quaternion orientation)
    {
        var body = world.CreateRigidBody();
        body.AddShape(new PointCloudShape(DieShape.CollisionPoints));
        body.SetMassInertia(1);
        body.Position = position * Edge;
        body.Orientation = orientation;
        body.Friction = Grip;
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

    /// <summary>Has the world run again after something in it was changed by hand.</summary>
    public void Wake()
    {
        IsResting = false;
        steps = 0;
        foreach (var die in dice)
            die.Wake();
    }

    /// <summary>Moves the world on in fixed steps of this length; the dice show the moment in between.</summary>
    public void Advance(float seconds, float step)
    {
        // After a hitch the dice go on where they were rather than racing to catch up.
        for (pending = Math.Min(pending + seconds, 4 * step); pending >= step && !IsResting; pending -= step)
            Step(step);
        foreach (var die in dice)
            die.Show(IsResting ? 1 : (float)(pending / step));
    }

    void Step(float step)
    {
        foreach (var die in dice)
            die.Remember();
        world.Step(step, multiThread: false);

        IsResting = true;
        var isLate = ++steps % MostSteps == 0;
        foreach (var die in dice)
        {
            var isStill = die.Settle();
            if (!isStill)
                IsResting = false;
            // On an edge against the wall, on top of another, or trembling.
            var isStuck = isLate ? !isStill : isStill && !die.IsFlat;
            if (isStuck)
            {
                // A push, as a hand would give.
                var inwards = new Vector3(-die.Position.X, -die.Position.Y, 0) * .8f;
                die.Push(inwards + Spread(3) + new Vector3(0, 0, 9), Spread(1));
                IsResting = false;
            }
        }
    }

    static Vector3 Spread(float most) => new(Chance(most), Chance(most), Chance(most));

    static float Chance(float most) => JUtils.Random.Next(-most, most);

    public void Dispose() => world.Dispose();
}
