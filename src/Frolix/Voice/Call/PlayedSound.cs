namespace Frolix.Voice;

/// <summary>
/// What the speakers got, for the microphone that hears it again. Both lie on one line of time: where speakers ran dry there
/// is a gap, and the microphone's sound belongs to the moment when it was heard, however late a busy machine brings it.
/// So an echo always takes equally long.
/// </summary>
sealed class PlayedSound
{
    /// <summary>More than a busy machine holds back of the microphone's sound.</summary>
    const int Rate = 16_000, BufferLength = 8 * Rate;

    /// <summary>Samples that the microphone gives at a time, that speakers have in reserve, and so many that a talk becomes slow.</summary>
    const int MicrophoneBlock = Rate / 100, SpeakerReserve = Rate / 50, MaxDelay = Rate / 8;

    /// <summary>
    /// Frames in a second, the seconds after which sound that is late won't come any sooner,
    /// and by how many samples clocks differ in one.
    /// </summary>
    const int FramesPerSecond = 50, CatchUpTimeout = 4, ClockDrift = 2;

    readonly Lock gate = new();
    readonly float[] line = new float[BufferLength];

    /// <summary>Where the next sound belongs that is played, and that is heard.</summary>
    long nextPlayed, nextHeard;
    long shortestLead, shortestDelay, previousShortestDelay, given;
    int takenFrames, steadySeconds, lateSeconds;
    bool isNew = true;

    /// <summary>The system keeps back the microphone's sound, and doesn't catch up. Only opening it anew may help.</summary>
    public bool IsMicrophoneLate { get; private set; }

    /// <summary>The microphone's next sound is heard when it comes.</summary>
    public void Restart()
    {
        lock (gate)
        {
            isNew = true;
            IsMicrophoneLate = false;
        }
    }

    /// <param name="now">Milliseconds, on the same clock as those of <see cref="Take"/>.</param>
    public void Put(ReadOnlySpan<float> sound, double now)
    {
        var time = (long)(now * Rate / 1000);
        lock (gate)
        {
            shortestLead = Math.Min(shortestLead, nextPlayed - time);
            if (nextPlayed < time - SpeakerReserve)
            {
                nextPlayed = Math.Max(nextPlayed, time - BufferLength);
                while (nextPlayed < time)
                    line[nextPlayed++ % BufferLength] = 0;
            }
            foreach (var sample in sound)
                line[nextPlayed++ % BufferLength] = sample;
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
                nextHeard = latest;
                shortestDelay = long.MaxValue;
                previousShortestDelay = given = 0;
                takenFrames = steadySeconds = lateSeconds = 0;
            }
            if (nextHeard > latest)
            {
                given = Math.Max(0, given - (nextHeard - latest));
                nextHeard = latest;
            }

            shortestDelay = Math.Min(shortestDelay, latest - nextHeard);
            foreach (ref var sample in sound)
            {
                sample = nextHeard >= nextPlayed || nextHeard < Math.Max(0, nextPlayed - BufferLength) ? 0 : line[nextHeard % BufferLength];
                nextHeard++;
            }

            if (++takenFrames % FramesPerSecond == 0)
                CheckDelay();
        }
    }

    /// <summary>What is late catches up. When it doesn't, sound may have been lost: then the microphone is further than it seems.</summary>
    void CheckDelay()
    {
        // Speakers whose clock is fast, or that didn't run dry after all.
        if (shortestLead is > MicrophoneBlock and < BufferLength)
            nextPlayed -= shortestLead;
        shortestLead = long.MaxValue;

        steadySeconds = shortestDelay > MicrophoneBlock && Math.Abs(shortestDelay - previousShortestDelay) < MicrophoneBlock ? steadySeconds + 1 : 0;
        lateSeconds = shortestDelay + given > MaxDelay && shortestDelay > previousShortestDelay - MicrophoneBlock ? lateSeconds + 1 : 0;
        IsMicrophoneLate = lateSeconds > CatchUpTimeout;
        if (steadySeconds == CatchUpTimeout)
        {
            nextHeard += shortestDelay;
            given += shortestDelay;
            steadySeconds = 0;
            shortestDelay = 0;
        }

        previousShortestDelay = shortestDelay;
        shortestDelay = long.MaxValue;
        given = Math.Max(0, given - ClockDrift);
    }
}
