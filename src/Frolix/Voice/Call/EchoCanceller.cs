using System.Numerics;
using System.Runtime.InteropServices;

namespace Frolix.Voice;

/// <summary>
/// Takes what the loudspeakers play out of what the microphone hears, both at 16,000 samples a second. It learns the way from one to the
/// other: fast until it has found it, then only as fast as the rest may still be echo, so that the user's own voice doesn't spoil it.
/// </summary>
sealed class EchoCanceller
{
    /// <summary>256 ms: room for the devices' own delays.</summary>
    const int Taps = 4096;

    const float Fast = .3f, Careful = .03f, Smooth = .2f;

    /// <summary>So many frames in a row decide that the echo was found, or lost.</summary>
    const int Sure = 25;

    readonly float[] past = new float[2 * Taps + 1], filter = new float[Taps];
    int at = Taps + 1, good, bad;
    float power, rate = Fast, echoMean, restMean, gain = 1;
    bool isFound;

    /// <param name="microphone">Left with what isn't echo.</param>
    /// <param name="speaker">What was played meanwhile.</param>
    public void Process(Span<float> microphone, ReadOnlySpan<float> speaker)
    {
        float heard = 1e-9f, rest = 1e-9f, echoes = 0;
        for (var i = 0; i < microphone.Length; i++)
        {
            if (--at < 0)
            {
                Array.Copy(past, 0, past, Taps + 2, Taps - 1);
                at = Taps + 1;
            }
            past[at] = speaker[i];
            var window = past.AsSpan(at, Taps);
            power += speaker[i] * speaker[i] - window[Taps - 1] * window[Taps - 1];
            float sample = microphone[i], echo = Dot(window, filter), left = sample - echo;
            if (power > 1e-4f)
                Add(filter, window, rate * left / (power + .5f));
            heard += sample * sample;
            rest += left * left;
            echoes += echo * echo;
            microphone[i] = left;
        }
        echoMean += (echoes - echoMean) * Smooth;
        restMean += (rest - restMean) * Smooth;
        Judge(heard, rest, echoes);
        rate = isFound ? Math.Min(Fast, Careful * Math.Min(echoMean, echoes) / Math.Max(restMean, rest)) : Fast;
        // What remains of a loud echo is turned down; a voice nearby is louder than that and stays.
        var wanted = Math.Clamp(MathF.Sqrt(rest / (rest + .05f * echoes)), .1f, 1);
        for (var i = 0; i < microphone.Length; i++)
        {
            gain += (wanted - gain) * .01f;
            microphone[i] *= gain;
        }
    }

    void Judge(float heard, float rest, float echoes)
    {
        good = rest < .1f * heard && heard > .01f ? good + 1 : good;
        isFound |= good > Sure;
        bad = rest > 1.5f * heard && echoes > .01f ? bad + 1 : Math.Max(0, bad - 1);
        if (bad <= Sure)
            return;
        // The room or the volume has changed.
        (isFound, good, bad) = (false, 0, 0);
        Array.Clear(filter);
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
