using static Frolix.Voice.EchoPitches;

namespace Frolix.Voice;

/// <summary>
/// Turns the microphone down while it hears nothing but the loudspeakers, on machines where nothing can take the echo out of
/// it. It knows an echo by its waveform, and so how late it comes and how loud. Until then, and when one fails to come in
/// time, all that was played of late may still come. What is clearly more than the echo is the user's own voice, and passes
/// whole. What each number decides, and how to judge a change, says docs/echo.md.
/// </summary>
sealed class EchoDamper
{
    /// <summary>Samples in the 10 ms that are judged at a time, how many of them are compared as one, and how many that makes.</summary>
    const int Step = 160, Thin = 4, Few = Step / Thin;

    /// <summary>
    /// For how many steps an echo may be on its way, for how many it is while that isn't known,
    /// and by how many it may be off.
    /// </summary>
    const int Longest = 320, Unknown = 60, Off = 2;

    /// <summary>What is left of the sound while it is turned down; what is left of a room's echo after each step.</summary>
    const float Down = .03f, Fading = .82f;

    /// <summary>
    /// From 0 to 1: how much of what was compared counts after each step; how alike the sounds are when it is an echo, and
    /// when it is one that comes sooner or later than before.
    /// </summary>
    const float Memory = .95f, Alike = .4f, AlikeElsewhere = .5f;

    /// <summary>The steps that count in the end. Reckoned from the first one on, so that few can't prove anything.</summary>
    const float Whole = 1 / (1 - Memory);

    /// <summary>
    /// Decibels by which a voice is louder than the echo, by which it is on average over all pitches,
    /// and by which what is heard instead of an echo is fainter.
    /// By how many the echo's level sinks at most in a step with an echo, and in one without.
    /// </summary>
    const float Clear = 12, ClearPitches = 7, Absent = 15, Settling = .02f, Sinking = .3f;

    /// <summary>
    /// Steps for which a voice must be heard, and for which it then goes on; for which an echo must fail to come: fewer may
    /// be the room. After so many more there is none at all, as with headphones, if so many of them were silent in a row:
    /// sound that stutters never is for so long.
    /// </summary>
    const int Sure = 3, Lasting = 6, Missing = 12, Never = 300, Silent = 30;

    /// <summary>Mean squares of what nobody minds as an echo, and of what is loud enough to learn from.</summary>
    const float Faint = 1e-7f, Loud = 1e-5f, LoudHeard = 3e-6f;

    /// <summary>How loud each step was that was played, the newest first.</summary>
    readonly float[] loudness = new float[Longest];

    /// <summary>Thinned sound, the newest last.</summary>
    readonly float[] played = new float[(Longest + 1) * Few], heard = new float[Few];

    /// <summary>
    /// For each way that an echo may take, in thinned samples: how alike both sounds were of late,
    /// and how much was played then.
    /// </summary>
    readonly float[] likeness = new float[Longest * Few], size = new float[Longest * Few];

    readonly EchoPitches pitches = new(Longest);

    float compared = Whole;
    float gain = 1;
    float lastPlayed, lastHeard, echo;

    /// <summary>The echo's way in steps, and its loudness in decibels, that of what was played being 0.</summary>
    int way = Unknown;
    float level = -5;
    int missed = Never;
    int voiced, lasting, missing;

    /// <summary>The microphone doesn't hear the loudspeakers at all.</summary>
    bool isNone;

    /// <param name="microphone">As long as the other, in steps of 10 ms.</param>
    /// <param name="speaker">What was played meanwhile, or before.</param>
    public void Process(Span<float> microphone, ReadOnlySpan<float> speaker)
    {
        for (var at = 0; at < microphone.Length; at += Step)
        {
            var sound = microphone.Slice(at, Step);
            voiced = IsVoice(sound, speaker.Slice(at, Step)) ? voiced + 1 : 0;
            // Silence ends with the first sound that is played.
            lasting = echo < Faint ? 1
                : voiced >= Sure ? Lasting
                : lasting - 1;

            var wanted = lasting > 0 ? 1 : Down;
            foreach (ref var sample in sound)
            {
                gain += (wanted - gain) * (wanted > gain ? .05f : .005f);
                sample *= gain;
            }
        }
    }

