namespace Frolix.Voice;

/// <summary>
/// What the speakers got, for the microphone that hears it again, sample by sample: by the order of playing, not by when a thread came to
/// it. So both keep step while the microphone's sound is held up on its way.
/// </summary>
sealed class PlayedSound
{
    /// <summary>So much that a busy machine may hold back of the microphone's sound.</summary>
    const int Rate = 16_000, Most = 4 * Rate, Second = 50;

    /// <summary>Samples that wait because threads take turns, and so many that a talk becomes slow.</summary>
    const int Uneven = Rate / 100, TooMany = Rate / 8;

    readonly Lock gate = new();
    readonly Queue<float> samples = new(Most);
    int taken, least = int.MaxValue, leastBefore, dropped;
    bool isNew = true;

    /// <summary>The system holds back more and more of the microphone's sound. Only opening it anew helps.</summary>
    public bool IsLeftBehind { get; private set; }

    /// <summary>The microphone's next sound belongs to what is played then.</summary>
    public void Restart()
    {
        lock (gate)
            (isNew, IsLeftBehind) = (true, false);
    }

    public void Put(ReadOnlySpan<float> sound)
    {
        lock (gate)
            foreach (var sample in sound)
            {
                if (samples.Count == Most)
                    samples.Dequeue();
                samples.Enqueue(sample);
            }
    }

    /// <summary>What is missing is silence.</summary>
    public void Take(Span<float> sound)
    {
        lock (gate)
        {
            if (isNew)
            {
                Drop(samples.Count - sound.Length);
                (isNew, taken, least, leastBefore, dropped) = (false, 0, int.MaxValue, 0, 0);
            }
            for (var i = 0; i < sound.Length; i++)
                sound[i] = samples.TryDequeue(out var sample) ? sample : 0;
            least = Math.Min(least, samples.Count);
            if (++taken % Second > 0)
                return;
            IsLeftBehind = least + dropped > TooMany;
            // What waits for seconds without becoming more may belong to sound that the microphone has missed. Kept, it would come after its
            // own echo; dropped, it only makes the echo's way look longer, and that is found anew.
            if (least > Uneven && least < leastBefore + Uneven)
            {
                Drop(least);
                dropped += least;
                least = 0;
            }
            (least, leastBefore) = (int.MaxValue, least);
        }
    }

    void Drop(int count)
    {
        for (; count > 0; count--)
            samples.Dequeue();
    }
}
