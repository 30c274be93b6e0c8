using System.Numerics;
using System.Runtime.InteropServices;

namespace Frolix.Voice;

/// <summary>
/// Takes what the loudspeakers play out of what the microphone hears, both at 16,000 samples a second. A filter learns the way from one to
/// the other all the time. What it has learnt is used only after it has stood still for a while and still took away a good part: while it
/// learns, a filter explains anything, also the user's own voice.
/// </summary>
sealed class EchoCanceller
{
    /// <summary>256 ms: room for the devices' own delays.</summary>
    const int Taps = 4096;

    const float Fast = .3f, Careful = .03f, Smooth = .2f;

    /// <summary>Frames for which a filter is tried, and after which a bad one is dropped.</summary>
    const int Trial = 12, Enough = 15;

    readonly float[] past = new float[2 * Taps + 1], learning = new float[Taps], tried = new float[Taps], used = new float[Taps];
    int at = Taps + 1, trial, bad;
    float power, rate = Fast, echoMean, restMean, gain = 1;
    bool isFound;

    /// <summary>Energies of the frame, and of the trial: of what is heard, and of what each filter leaves.</summary>
    (float Heard, float Learning, float Tried, float Used) frame, sum;

    /// <param name="microphone">Left with what isn't echo.</param>
    /// <param name="speaker">What was played meanwhile.</param>
    public void Process(Span<float> microphone, ReadOnlySpan<float> speaker)
    {
        frame = default;
        var echoes = 0f;
        for (var i = 0; i < microphone.Length; i++)
        {
            var window = Next(speaker[i]);
            var sample = microphone[i];
            var left = sample - Dot(window, learning);
            if (power > 1e-4f)
                Add(learning, window, rate * left / (power + .5f));
            var echo = isFound ? Dot(window, used) : 0;
            var other = trial > 0 ? sample - Dot(window, tried) : 0;
            microphone[i] = sample - echo;
            frame = (frame.Heard + sample * sample, frame.Learning + left * left, frame.Tried + other * other, frame.Used + microphone[i] * microphone[i]);
            echoes += echo * echo;
        }
        echoMean += (echoes - echoMean) * Smooth;
        restMean += (frame.Used - restMean) * Smooth;
        if (power > 1e-3f)
            Judge(echoes);
        rate = isFound ? Math.Min(Fast, Careful * Math.Min(echoMean, echoes) / (Math.Max(restMean, frame.Used) + 1e-9f)) : Fast;
        // What remains of a loud echo is turned down; a voice nearby is louder than that and stays.
        var wanted = Math.Clamp(MathF.Sqrt((frame.Used + 1e-9f) / (frame.Used + 1e-9f + .05f * echoes)), .1f, 1);
        for (var i = 0; i < microphone.Length; i++)
        {
            gain += (wanted - gain) * .01f;
            microphone[i] *= gain;
        }
    }

    /// <summary>The speakers' last samples, the new one first.</summary>
    ReadOnlySpan<float> Next(float sample)
    {
        if (--at < 0)
        {
            Array.Copy(past, 0, past, Taps + 2, Taps - 1);
            at = Taps + 1;
        }
        past[at] = sample;
        var window = past.AsSpan(at, Taps);
        power = Math.Max(0, power + sample * sample - window[Taps - 1] * window[Taps - 1]);
        return window;
    }

    void Judge(float echoes)
    {
        if (trial > 0)
        {
            sum = (sum.Heard + frame.Heard, 0, sum.Tried + frame.Tried, sum.Used + frame.Used);
            if (++trial > Trial)
            {
                trial = 0;
                if (sum.Tried < .4f * sum.Heard && sum.Tried < .8f * sum.Used)
                {
                    tried.CopyTo(used, 0);
                    (isFound, bad) = (true, 0);
                }
            }
        }
        else if (frame.Learning < .5f * frame.Heard && frame.Learning < .8f * frame.Used)
        {
            learning.CopyTo(tried, 0);
            (trial, sum) = (1, default);
        }
        // The room or the volume has changed.
        bad = isFound && frame.Used > 1.2f * frame.Heard && echoes > 1e-3f ? bad + 1 : Math.Max(0, bad - 1);
        if (bad <= Enough)
            return;
        (isFound, bad) = (false, 0);
        Array.Clear(learning);
    }

    /// <summary>For lengths that are a multiple of 16.</summary>
    public static float Dot(ReadOnlySpan<float> a, ReadOnlySpan<float> b)
    {
        ReadOnlySpan<Vector<float>> x = MemoryMarshal.Cast<float, Vector<float>>(a), y = MemoryMarshal.Cast<float, Vector<float>>(b);
        var sum = Vector<float>.Zero;
        for (var i = 0; i < x.Length; i++)
            sum += x[i] * y[i];
        return Vector.Sum(sum);
    }

    static void Add(Span<float> to, ReadOnlySpan<float> what, float factor)
    {
        var x = MemoryMarshal.Cast<float, Vector<float>>(to);
        var y = MemoryMarshal.Cast<float, Vector<float>>(what);
        for (var i = 0; i < x.Length; i++)
            x[i] += y[i] * factor;
    }
}
