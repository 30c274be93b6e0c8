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

    const double FrameTime = 20, MostUnrest = 300, ClockJump = 1000;

    /// <summary>Milliseconds for which a packet's way counts, and so many packets that always do, and at most.</summary>
    const double Remembered = 5000;
    const int Few = 25, Many = 250;

    /// <summary>Milliseconds by which the speakers may ask too soon.</summary>
    const double Uneven = 8;
    const int MostWaiting = 100, MostConcealed = 5, MostLate = 4;
    const float Quiet = .003f;

    /// <summary>
    /// The wait comes down by this part of what is more than these milliseconds too long, each time it is reckoned, and
    /// slowly from there: real trouble is forgotten soon, while the usual ups and downs aren't followed.
    /// </summary>
    const double Relief = .2, Normal = 20;

    readonly IOpusDecoder decoder = OpusCodecFactory.CreateDecoder(Mixer.Rate, 1);
    readonly SortedDictionary<uint, byte[]> frames = [];

    /// <summary>How long packets took, but for a constant, and when they came.</summary>
    readonly Queue<(double Time, double At)> transits = new();

    double wait = 40;
    double fastest;
    uint next;
    int missing, counted, late;
    bool isQuiet = true;
    bool isPlaying;

    /// <param name="number">Counts 20 ms at the sender, spoken or silent.</param>
    public void Put(uint number, ReadOnlySpan<byte> opus, double now)
    {
        lock (frames)
        {
            var transit = now - number * FrameTime;
            late = transits.Count > 0 && transit - fastest > MostUnrest ? late + 1 : 0;
            if (late > MostLate || transits.Count > 0 && Math.Abs(transit - fastest) > ClockJump)
            {
                // The sender's clock or the way there is another one now.
                late = 0;
                transits.Clear();
                frames.Clear();
                isPlaying = false;
            }

            transits.Enqueue((transit, now));
            while (transits.Count > (now - transits.Peek().At > Remembered ? Few : Many))
                transits.Dequeue();
            if (counted++ % 10 == 0 || transit < fastest || transits.Count < 10)
                Learn();

            if ((!isPlaying || number >= next) && frames.Count < MostWaiting)
                frames[number] = opus.ToArray();
        }
    }

    /// <summary>Waits for all but the latest few.</summary>
    void Learn()
    {
        var sorted = transits.Select(transit => transit.Time).Order().ToArray();
        fastest = sorted[0];
        var unrest = Math.Min(MostUnrest, sorted[(int)((sorted.Length - 1) * .98)] - fastest);
        wait = unrest > wait ? unrest : Math.Max(unrest, wait - Math.Max(1, (wait - unrest - Normal) * Relief));
    }

    /// <summary>The next 20 ms; false, and silence, when nothing is spoken.</summary>
    public bool Pull(Span<float> sound, double now)
    {
        lock (frames)
        {
            var due = (now - fastest - wait - Uneven) / FrameTime;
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
                missing = 0;
            }
            else if (++missing > MostConcealed && frames.Count == 0)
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
            isQuiet = Loudness(sound) < Quiet;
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
                missing = 0;
                return true;
            }
            frames.Remove(first);
        }
        return false;
    }

    /// <summary>
    /// Without a packet the decoder makes something up. So it does with one that it can't read, on which it throws anything.
    /// </summary>
    void Decode(ReadOnlySpan<byte> opus, Span<float> sound, bool before)
    {
        try
        {
            decoder.Decode(opus, sound, Frame, before);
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
