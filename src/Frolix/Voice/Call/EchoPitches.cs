using System.Numerics;

namespace Frolix.Voice;

/// <summary>
/// Learns how loud the loudspeakers are heard at each pitch,
/// and so tells a voice that speaks over them long before it is much louder: it has other pitches.
/// </summary>
/// <param name="longest">For how many steps of 10 ms an echo may be on its way.</param>
sealed class EchoPitches(int longest)
{
    /// <summary>Samples in a step, and in the two that are looked at.</summary>
    const int Step = 160, Window = 2 * Step;

    /// <summary>From 200 to 6600 Hz in groups of 400: waves of 50 Hz more each, and the groups.</summary>
    const int Lowest = 4, Wide = 8, Groups = 16;

    /// <summary>Steps with an echo after which it is known, at first and after a doubt.</summary>
    const int Enough = 100, Again = 30;

    /// <summary>
    /// Decibels: nothing; what is too faint to learn from; by which a room's echo fades in a step;
    /// by which noise may grow in one and is unsteady.
    /// </summary>
    const float Nothing = -100, Faint = -70, Fading = 1.2f, Growth = .015f, Unsteady = 3;

    /// <summary>The part of a difference that is learned at once, at first and later.</summary>
    const float First = .06f, Later = .02f;

    static readonly float[][] waves = MakeWaves();

    readonly float[] hearing = new float[Window], playing = new float[Window];
    readonly float[] heard = new float[Groups], noise = new float[Groups], level = new float[Groups];

    /// <summary>What was played in each step, the newest first.</summary>
    readonly float[] played = [.. Enumerable.Repeat(Nothing, longest * Groups)];

    float over;
    int learned;

    /// <summary>
    /// The decibels by which the microphone hears more than the echo, on average over all pitches;
    /// 0 while the echo isn't known.
    /// </summary>
    public float Over => learned > Enough ? over : 0;

    /// <summary>The echo comes another way now.</summary>
    /// <param name="loudness">In decibels, that of what was played being 0.</param>
    public void Restart(float loudness)
    {
        learned = 0;
        Array.Fill(level, loudness);
    }

    /// <summary>It may come another way now, or the same as ever.</summary>
    public void Doubt() => learned = Math.Min(learned, Enough - Again);

    /// <param name="way">How many steps ago the echo was played.</param>
    /// <param name="isEcho">There certainly is one.</param>
    public void Compare(ReadOnlySpan<float> microphone, ReadOnlySpan<float> speaker, int way, bool isEcho)
    {
        Array.Copy(played, 0, played, Groups, played.Length - Groups);
        Analyse(playing, speaker, played);
        Analyse(hearing, microphone, heard);

        var sum = 0f;
        for (var i = 0; i < Groups; i++)
        {
            played[i] = Math.Max(played[i], played[Groups + i] - Fading);
            noise[i] = Math.Min(heard[i], noise[i] + Growth);

            var due = Nothing;
            for (var step = Math.Max(way - 1, 0); step <= Math.Min(way + 1, longest - 1); step++)
                due = Math.Max(due, played[step * Groups + i]);

            var more = heard[i] - Math.Max(due + level[i], noise[i] + Unsteady);
            sum += Math.Clamp(more, -10, 20);
            if (isEcho && due > Faint)
                level[i] += Math.Clamp(more, -5, 5) * (learned < Enough ? First : Later);
        }
        learned += isEcho ? 1 : 0;
        over = (over + sum / Groups) / 2;
    }

    /// <summary>Adds a step to a window, and measures its groups in decibels.</summary>
    static void Analyse(float[] window, ReadOnlySpan<float> sound, Span<float> groups)
    {
        Array.Copy(window, Step, window, 0, Step);
        sound.CopyTo(window.AsSpan(Step));
        for (var i = 0; i < Groups; i++)
        {
            var power = 1e-10f;
            foreach (var wave in waves.AsSpan(2 * Wide * i, 2 * Wide))
            {
                var part = Dot(window, wave);
                power += part * part;
            }
            groups[i] = 10 * MathF.Log10(power);
        }
    }

    /// <summary>Two of each frequency, a quarter apart, in a Hann window.</summary>
    static float[][] MakeWaves()
    {
        return [.. Enumerable.Range(0, 2 * Wide * Groups).Select(Wave)];

        static float[] Wave(int i) => [.. Enumerable.Range(0, Window).Select(at => Sample(i, at))];

        static float Sample(int i, int at)
        {
            var hann = MathF.Pow(MathF.Sin(MathF.PI * (at + .5f) / Window), 2);
            var wave = MathF.Sin(2 * MathF.PI * (Lowest + i / 2) * at / Window + i % 2 * MathF.PI / 2);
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
