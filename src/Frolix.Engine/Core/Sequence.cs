namespace Frolix.Engine;

/// <summary>
/// A line of timed steps: waits, callbacks and values that run from 0 to 1. It starts by itself in the frame after it was
/// made, on the scaled game time unless told otherwise. While the object or component that is its id is off, values are at their
/// goal at once; waits and callbacks keep their time. When that is destroyed, the sequence ends.
/// </summary>
public sealed class Sequence
{
    readonly List<(double Start, double Length, Action<float>? Step, Action? Begin)> parts = [];
    double elapsed;
    int nextPart;
    readonly long createdInFrame = Clocks.Frame;
    internal bool HasEnded;

    /// <summary>
    /// Adds a sequence to the running scene. The id serves <see cref="SequenceList.Kill"/>;
    /// what it names takes the sequence along when it is destroyed.
    /// </summary>
    public Sequence(object? id = null, bool unscaled = false)
    {
        Id = id;
        Unscaled = unscaled;
        Platform.Current.Scene.Sequences.Add(this);
    }

    public object? Id { get; set; }
    public bool Unscaled { get; set; }
    public bool IsPaused { get; private set; }

    /// <summary>Seconds from the first step to the last.</summary>
    public double Duration { get; private set; }

    public Sequence Wait(double seconds)
    {
        Duration += seconds;
        return this;
    }

    public Sequence Call(Action action)
    {
        parts.Add((Duration, 0, null, action));
        return this;
    }

    /// <summary>Calls the step every frame with a value from 0 to 1, always ending on 1.</summary>
    public Sequence Run(double seconds, Action<float> step, Action? onBegin = null)
    {
        parts.Add((Duration, seconds, step, onBegin));
        Duration += seconds;
        return this;
    }

    public Sequence Pause()
    {
        IsPaused = true;
        return this;
    }

    public Sequence Play()
    {
        IsPaused = false;
        return this;
    }

    /// <summary>Runs everything that is left at once.</summary>
    public void Complete()
    {
        IsPaused = false;
        elapsed = double.MaxValue;
        Advance();
    }

    /// <summary>Ends it where it stands; nothing more is called.</summary>
    public void Kill() => HasEnded = true;

    internal void Step()
    {
        if (Id is SceneObject { IsDestroyed: true } or Component { IsDestroyed: true })
            Kill();
        if (IsPaused || HasEnded || createdInFrame == Clocks.Frame)
            return;
        elapsed += Unscaled ? Clocks.UnscaledDelta : Clocks.Delta;
        Advance();
    }

    void Advance()
    {
        while (!HasEnded && nextPart < parts.Count)
        {
            var (start, length, step, onBegin) = parts[nextPart];
            if (elapsed < start - 1e-9)
                return;
            if (onBegin != null)
            {
                parts[nextPart] = (start, length, step, null);
                onBegin();
                if (HasEnded || IsPaused)
                    return;
            }

            var isDone = length <= 0
                || elapsed >= start + length - 1e-9
                || step != null && Id is SceneObject { StaysInactive: true } or Component { StaysInactive: true };
            step?.Invoke(isDone ? 1 : (float)((elapsed - start) / length));
            if (!isDone)
                return;
            nextPart++;
            if (IsPaused)
                return;
        }

        if (elapsed >= Duration - 1e-9)
            HasEnded = true;
    }
}

/// <summary>The sequences of one scene.</summary>
public sealed class SequenceList
{
    readonly List<Sequence> running = [];

    internal int Count => running.Count;

    internal void Add(Sequence sequence) => running.Add(sequence);

    /// <summary>Ends every sequence with this id without completing it.</summary>
    public void Kill(object id)
    {
        foreach (var sequence in running)
            if (Equals(sequence.Id, id))
                sequence.Kill();
    }

    internal void Step()
    {
        for (int i = 0, count = running.Count; i < count; i++)
        {
            try
            {
                running[i].Step();
            }
            catch (Exception e)
            {
                Log.Error($"A sequence failed: {e}");
                running[i].Kill();
            }
        }
        running.RemoveAll(static s => s.HasEnded);
    }
}