    bool IsVoice(ReadOnlySpan<float> microphone, ReadOnlySpan<float> speaker)
    {
        Array.Copy(loudness, 0, loudness, 1, Longest - 1);
        Array.Copy(played, Few, played, 0, Longest * Few);
        loudness[0] = Power(speaker);
        ThinOut(speaker, played.AsSpan(Longest * Few), ref lastPlayed);
        ThinOut(microphone, heard, ref lastHeard);

        var now = Power(microphone);
        var isEcho = now > LoudHeard && Loudest(0, Longest) > Loud && Recognise();
        pitches.Compare(microphone, speaker, way, isEcho);

        // The way may have become shorter: so what was played since is due too.
        echo = Math.Max(Loudest(0, way + Off), echo * Fading);
        // With an unknown way nothing can be missed but what would come at once.
        var expected = way != Unknown ? way : 0;
        if (Loudest(expected - Off, expected + Off) is > Loud and var due && !isEcho)
            Miss(Decibels(now) - Decibels(due));
        return echo < Faint || Decibels(now) - Decibels(echo) > level + Clear || pitches.Over > ClearPitches;
    }

    /// <summary>Whether the last moments were an echo; then its way and its level are known, whatever the user says meanwhile.</summary>
    bool Recognise()
    {
        // Each moment counts as much as any other, however loud.
        var weight = 1 / (Dot(heard, heard) + Faint);
        compared = compared * Memory + 1;

        var best = 0f;
        var at = 0;
        for (var i = 0; i < likeness.Length; i++)
        {
            var then = played.AsSpan(played.Length - Few - i, Few);
            likeness[i] = likeness[i] * Memory + Dot(heard, then) * weight;
            size[i] = size[i] * Memory + Dot(then, then) * weight;
            var match = likeness[i] * likeness[i] / (size[i] + Faint * weight);
            if (match > best)
            {
                best = match;
                at = i;
            }
        }

        var limit = Math.Abs(at / Few - way) <= Off ? Alike : AlikeElsewhere;
        if (best < limit * limit * compared)
            return false;

        var loudness = 2 * Decibels(MathF.Abs(likeness[at] / size[at]));
        if (Math.Abs(at / Few - way) > Off)
            pitches.Restart(loudness);
        way = at / Few;
        // Sound that stutters is less alike, and so seems fainter.
        level = missed < Never ? Math.Max(level - Settling, loudness) : loudness;
        missing = missed = 0;
        isNone = false;
        return true;
    }

    /// <summary>An echo that is due and doesn't come was held up, or there is none, as with headphones.</summary>
    void Miss(float over)
    {
        missing = over < level - Absent ? missing + 1 : 0;
        if (missing == Sure)
            pitches.Doubt();
        if (missing == Missing)
        {
            way = Unknown;
            Array.Clear(likeness);
            Array.Clear(size);
            compared = Whole;
        }
        isNone |= ++missed > Never && missing > Silent;
        if (isNone && over < level)
            level -= Sinking;
    }

    float Loudest(int from, int to)
    {
        var most = 0f;
        foreach (var power in loudness.AsSpan()[Math.Max(from, 0)..Math.Min(to + 1, Longest)])
            most = Math.Max(most, power);
        return most;
    }

    /// <summary>Also takes out what is low, which is alike in all voices.</summary>
    static void ThinOut(ReadOnlySpan<float> sound, Span<float> thin, ref float last)
    {
        for (var i = 0; i < thin.Length; i++)
        {
            var sum = 0f;
            foreach (var sample in sound.Slice(i * Thin, Thin))
                sum += sample;
            thin[i] = sum - last;
            last = sum;
        }
    }

    static float Power(ReadOnlySpan<float> sound) => Dot(sound, sound) / sound.Length;

    static float Decibels(float power) => 10 * MathF.Log10(power + 1e-7f);
}
