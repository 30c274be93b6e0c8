using Concentus;
using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>
/// Turns one caller's packets into an even stream of 20 ms frames.
/// Packets may arrive late, twice, in the wrong order or never.
/// The delay of the stream follows the network's jitter of the last seconds, and decreases mostly during silence.
/// </summary>
sealed class JitterBuffer
{
    /// <summary>Samples in 20 ms.</summary>
    public const int Frame = Mixer.Rate / 50;

    const double FrameTime = 20, MaxJitter = 300, ClockJump = 1000;

    /// <summary>For how many milliseconds the transit time of a packet is remembered.</summary>
    const double MemoryTime = 5000;

    /// <summary>
    /// The minimum and maximum number of remembered transit times.
    /// The minimum is kept even if the times are older than <see cref="MemoryTime"/>.
    /// </summary>
    const int MinRemembered = 25, MaxRemembered = 250;

    /// <summary>By how many milliseconds the speakers may request sound too early.</summary>
    const double SpeakerTolerance = 8;
    const int MaxWaitingFrames = 100, MaxConcealedFrames = 5, MaxConsecutiveLatePackets = 4;
    const float QuietLoudness = .003f;

    /// <summary>
    /// Each update shortens a wait that is too long by at least 1 ms.
    /// If the excess is much higher than <see cref="NormalExcess"/>,
    /// the update removes this fraction of the difference instead.
    /// So the delay decreases soon after network problems, but doesn't follow the usual jitter.
    /// </summary>
    const double WaitDecreaseFraction = .2;

    /// <summary>By how many milliseconds the wait is often too long, because of the usual jitter.</summary>
    const double NormalExcess = 20;

    readonly IOpusDecoder decoder = OpusCodecFactory.CreateDecoder(Mixer.Rate, 1);
    readonly SortedDictionary<uint, byte[]> frames = [];

    /// <summary>How long packets took, apart from a constant, and when they arrived.</summary>
    readonly Queue<(double Time, double At)> transitTimes = new();

    double wait = 40;
    double fastestTransit;
    uint next;
    int consecutiveMissingFrames, packetCount, consecutiveLatePackets;
    bool isQuiet = true;
    bool isPlaying;

    /// <param name="number">
    /// The number of the 20 ms frame since the start of the sender's call. Silent frames count too.
    /// </param>
    public void Put(uint number, ReadOnlySpan<byte> opus, double now)
    {
        lock (frames)
        {
            var transit = now - number * FrameTime;
            var delay = transitTimes.Count > 0 ? transit - fastestTransit : 0;
            consecutiveLatePackets = delay > MaxJitter ? consecutiveLatePackets + 1 : 0;
            if (consecutiveLatePackets > MaxConsecutiveLatePackets || Math.Abs(delay) > ClockJump)
            {
                // The sender's clock or the network route has changed.
                consecutiveLatePackets = 0;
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

    /// <summary>Sets the wait so that nearly all packets arrive in time.</summary>
    void UpdateWait()
    {
        var sorted = transitTimes.Select(transit => transit.Time).Order().ToArray();
        fastestTransit = sorted[0];
        var jitter = Math.Min(MaxJitter, sorted[(int)((sorted.Length - 1) * .98)] - fastestTransit);
        wait = jitter > wait ? jitter : Math.Max(jitter, wait - Math.Max(1, (wait - jitter - NormalExcess) * WaitDecreaseFraction));
    }

    /// <summary>Writes the next 20 ms. False, with silence, if there is no voice.</summary>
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

            // It is too early for the next frame, so the decoder fills the gap.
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
                consecutiveMissingFrames = 0;
            }
            else if (++consecutiveMissingFrames > MaxConcealedFrames && frames.Count == 0)
            {
                isPlaying = false;
                sound.Clear();
                return false;
            }
            else
            {
                // The packet after a lost one has a rough copy of the lost sound.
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
                consecutiveMissingFrames = 0;
                return true;
            }
            frames.Remove(first);
        }
        return false;
    }

    /// <summary>
    /// Without a packet, the decoder conceals the gap. A damaged packet can cause any exception, and becomes silence.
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
