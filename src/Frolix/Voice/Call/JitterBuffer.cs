using Concentus;
using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>
/// One caller's voice: turns packets that come late, twice, in disorder or never into an even stream of 20 ms. It waits as
/// long as the network's unrest of the last seconds asks for, and catches up while nobody speaks.
/// </summary>
sealed class JitterBuffer
{
    /// <summary>Samples in 20 ms.</summary>
    public const int Frame = Mixer.Rate / 50;

    const double FrameTime = 20, MaxJitter = 300, ClockJump = 1000;

    /// <summary>Milliseconds for which a packet's way counts, and so many packets that always do, and at most.</summary>
    const double MemoryTime = 5000;
    const int MinRemembered = 25, MaxRemembered = 250;

    /// <summary>Milliseconds by which the speakers may ask too soon.</summary>
    const double SpeakerTolerance = 8;
    const int MaxWaitingFrames = 100, MaxConcealedFrames = 5, MaxLateInRow = 4;
    const float QuietLoudness = .003f;

    /// <summary>
    /// The wait comes down by this part of what is more than these milliseconds too long, each time it is reckoned, and
    /// slowly from there: real trouble is forgotten soon, while the usual ups and downs aren't followed.
    /// </summary>
    const double WaitDecreaseFraction = .2, Normal = 20;

    readonly IOpusDecoder decoder = OpusCodecFactory.CreateDecoder(Mixer.Rate, 1);
    readonly SortedDictionary<uint, byte[]> frames = [];

    /// <summary>How long packets took, but for a constant, and when they came.</summary>
    readonly Queue<(double Time, double At)> transitTimes = new();

    double wait = 40;
    double fastestTransit;
    uint next;
    int missingInRow, packetCount, lateInRow;
    bool isQuiet = true;
    bool isPlaying;

    /// <param name="number">Counts 20 ms at the sender, spoken or silent.</param>
    public void Put(uint number, ReadOnlySpan<byte> opus, double now)
    {
        lock (frames)
        {
            var transit = now - number * FrameTime;
            lateInRow = transitTimes.Count > 0 && transit - fastestTransit > MaxJitter ? lateInRow + 1 : 0;
            if (lateInRow > MaxLateInRow || transitTimes.Count > 0 && Math.Abs(transit - fastestTransit) > ClockJump)
            {
                // The sender's clock or the way there is another one now.
                lateInRow = 0;
                transitTimes.Clear();
                frames.Clear();
                isPlaying = false;
            }

            transitTimes.Enqueue((transit, now));
            while (transitTimes.Count > (now - transitTimes.Peek().At > MemoryTime ? MinRemembered : MaxRemembered))
                transitTimes.Dequeue();
            if (packetCount++ % 10 == 0 || transit < fastestTransit || transitTimes.Count < 10)
                UpdateWait();

            if ((!isPlaying || number >= next) && frames.Count < MaxWaitingFrames)
                frames[number] = opus.ToArray();
        }
    }

    /// <summary>Waits for all but the latest few.</summary>
    void UpdateWait()
    {
        var sorted = transitTimes.Select(transit => transit.Time).Order().ToArray();
        fastestTransit = sorted[0];
        var unrest = Math.Min(MaxJitter, sorted[(int)((sorted.Length - 1) * .98)] - fastestTransit);
        wait = unrest > wait ? unrest : Math.Max(unrest, wait - Math.Max(1, (wait - unrest - Normal) * WaitDecreaseFraction));
    }

    /// <summary>The next 20 ms; false, and silence, when nothing is spoken.</summary>
    public bool Pull(Span<float> sound, double now)
    {
        lock (frames)
        {
            var due = (now - fastestTransit - wait - SpeakerTolerance) / FrameTime;
            if (!isPlaying && !Begin(due))
            {
                sound.Clear();
                return false;
            }

            // What isn't there yet may still come in time.
            if (next > due + (frames.ContainsKey(next) ? 1 : 0))
            {
                Decode([], sound, false);
                return true;
            }

            if (next < due - (isQuiet ? 1.5 : 4))
            {
                if (frames.Remove(next, out var skipped))
                    Decode(skipped, sound, false);
                next++;
            }

            if (frames.Remove(next, out var frame))
            {
                Decode(frame, sound, false);
                missingInRow = 0;
            }
            else if (++missingInRow > MaxConcealedFrames && frames.Count == 0)
            {
                isPlaying = false;
                sound.Clear();
                return false;
            }
            else
            {
                // The frame after a lost one knows roughly how that sounded.
                Decode(frames.GetValueOrDefault(next + 1), sound, frames.ContainsKey(next + 1));
            }

            next++;
            isQuiet = Loudness(sound) < QuietLoudness;
            return true;
        }
    }

    bool Begin(double due)
    {
        while (frames.Count > 0 && frames.First().Key is var first)
        {
            if (first > due)
                return false;
            if (first >= due - 1)
            {
                next = first;
                isPlaying = true;
                missingInRow = 0;
                return true;
            }
            frames.Remove(first);
        }
        return false;
    }

    /// <summary>
    /// Without a packet the decoder makes something up. So it does with one that it can't read, on which it throws anything.
    /// </summary>
    void Decode(ReadOnlySpan<byte> opus, Span<float> sound, bool isForPrevious)
    {
        try
        {
            decoder.Decode(opus, sound, Frame, isForPrevious);
        }
        catch (Exception)
        {
            sound.Clear();
        }
    }

    /// <summary>The mean of the absolute samples.</summary>
    public static float Loudness(ReadOnlySpan<float> sound)
    {
        var sum = 0f;
        foreach (var sample in sound)
            sum += Math.Abs(sample);
        return sound.Length == 0 ? 0 : sum / sound.Length;
    }
}
