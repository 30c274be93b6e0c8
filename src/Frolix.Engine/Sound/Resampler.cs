namespace Frolix.Engine;

/// <summary>Reads decoded sound between its samples, by a windowed sinc of 16 points.</summary>
static class Resampler
{
    const int Points = 16, Before = Points / 2 - 1;

    /// <summary>A multiple of 160 and 320, so that the usual rates (44.1 and 22.05 kHz) fall on whole phases.</summary>
    const int Phases = 960;

    /// <summary>Of the clip's own highest frequency; above it the filter falls off.</summary>
    const double Cutoff = .94;

    static readonly float[] Kernel = MakeKernel();

    /// <summary>False while that part is not decoded yet.</summary>
    public static bool Read(SoundClip.Samples samples, long position, bool loops, out float left, out float right)
    {
        left = right = 0;
        var at = (int)(position >> 32);
        var phase = (int)(((position & 0xffffffff) * Phases + (1L << 31)) >> 32);
        var first = at - Before;
        int frames = samples.Frames, ready = samples.Ready;
        if (ready < frames && first + Points > ready)
            return false;

        var kernel = Kernel.AsSpan(phase * Points, Points);
        if (first >= 0 && first + Points <= frames)
        {
            var data = samples.Data.AsSpan(first * 2, Points * 2);
            for (var i = 0; i < kernel.Length; i++)
            {
                left += kernel[i] * data[i * 2];
                right += kernel[i] * data[i * 2 + 1];
            }
            return true;
        }

        for (var i = 0; i < kernel.Length; i++)
        {
            var frame = first + i;
            if (loops)
                frame = (frame % frames + frames) % frames;
            else if (frame < 0 || frame >= frames)
                continue;
            left += kernel[i] * samples.Data[frame * 2];
            right += kernel[i] * samples.Data[frame * 2 + 1];
        }
        return true;
    }

    /// <summary>
    /// One row a phase, and one more for positions that round up to the next sample.
    /// Includes the step from 16-bit numbers to ±1.
    /// </summary>
    static float[] MakeKernel()
    {
        var kernel = new float[(Phases + 1) * Points];
        var row = new double[Points];
        for (var phase = 0; phase <= Phases; phase++)
        {
            for (var i = 0; i < Points; i++)
            {
                var x = i - Before - (double)phase / Phases;
                var sinc = x == 0 ? 1 : Math.Sin(Math.PI * x * Cutoff) / (Math.PI * x * Cutoff);
                var window = .42 + .5 * Math.Cos(Math.PI * x / (Points / 2)) + .08 * Math.Cos(2 * Math.PI * x / (Points / 2));
                row[i] = sinc * Math.Max(0, window);
            }

            var sum = row.Sum() * 32768;
            for (var i = 0; i < Points; i++)
                kernel[phase * Points + i] = (float)(row[i] / sum);
        }
        return kernel;
    }
}
