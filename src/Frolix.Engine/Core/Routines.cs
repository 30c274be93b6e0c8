using System.Collections;

namespace Frolix.Engine;

/// <summary>
/// A routine that runs over several frames.
/// It is an iterator: <c>yield return null</c> waits for the next frame, a <see cref="Wait"/> until it is over,
/// and another iterator until its end. A stopped routine runs its <c>finally</c> blocks.
/// </summary>
public sealed class Routine
{
    internal readonly Stack<IEnumerator> Iterators = new();
    internal Component Owner = null!;
    internal Wait? Wait;
    internal long LastFrame;
    internal bool IsStepping;

    public bool IsRunning { get; internal set; } = true;

    public void Stop()
    {
        IsRunning = false;
        while (!IsStepping && Iterators.TryPop(out var steps))
            Scene.CallGuarded(steps, static s => (s as IDisposable)?.Dispose());
    }
}

/// <summary>A condition that a routine can wait for.</summary>
public abstract class Wait
{
    internal abstract bool IsOver { get; }

    /// <summary>Waits for seconds of game time, which <see cref="Clocks.TimeScale"/> changes.</summary>
    public static Wait Seconds(double seconds) => new TimeWait(Clocks.Time + seconds, isScaled: true);

    /// <summary>Waits for seconds of unscaled time.</summary>
    public static Wait RealSeconds(double seconds) => new TimeWait(Clocks.UnscaledTime + seconds, isScaled: false);

    /// <summary>Checks a condition once a frame until it is true.</summary>
    public static Wait Until(Func<bool> condition) => new ConditionWait(condition);

    sealed class TimeWait(double dueAt, bool isScaled) : Wait
    {
        internal override bool IsOver => (isScaled ? Clocks.Time : Clocks.UnscaledTime) >= dueAt - 1e-9;
    }

    sealed class ConditionWait(Func<bool> condition) : Wait
    {
        internal override bool IsOver => condition();
    }
}

/// <summary>Runs the routines of one scene, in the order in which they were started.</summary>
sealed class RoutineList
{
    readonly List<Routine> running = [];

    public int Count => running.Count;

    public Routine Start(Component owner, IEnumerator steps)
    {
        var routine = new Routine { Owner = owner };
        routine.Iterators.Push(steps);
        running.Add(routine);
        Advance(routine);
        return routine;
    }

    public void StopAll(Component owner)
    {
        // A stopped routine may start another one in a finally block.
        var count = running.Count;
        for (var i = 0; i < count; i++)
            if (running[i].Owner == owner)
                running[i].Stop();
    }

    public void Step()
    {
        for (var i = 0; i < running.Count; i++)
        {
            var routine = running[i];
            if (routine.IsRunning && !routine.Owner.Object.IsActive)
                routine.Stop();
            if (routine.IsRunning
                && routine.LastFrame != Clocks.Frame
                && (routine.Wait == null || routine.Wait.IsOver))
            {
                Advance(routine);
            }
        }
        running.RemoveAll(static r => !r.IsRunning);
    }

    static void Advance(Routine routine)
    {
        routine.Wait = null;
        routine.LastFrame = Clocks.Frame;
        while (routine.IsRunning && routine.Iterators.TryPeek(out var steps))
        {
            var hasNext = false;
            routine.IsStepping = true;
            try
            {
                hasNext = steps.MoveNext();
            }
            catch (Exception e)
            {
                Log.Error($"A routine of {routine.Owner.GetType().Name} failed: {e}");
                routine.IsRunning = false;
            }
            routine.IsStepping = false;

            if (!routine.IsRunning)
                break;
            if (!hasNext)
            {
                routine.Iterators.Pop();
                continue;
            }
            switch (steps.Current)
            {
                case IEnumerator inner:
                    routine.Iterators.Push(inner);
                    continue;
                case Wait wait:
                    routine.Wait = wait;
                    return;
                default:
                    return;
            }
        }
        routine.Stop();
    }
}
