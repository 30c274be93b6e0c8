namespace Frolix.Engine;

/// <summary>
/// A line of timed steps: waits, callbacks and values that run from 0 to 1. It starts by itself in the frame after it was
/// made, on the scaled game time unless told otherwise. While the object or component that is its id is off, values are at their
/// goal at once; waits and callbacks keep their time. When that is destroyed, the sequence ends.
/// </summary>
public sealed class Sequence
{
    readonly List<(double Start, double Length, Action<float>? Step, Action? Begin)> parts = [];
    double time;
    int next;
    readonly long born = Clocks.Frame;
    internal bool Ended;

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
    public Sequence Run(double seconds, Action<float> step, Action? begin = null)
    {
        parts.Add((Duration, seconds, step, begin));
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
        time = double.MaxValue;
        Advance();
    }

    /// <summary>Ends it where it stands; nothing more is called.</summary>
    public void Kill() => Ended = true;

    internal void Step()
    {
        if (Id is SceneObject { IsDestroyed: true } or Component { IsDestroyed: true })
            Kill();
        if (IsPaused || Ended || born == Clocks.Frame)
            return;
        time += Unscaled ? Clocks.UnscaledDelta : Clocks.Delta;
        Advance();
    }

    void Advance()
    {
        while (!Ended && next < parts.Count)
        {
            var (start, length, step, begin) = parts[next];
            if (time < start - 1e-9)
                return;
            if (begin != null)
            {
                parts[next] = (start, length, step, null);
                begin();
                if (Ended || IsPaused)
                    return;
            }

            var done = length <= 0
                || time >= start + length - 1e-9
                || step != null && Id is SceneObject { IsOff: true } or Component { IsOff: true };
            step?.Invoke(done ? 1 : (float)((time - start) / length));
            if (!done)
                return;
            next++;
            if (IsPaused)
                return;
        }

        if (time >= Duration - 1e-9)
            Ended = true;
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
        running.RemoveAll(static s => s.Ended);
    }
}
