using System.Numerics;
using System.Runtime.InteropServices;

namespace Frolix.Voice;

/// <summary>
/// Converts sound from 48,000 to 16,000 samples a second, and removes the frequencies that are too high for that.
/// </summary>
sealed class Decimator
{
    const int Factor = 3, Taps = 48;

    static readonly float[] Filter = MakeFilter();

    readonly float[] history = new float[2 * Taps];
    int position, phase;

    /// <returns>The number of samples written.</returns>
    public int Process(ReadOnlySpan<float> sound, Span<float> thinned)
    {
        var count = 0;
        foreach (var sample in sound)
        {
            history[position] = history[position + Taps] = sample;
            position = (position + 1) % Taps;
            if (++phase < Factor)
                continue;
            phase = 0;
            thinned[count++] = Dot(history.AsSpan(position, Taps), Filter);
        }
        return count;
    }

    static float Dot(ReadOnlySpan<float> a, ReadOnlySpan<float> b)
    {
        var x = MemoryMarshal.Cast<float, Vector<float>>(a);
        var y = MemoryMarshal.Cast<float, Vector<float>>(b);
        var sum = Vector<float>.Zero;
        for (var i = 0; i < x.Length; i++)
            sum += x[i] * y[i];
        return Vector.Sum(sum);
    }

    /// <summary>A low-pass filter at 7 kHz, with a Blackman window.</summary>
    static float[] MakeFilter()
    {
        const double cut = 7000.0 / 48000;
        var filter = new float[Taps];
        for (var i = 0; i < Taps; i++)
        {
            var x = i - (Taps - 1) / 2.0;
            var angle = 2 * Math.PI * i / (Taps - 1);
            filter[i] = (float)(Math.Sin(2 * Math.PI * cut * x) / (Math.PI * x) * (.42 - .5 * Math.Cos(angle) + .08 * Math.Cos(2 * angle)));
        }
        var sum = filter.Sum();
        return [.. filter.Select(f => f / sum)];
    }
}
