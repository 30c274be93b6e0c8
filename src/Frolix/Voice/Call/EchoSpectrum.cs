using System.Numerics;

namespace Frolix.Voice;

/// <summary>
/// Learns how loud the echo is at each pitch.
/// A voice has other pitches, so it is recognised long before it is much louder than the echo.
/// </summary>
/// <param name="maxDelay">The largest delay of an echo, in steps of 10 ms.</param>
sealed class EchoSpectrum(int maxDelay)
{
    /// <summary>Samples in a step of 10 ms.</summary>
    const int Step = 160;

    /// <summary>Samples that are analysed at a time.</summary>
    const int Window = 2 * Step;

    /// <summary>
    /// The sound from 200 to 6600 Hz is split into 16 bands of 400 Hz. Each band has 8 frequencies, 50 Hz apart.
    /// </summary>
    const int FirstBin = 4, BinsPerBand = 8, BandCount = 16;

    /// <summary>How many steps with an echo are needed to learn its pitches.</summary>
    const int LearningSteps = 100;

    /// <summary>How many steps with an echo are needed to learn its pitches again, after they have become uncertain.</summary>
    const int RelearningSteps = 30;

    /// <summary>Decibels. The level of silence.</summary>
    const float SilenceLevel = -100;

    /// <summary>Decibels. Nothing is learned from fainter sound.</summary>
    const float FaintLevel = -70;

    /// <summary>By how many decibels an echo fades in the room in each step.</summary>
    const float EchoDecayDecibels = 1.2f;

    /// <summary>By how many decibels the level of the background noise can increase in each step.</summary>
    const float NoiseGrowth = .015f;

    /// <summary>By how many decibels the background noise varies.</summary>
    const float NoiseMargin = 3;

    /// <summary>The fraction of a difference that is learned in each step, until the pitches are known and afterwards.</summary>
    const float FirstLearningFraction = .06f, LaterLearningFraction = .02f;

    static readonly float[][] waves = MakeWaves();

    readonly float[] recordedWindow = new float[Window], playedWindow = new float[Window];
    readonly float[] recordedLevels = new float[BandCount], noiseLevels = new float[BandCount], echoLevels = new float[BandCount];

    /// <summary>The levels of the played sound in each step, newest first.</summary>
    readonly float[] playedLevels = [.. Enumerable.Repeat(SilenceLevel, maxDelay * BandCount)];

    float levelOverEcho;
    int learnedSteps;

    /// <summary>
    /// By how many decibels the recorded sound exceeds the echo, on average over all pitches.
    /// 0 while the echo is unknown.
    /// </summary>
    public float LevelOverEcho => learnedSteps > LearningSteps ? levelOverEcho : 0;

    /// <summary>Learns the echo again, because it has another delay now.</summary>
    /// <param name="level">The echo's level in decibels. 0 is as loud as the played sound.</param>
    public void Restart(float level)
    {
        learnedSteps = 0;
        Array.Fill(echoLevels, level);
    }

    /// <summary>The echo may have changed, so it counts as unknown until it was recognised some more times.</summary>
    public void Doubt() => learnedSteps = Math.Min(learnedSteps, LearningSteps - RelearningSteps);

    /// <param name="delay">How many steps ago the echo was played.</param>
    /// <param name="isEcho">Whether the recorded sound certainly contains an echo.</param>
    public void Compare(ReadOnlySpan<float> microphone, ReadOnlySpan<float> speaker, int delay, bool isEcho)
    {
        Array.Copy(playedLevels, 0, playedLevels, BandCount, playedLevels.Length - BandCount);
        Analyse(playedWindow, speaker, playedLevels);
        Analyse(recordedWindow, microphone, recordedLevels);

        var sum = 0f;
        for (var i = 0; i < BandCount; i++)
        {
            playedLevels[i] = Math.Max(playedLevels[i], playedLevels[BandCount + i] - EchoDecayDecibels);
            noiseLevels[i] = Math.Min(recordedLevels[i], noiseLevels[i] + NoiseGrowth);

            var delayedLevel = SilenceLevel;
            for (var step = Math.Max(delay - 1, 0); step <= Math.Min(delay + 1, maxDelay - 1); step++)
                delayedLevel = Math.Max(delayedLevel, playedLevels[step * BandCount + i]);

            var excess = recordedLevels[i] - Math.Max(delayedLevel + echoLevels[i], noiseLevels[i] + NoiseMargin);
            sum += Math.Clamp(excess, -10, 20);
            if (isEcho && delayedLevel > FaintLevel)
            {
                var fraction = learnedSteps < LearningSteps ? FirstLearningFraction : LaterLearningFraction;
                echoLevels[i] += Math.Clamp(excess, -5, 5) * fraction;
            }
        }
        learnedSteps += isEcho ? 1 : 0;
        levelOverEcho = (levelOverEcho + sum / BandCount) / 2;
    }

    /// <summary>Adds a step to a window, and measures the level of each band in decibels.</summary>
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

    /// <summary>Two waves of each frequency, a quarter of a period apart, in a Hann window.</summary>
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

    /// <summary>Both must have the same length, a multiple of 8.</summary>
    public static float Dot(ReadOnlySpan<float> a, ReadOnlySpan<float> b)
    {
        var sum = Vector<float>.Zero;
        for (var i = 0; i < a.Length; i += Vector<float>.Count)
            sum += new Vector<float>(a[i..]) * new Vector<float>(b[i..]);
        return Vector.Sum(sum);
    }
}
