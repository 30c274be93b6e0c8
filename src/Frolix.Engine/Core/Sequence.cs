namespace Frolix.Engine;

/// <summary>
/// A timeline of waits, callbacks and values that run from 0 to 1. It starts in the frame after its creation.
/// If its <see cref="Id"/> is an inactive object or component, values jump to 1,
/// but waits and callbacks keep their time. If that object or component is destroyed, the sequence ends.
/// </summary>
public sealed class Sequence
{
    readonly List<(double Start, double Length, Action<float>? Step, Action? Begin)> parts = [];
    double elapsed;
    int nextPart;
    readonly long createdInFrame = Clocks.Frame;
    internal bool HasEnded;

    /// <summary>
    /// Adds a sequence to the running scene. <see cref="SequenceList.Kill"/> ends all sequences with the same id.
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

    /// <summary>The length of the whole sequence in seconds.</summary>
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

    /// <summary>Calls the step every frame with a value from 0 to 1. The last value is always 1.</summary>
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

    /// <summary>Runs all remaining steps immediately.</summary>
    public void Complete()
    {
        IsPaused = false;
        elapsed = double.MaxValue;
        Advance();
    }

    /// <summary>Ends the sequence without running the remaining steps.</summary>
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

/// <summary>The running sequences of one scene.</summary>
public sealed class SequenceList
{
    readonly List<Sequence> running = [];

    internal int Count => running.Count;

    internal void Add(Sequence sequence) => running.Add(sequence);

    /// <summary>Ends all sequences with this id without running their remaining steps.</summary>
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
