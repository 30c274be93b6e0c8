namespace Frolix.Voice;

/// <summary>
/// Keeps the played sound, to find its echo in the recorded sound. Both are on one timeline.
/// If the speakers pause, the timeline has a gap. Recorded sound belongs to the moment when it was recorded,
/// even if a busy computer delivers it later. So an echo always has the same delay.
/// </summary>
sealed class PlayedSound
{
    /// <summary>Samples in a second.</summary>
    const int Rate = 16_000;

    /// <summary>How many samples are kept: more than the delay of the microphone on a busy computer.</summary>
    const int BufferLength = 8 * Rate;

    /// <summary>How many samples the microphone delivers at a time.</summary>
    const int MicrophoneBlock = Rate / 100;

    /// <summary>How many samples the speakers keep in reserve.</summary>
    const int SpeakerReserve = Rate / 50;

    /// <summary>Samples. If the microphone's sound is delayed by more than this, the microphone is late.</summary>
    const int MaxDelay = Rate / 8;

    /// <summary>How often <see cref="Take"/> is called in a second.</summary>
    const int FramesPerSecond = 50;

    /// <summary>Seconds after which delayed microphone sound won't catch up any more.</summary>
    const int CatchUpTimeout = 4;

    /// <summary>By how many samples in a second the clocks of microphone and speakers may differ.</summary>
    const int ClockDrift = 2;

    readonly Lock gate = new();
    readonly float[] buffer = new float[BufferLength];

    /// <summary>The positions of the next played and the next recorded sample on the timeline.</summary>
    long nextPlayed, nextRecorded;
    long shortestLead, shortestDelay, previousShortestDelay, skippedSamples;
    int takenFrames, steadySeconds, lateSeconds;
    bool isNew = true;

    /// <summary>
    /// Whether the system delays the recorded sound and doesn't catch up. Only reopening the microphone may help.
    /// </summary>
    public bool IsMicrophoneLate { get; private set; }

    /// <summary>Assumes that the next recorded sound isn't delayed. Called when the microphone is reopened.</summary>
    public void Restart()
    {
        lock (gate)
        {
            isNew = true;
            IsMicrophoneLate = false;
        }
    }

    /// <param name="now">Milliseconds, on the same clock as in <see cref="Take"/>.</param>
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
                    buffer[nextPlayed++ % BufferLength] = 0;
            }
            foreach (var sample in sound)
                buffer[nextPlayed++ % BufferLength] = sample;
        }
    }

    /// <summary>Writes the sound that was played while the next recorded sound was heard.</summary>
    public void Take(Span<float> sound, double now)
    {
        var undelayedPosition = (long)(now * Rate / 1000) - sound.Length;
        lock (gate)
        {
            if (isNew)
            {
                isNew = false;
                nextRecorded = undelayedPosition;
                shortestDelay = long.MaxValue;
                previousShortestDelay = skippedSamples = 0;
                takenFrames = steadySeconds = lateSeconds = 0;
            }
            if (nextRecorded > undelayedPosition)
            {
                skippedSamples = Math.Max(0, skippedSamples - (nextRecorded - undelayedPosition));
                nextRecorded = undelayedPosition;
            }

            shortestDelay = Math.Min(shortestDelay, undelayedPosition - nextRecorded);
            foreach (ref var sample in sound)
            {
                sample = nextRecorded >= nextPlayed || nextRecorded < Math.Max(0, nextPlayed - BufferLength)
                    ? 0
                    : buffer[nextRecorded % BufferLength];
                nextRecorded++;
            }

            if (++takenFrames % FramesPerSecond == 0)
                CheckDelay();
        }
    }

    /// <summary>
    /// Delayed sound usually catches up.
    /// If it doesn't, recorded sound was probably lost, and its position moves forward.
    /// </summary>
    void CheckDelay()
    {
        // The speakers' clock is fast, or their sound had no gap after all.
        if (shortestLead is > MicrophoneBlock and < BufferLength)
            nextPlayed -= shortestLead;
        shortestLead = long.MaxValue;

        steadySeconds = shortestDelay > MicrophoneBlock && Math.Abs(shortestDelay - previousShortestDelay) < MicrophoneBlock
            ? steadySeconds + 1
            : 0;
        lateSeconds = shortestDelay + skippedSamples > MaxDelay && shortestDelay > previousShortestDelay - MicrophoneBlock
            ? lateSeconds + 1
            : 0;
        IsMicrophoneLate = lateSeconds > CatchUpTimeout;
        if (steadySeconds == CatchUpTimeout)
        {
            nextRecorded += shortestDelay;
            skippedSamples += shortestDelay;
            steadySeconds = 0;
            shortestDelay = 0;
        }

        previousShortestDelay = shortestDelay;
        shortestDelay = long.MaxValue;
        skippedSamples = Math.Max(0, skippedSamples - ClockDrift);
    }
}
