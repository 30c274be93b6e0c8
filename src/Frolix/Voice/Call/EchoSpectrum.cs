using System.Numerics;

namespace Frolix.Voice;

/// <summary>
/// Learns how loud the loudspeakers are heard at each pitch,
/// and so tells a voice that speaks over them long before it is much louder: it has other pitches.
/// </summary>
/// <param name="maxDelay">For how many steps of 10 ms an echo may be on its way.</param>
sealed class EchoSpectrum(int maxDelay)
{
    /// <summary>Samples in a step, and in the two that are looked at.</summary>
    const int Step = 160, Window = 2 * Step;

    /// <summary>From 200 to 6600 Hz in groups of 400: waves of 50 Hz more each, and the groups.</summary>
    const int FirstBin = 4, BinsPerBand = 8, BandCount = 16;

    /// <summary>Steps with an echo after which it is known, at first and after a doubt.</summary>
    const int LearningSteps = 100, RelearningSteps = 30;

    /// <summary>
    /// Decibels: nothing; what is too faint to learn from; by which a room's echo fades in a step;
    /// by which noise may grow in one and is unsteady.
    /// </summary>
    const float SilenceLevel = -100, FaintLevel = -70, EchoDecayDecibels = 1.2f, NoiseGrowth = .015f, NoiseMargin = 3;

    /// <summary>The part of a difference that is learned at once, at first and later.</summary>
    const float First = .06f, Later = .02f;

    static readonly float[][] waves = MakeWaves();

    readonly float[] hearing = new float[Window], playing = new float[Window];
    readonly float[] heardLevels = new float[BandCount], noiseLevels = new float[BandCount], echoLevels = new float[BandCount];

    /// <summary>What was played in each step, the newest first.</summary>
    readonly float[] playedLevels = [.. Enumerable.Repeat(SilenceLevel, maxDelay * BandCount)];

    float levelOverEcho;
    int learnedSteps;

    /// <summary>
    /// The decibels by which the microphone hears more than the echo, on average over all pitches;
    /// 0 while the echo isn't known.
    /// </summary>
    public float LevelOverEcho => learnedSteps > LearningSteps ? levelOverEcho : 0;

    /// <summary>The echo comes another way now.</summary>
    /// <param name="level">In decibels, that of what was played being 0.</param>
    public void Restart(float level)
    {
        learnedSteps = 0;
        Array.Fill(echoLevels, level);
    }

    /// <summary>It may come another way now, or the same as ever.</summary>
    public void Doubt() => learnedSteps = Math.Min(learnedSteps, LearningSteps - RelearningSteps);

    /// <param name="delay">How many steps ago the echo was played.</param>
    /// <param name="isEcho">There certainly is one.</param>
    public void Compare(ReadOnlySpan<float> microphone, ReadOnlySpan<float> speaker, int delay, bool isEcho)
    {
        Array.Copy(playedLevels, 0, playedLevels, BandCount, playedLevels.Length - BandCount);
        Analyse(playing, speaker, playedLevels);
        Analyse(hearing, microphone, heardLevels);

        var sum = 0f;
        for (var i = 0; i < BandCount; i++)
        {
            playedLevels[i] = Math.Max(playedLevels[i], playedLevels[BandCount + i] - EchoDecayDecibels);
            noiseLevels[i] = Math.Min(heardLevels[i], noiseLevels[i] + NoiseGrowth);

            var due = SilenceLevel;
            for (var step = Math.Max(delay - 1, 0); step <= Math.Min(delay + 1, maxDelay - 1); step++)
                due = Math.Max(due, playedLevels[step * BandCount + i]);

            var more = heardLevels[i] - Math.Max(due + echoLevels[i], noiseLevels[i] + NoiseMargin);
            sum += Math.Clamp(more, -10, 20);
            if (isEcho && due > FaintLevel)
                echoLevels[i] += Math.Clamp(more, -5, 5) * (learnedSteps < LearningSteps ? First : Later);
        }
        learnedSteps += isEcho ? 1 : 0;
        levelOverEcho = (levelOverEcho + sum / BandCount) / 2;
    }

    /// <summary>Adds a step to a window, and measures its groups in decibels.</summary>
    static void Analyse(float[] window, ReadOnlySpan<float> sound, Span<float> levels)
    {
        Array.Copy(window, Step, window, 0, Step);
        sound.CopyTo(window.AsSpan(Step));
        for (var i = 0; i < BandCount; i++)
        {
            var power = 1e-10f;
            foreach (var wave in waves.AsSpan(2 * BinsPerBand * i, 2 * BinsPerBand))
            {
                var part = Dot(window, wave);
                power += part * part;
            }
            levels[i] = 10 * MathF.Log10(power);
        }
    }

    /// <summary>Two of each frequency, a quarter apart, in a Hann window.</summary>
    static float[][] MakeWaves()
    {
        return [.. Enumerable.Range(0, 2 * BinsPerBand * BandCount).Select(Wave)];

        static float[] Wave(int i) => [.. Enumerable.Range(0, Window).Select(at => Sample(i, at))];

        static float Sample(int i, int at)
        {
            var hann = MathF.Pow(MathF.Sin(MathF.PI * (at + .5f) / Window), 2);
            var wave = MathF.Sin(2 * MathF.PI * (FirstBin + i / 2) * at / Window + i % 2 * MathF.PI / 2);
            return hann * wave * 2 / Window;
        }
    }

    /// <summary>Both as long as each other, a multiple of 8.</summary>
    public static float Dot(ReadOnlySpan<float> a, ReadOnlySpan<float> b)
    {
        var sum = Vector<float>.Zero;
        for (var i = 0; i < a.Length; i += Vector<float>.Count)
            sum += new Vector<float>(a[i..]) * new Vector<float>(b[i..]);
        return Vector.Sum(sum);
    }
}
