namespace Frolix.Engine;

/// <summary>Interpolates between the samples of decoded sound, with a windowed sinc of 16 points.</summary>
static class Resampler
{
    const int Points = 16, PointsBefore = Points / 2 - 1;

    /// <summary>
    /// A multiple of 160 and 320, so that positions at the usual rates (44.1 and 22.05 kHz) match a phase exactly.
    /// </summary>
    const int Phases = 960;

    /// <summary>The highest frequency that passes, as a fraction of the clip's own highest frequency.</summary>
    const double Cutoff = .94;

    static readonly float[] Kernel = CreateKernel();

    /// <summary>Computes the samples at a position. False if this part is not decoded yet.</summary>
    public static bool TryRead(SoundClip.Samples samples, long position, bool loops, out float left, out float right)
    {
        left = right = 0;
        var currentFrame = (int)(position >> 32);
        var phase = (int)(((position & 0xffffffff) * Phases + (1L << 31)) >> 32);
        var firstFrame = currentFrame - PointsBefore;
        int frames = samples.Frames, readyFrames = samples.ReadyFrames;
        if (readyFrames < frames && firstFrame + Points > readyFrames)
            return false;

        var kernel = Kernel.AsSpan(phase * Points, Points);
        if (firstFrame >= 0 && firstFrame + Points <= frames)
        {
            var data = samples.Data.AsSpan(firstFrame * 2, Points * 2);
            for (var i = 0; i < kernel.Length; i++)
            {
                left += kernel[i] * data[i * 2];
                right += kernel[i] * data[i * 2 + 1];
            }
            return true;
        }

        for (var i = 0; i < kernel.Length; i++)
        {
            var frame = firstFrame + i;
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
    /// One row for each phase, and one for positions that round up to the next sample.
    /// The factors also convert 16-bit samples to the range from -1 to 1.
    /// </summary>
    static float[] CreateKernel()
    {
        var kernel = new float[(Phases + 1) * Points];
        var row = new double[Points];
        for (var phase = 0; phase <= Phases; phase++)
        {
            for (var i = 0; i < Points; i++)
            {
                var x = i - PointsBefore - (double)phase / Phases;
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
