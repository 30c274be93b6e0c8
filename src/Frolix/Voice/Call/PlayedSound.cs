namespace Frolix.Voice;

/// <summary>
/// What the speakers got, for the microphone that hears it again. Both lie on one line of time: where speakers ran dry there
/// is a gap, and the microphone's sound belongs to the moment when it was heard, however late a busy machine brings it.
/// So an echo always takes equally long.
/// </summary>
sealed class PlayedSound
{
    /// <summary>More than a busy machine holds back of the microphone's sound.</summary>
    const int Rate = 16_000, Length = 8 * Rate;

    /// <summary>Samples that the microphone gives at a time, that speakers have in reserve, and so many that a talk becomes slow.</summary>
    const int Gulp = Rate / 100, Reserve = Rate / 50, TooMany = Rate / 8;

    /// <summary>
    /// Frames in a second, the seconds after which sound that is late won't come any sooner,
    /// and by how many samples clocks differ in one.
    /// </summary>
    const int Second = 50, Patience = 4, Drift = 2;

    readonly Lock gate = new();
    readonly float[] line = new float[Length];

    /// <summary>Where the next sound belongs that is played, and that is heard.</summary>
    long played, heard;
    long ahead, least, leastBefore, given;
    int taken, still, behind;
    bool isNew = true;

    /// <summary>The system keeps back the microphone's sound, and doesn't catch up. Only opening it anew may help.</summary>
    public bool IsLeftBehind { get; private set; }

    /// <summary>The microphone's next sound is heard when it comes.</summary>
    public void Restart()
    {
        lock (gate)
        {
            isNew = true;
            IsLeftBehind = false;
        }
    }

    /// <param name="now">Milliseconds, on the same clock as those of <see cref="Take"/>.</param>
    public void Put(ReadOnlySpan<float> sound, double now)
    {
        var time = (long)(now * Rate / 1000);
        lock (gate)
        {
            ahead = Math.Min(ahead, played - time);
            if (played < time - Reserve)
            {
                played = Math.Max(played, time - Length);
                while (played < time)
                    line[played++ % Length] = 0;
            }
            foreach (var sample in sound)
                line[played++ % Length] = sample;
        }
    }

    /// <summary>What was played while the microphone heard the sound that it brings now.</summary>
    public void Take(Span<float> sound, double now)
    {
        var latest = (long)(now * Rate / 1000) - sound.Length;
        lock (gate)
        {
            if (isNew)
            {
                isNew = false;
                heard = latest;
                least = long.MaxValue;
                leastBefore = given = 0;
                taken = still = behind = 0;
            }
            if (heard > latest)
            {
                given = Math.Max(0, given - (heard - latest));
                heard = latest;
            }

            least = Math.Min(least, latest - heard);
            foreach (ref var sample in sound)
            {
                sample = heard >= played || heard < Math.Max(0, played - Length) ? 0 : line[heard % Length];
                heard++;
            }

            if (++taken % Second == 0)
                LookBack();
        }
    }

    /// <summary>What is late catches up. When it doesn't, sound may have been lost: then the microphone is further than it seems.</summary>
    void LookBack()
    {
        // Speakers whose clock is fast, or that didn't run dry after all.
        if (ahead is > Gulp and < Length)
            played -= ahead;
        ahead = long.MaxValue;

        still = least > Gulp && Math.Abs(least - leastBefore) < Gulp ? still + 1 : 0;
        behind = least + given > TooMany && least > leastBefore - Gulp ? behind + 1 : 0;
        IsLeftBehind = behind > Patience;
        if (still == Patience)
        {
            heard += least;
            given += least;
            still = 0;
            least = 0;
        }

        leastBefore = least;
        least = long.MaxValue;
        given = Math.Max(0, given - Drift);
    }
}
