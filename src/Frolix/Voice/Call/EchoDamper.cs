using System.Numerics;

namespace Frolix.Voice;

/// <summary>
/// Turns the microphone down while it hears nothing but the loudspeakers, on machines where nothing can take the echo out of it. How much
/// later and how loud it hears them is learnt all the time, from how the pitches of both rise and fall; what is clearly louder than that is
/// the user's own voice, and passes whole.
/// </summary>
sealed class EchoDamper
{
    /// <summary>Samples in the 10 ms that are judged at a time, for how many of these an echo may be on its way, and by how many it may be off.</summary>
    const int Step = 160, Longest = 170, Off = 2;

    /// <summary>Ranges of pitch that are compared, and the tones that are measured in each, 100 Hz apart from the lowest on.</summary>
    const int Bands = 16, Tones = 2, Lowest = 2;

    /// <summary>What is left of the sound while it is turned down; what is left of a room's echo after each step.</summary>
    const float Down = .03f, Fading = .82f;

    /// <summary>
    /// Decibels by which a voice is louder than the echo, when the echo's way is known and when not, and by which it is louder than any: so the
    /// own voice that comes back from a friend's room doesn't silence itself. And by how many the echo's loudness is learnt in a step.
    /// </summary>
    const float Clear = 10, ClearAnyway = 15, Loudest = 10, Learning = .15f;

    /// <summary>Steps for which a voice must be heard: a single one may be the room.</summary>
    const int Sure = 3;

    /// <summary>
    /// From 0 to 1: how alike microphone and speakers must be for the way to be known; which part of the best likeness makes another way
    /// possible too, as after a jump; and how much each step counts.
    /// </summary>
    const float Alike = .35f, Possible = .7f, Counts = .03f;

    /// <summary>Mean squares of what can't be heard, of what nobody minds as an echo, and of what is loud enough to learn from.</summary>
    const float Silence = 1e-7f, Faint = 1e-7f, Loud = 1e-5f, LoudHeard = 3e-6f;

    static readonly float[] waves = MakeWaves();

    /// <summary>Of the last steps, the newest first: what was played, how its pitches rose and fell, and how alike the microphone is that much later.</summary>
    readonly float[] played = new float[Longest], moves = new float[Longest * Bands], likeness = new float[Longest];

    readonly float[] meanPlayed = new float[Bands], meanHeard = new float[Bands], move = new float[Bands];
    float echo, loudness, gain = 1;
    int voiced;

    /// <param name="microphone">As long as the other, in steps of 10 ms.</param>
    /// <param name="speaker">What was played meanwhile, or before.</param>
    public void Process(Span<float> microphone, ReadOnlySpan<float> speaker)
    {
        for (var at = 0; at < microphone.Length; at += Step)
        {
            var heard = microphone.Slice(at, Step);
            voiced = IsVoice(heard, speaker.Slice(at, Step)) ? voiced + 1 : 0;
            var wanted = voiced >= Sure ? 1 : Down;
            foreach (ref var sample in heard)
            {
                gain += (wanted - gain) * (wanted > gain ? .05f : .005f);
                sample *= gain;
            }
        }
    }

    bool IsVoice(ReadOnlySpan<float> microphone, ReadOnlySpan<float> speaker)
    {
        Array.Copy(played, 0, played, 1, Longest - 1);
        Array.Copy(moves, 0, moves, Bands, (Longest - 1) * Bands);
        played[0] = Power(speaker);
        Move(speaker, meanPlayed, moves);
        Move(microphone, meanHeard, move);
        var heard = Power(microphone);
        if (heard > LoudHeard)
            Compare();
        var best = likeness.Max();
        var isKnown = best > Alike;
        var loudest = 0f;
        for (var i = 0; i < Longest; i++)
            if (!isKnown || likeness[i] > best * Possible)
                for (var near = Math.Max(0, i - Off); near <= Math.Min(Longest - 1, i + Off); near++)
                    loudest = Math.Max(loudest, played[near]);
        echo = Math.Max(loudest, echo * Fading);
        var over = Decibels(heard) - Decibels(echo);
        // Up and down in equal steps leads to the middle, whatever the user says in between.
        if (loudest > Loud)
            loudness += over > loudness ? Learning : -Learning;
        return echo < Faint || over > Math.Min(Loudest, loudness + (isKnown ? Clear : ClearAnyway));
    }

    /// <summary>A way is judged only while its echo is due: so it isn't forgotten while the user answers.</summary>
    void Compare()
    {
        var size = Dot(move, move);
        for (var i = 0; i < Longest; i++)
            if (played[i] > Loud)
            {
                var then = moves.AsSpan(i * Bands, Bands);
                likeness[i] += (Dot(move, then) / (MathF.Sqrt(size * Dot(then, then)) + 1) - likeness[i]) * Counts;
            }
    }

    /// <summary>By how many decibels each range of pitch is louder than usual.</summary>
    static void Move(ReadOnlySpan<float> sound, float[] means, Span<float> moves)
    {
        for (var band = 0; band < Bands; band++)
        {
            var power = 0f;
            for (var wave = 0; wave < 2 * Tones; wave++)
                power += MathF.Pow(Dot(sound, waves.AsSpan((band * 2 * Tones + wave) * Step, Step)) / Step, 2);
            moves[band] = Decibels(power) - means[band];
            means[band] += moves[band] * .05f;
        }
    }

    static float[] MakeWaves()
    {
        var waves = new float[Bands * Tones * 2 * Step];
        for (var tone = 0; tone < Bands * Tones; tone++)
            for (var i = 0; i < Step; i++)
                (waves[2 * tone * Step + i], waves[(2 * tone + 1) * Step + i]) = MathF.SinCos(2 * MathF.PI * (tone + Lowest) * i / Step);
        return waves;
    }

    static float Power(ReadOnlySpan<float> sound) => Dot(sound, sound) / sound.Length;

    /// <summary>Both as long as each other, a multiple of 16.</summary>
    static float Dot(ReadOnlySpan<float> a, ReadOnlySpan<float> b)
    {
        var sum = Vector<float>.Zero;
        for (var i = 0; i < a.Length; i += Vector<float>.Count)
            sum += new Vector<float>(a[i..]) * new Vector<float>(b[i..]);
        return Vector.Sum(sum);
    }

    static float Decibels(float power) => 10 * MathF.Log10(power + Silence);
}
