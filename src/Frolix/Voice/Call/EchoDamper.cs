using static Frolix.Voice.EchoSpectrum;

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
    const int Step = 160, ThinFactor = 4, ThinStep = Step / ThinFactor;

    /// <summary>
    /// For how many steps an echo may be on its way, for how many it is while that isn't known,
    /// and by how many it may be off.
    /// </summary>
    const int MaxDelay = 320, UnknownDelay = 60, DelayTolerance = 2;

    /// <summary>What is left of the sound while it is turned down; what is left of a room's echo after each step.</summary>
    const float DampedGain = .03f, EchoDecay = .82f;

    /// <summary>
    /// From 0 to 1: how much of what was compared counts after each step; how alike the sounds are when it is an echo, and
    /// when it is one that comes sooner or later than before.
    /// </summary>
    const float Memory = .95f, MinLikeness = .4f, MinLikenessAtNewDelay = .5f;

    /// <summary>The steps that count in the end. Reckoned from the first one on, so that few can't prove anything.</summary>
    const float TotalWeight = 1 / (1 - Memory);

    /// <summary>
    /// Decibels by which a voice is louder than the echo, by which it is on average over all pitches,
    /// and by which what is heard instead of an echo is fainter.
    /// By how many the echo's level sinks at most in a step with an echo, and in one without.
    /// </summary>
    const float Clear = 12, ClearPitches = 7, MissingMargin = 15, LevelDropWithEcho = .02f, LevelDropWithoutEcho = .3f;

    /// <summary>
    /// Steps for which a voice must be heard, and for which it then goes on; for which an echo must fail to come: fewer may
    /// be the room. After so many more there is none at all, as with headphones, if so many of them were silent in a row:
    /// sound that stutters never is for so long.
    /// </summary>
    const int ConfirmationSteps = 3, VoiceHoldSteps = 6, MissingSteps = 12, NoEchoSteps = 300, NoEchoStepsInRow = 30;

    /// <summary>Mean squares of what nobody minds as an echo, and of what is loud enough to learn from.</summary>
    const float FaintPower = 1e-7f, MinPlayedPower = 1e-5f, MinHeardPower = 3e-6f;

    /// <summary>How loud each step was that was played, the newest first.</summary>
    readonly float[] playedPower = new float[MaxDelay];

    /// <summary>Thinned sound, the newest last.</summary>
    readonly float[] played = new float[(MaxDelay + 1) * ThinStep], heard = new float[ThinStep];

    /// <summary>
    /// For each way that an echo may take, in thinned samples: how alike both sounds were of late,
    /// and how much was played then.
    /// </summary>
    readonly float[] likeness = new float[MaxDelay * ThinStep], size = new float[MaxDelay * ThinStep];

    readonly EchoSpectrum spectrum = new(MaxDelay);

    float comparedWeight = TotalWeight;
    float gain = 1;
    float lastPlayed, lastHeard, echoSourcePower;

    /// <summary>The echo's way in steps, and its loudness in decibels, that of what was played being 0.</summary>
    int delay = UnknownDelay;
    float echoLevel = -5;
    int missedSinceEcho = NoEchoSteps;
    int voiceSteps, voiceHold, missedInRow;

    /// <summary>The microphone doesn't hear the loudspeakers at all.</summary>
    bool hasNoEcho;

    /// <param name="microphone">As long as the other, in steps of 10 ms.</param>
    /// <param name="speaker">What was played meanwhile, or before.</param>
    public void Process(Span<float> microphone, ReadOnlySpan<float> speaker)
    {
        for (var at = 0; at < microphone.Length; at += Step)
        {
            var sound = microphone.Slice(at, Step);
            voiceSteps = IsVoice(sound, speaker.Slice(at, Step)) ? voiceSteps + 1 : 0;
            // Silence ends with the first sound that is played.
            voiceHold = echoSourcePower < FaintPower ? 1
                : voiceSteps >= ConfirmationSteps ? VoiceHoldSteps
                : voiceHold - 1;

            var wanted = voiceHold > 0 ? 1 : DampedGain;
            foreach (ref var sample in sound)
            {
                gain += (wanted - gain) * (wanted > gain ? .05f : .005f);
                sample *= gain;
            }
        }
    }

    bool IsVoice(ReadOnlySpan<float> microphone, ReadOnlySpan<float> speaker)
    {
        Array.Copy(playedPower, 0, playedPower, 1, MaxDelay - 1);
        Array.Copy(played, ThinStep, played, 0, MaxDelay * ThinStep);
        playedPower[0] = Power(speaker);
        ThinOut(speaker, played.AsSpan(MaxDelay * ThinStep), ref lastPlayed);
        ThinOut(microphone, heard, ref lastHeard);

        var now = Power(microphone);
        var isEcho = now > MinHeardPower && LoudestPlayedBetween(0, MaxDelay) > MinPlayedPower && RecogniseEcho();
        spectrum.Compare(microphone, speaker, delay, isEcho);

        // The way may have become shorter: so what was played since is due too.
        echoSourcePower = Math.Max(LoudestPlayedBetween(0, delay + DelayTolerance), echoSourcePower * EchoDecay);
        // With an unknown way nothing can be missed but what would come at once.
        var expected = delay != UnknownDelay ? delay : 0;
        if (LoudestPlayedBetween(expected - DelayTolerance, expected + DelayTolerance) is > MinPlayedPower and var due && !isEcho)
            CountMissingEcho(Decibels(now) - Decibels(due));
        return echoSourcePower < FaintPower || Decibels(now) - Decibels(echoSourcePower) > echoLevel + Clear || spectrum.LevelOverEcho > ClearPitches;
    }

    /// <summary>Whether the last moments were an echo; then its way and its level are known, whatever the user says meanwhile.</summary>
    bool RecogniseEcho()
    {
        // Each moment counts as much as any other, however loud.
        var weight = 1 / (Dot(heard, heard) + FaintPower);
        comparedWeight = comparedWeight * Memory + 1;

        var best = 0f;
        var at = 0;
        for (var i = 0; i < likeness.Length; i++)
        {
            var then = played.AsSpan(played.Length - ThinStep - i, ThinStep);
            likeness[i] = likeness[i] * Memory + Dot(heard, then) * weight;
            size[i] = size[i] * Memory + Dot(then, then) * weight;
            var match = likeness[i] * likeness[i] / (size[i] + FaintPower * weight);
            if (match > best)
            {
                best = match;
                at = i;
            }
        }

        var limit = Math.Abs(at / ThinStep - delay) <= DelayTolerance ? MinLikeness : MinLikenessAtNewDelay;
        if (best < limit * limit * comparedWeight)
            return false;

        var loudness = 2 * Decibels(MathF.Abs(likeness[at] / size[at]));
        if (Math.Abs(at / ThinStep - delay) > DelayTolerance)
            spectrum.Restart(loudness);
        delay = at / ThinStep;
        // Sound that stutters is less alike, and so seems fainter.
        echoLevel = missedSinceEcho < NoEchoSteps ? Math.Max(echoLevel - LevelDropWithEcho, loudness) : loudness;
        missedInRow = missedSinceEcho = 0;
        hasNoEcho = false;
        return true;
    }

    /// <summary>An echo that is due and doesn't come was held up, or there is none, as with headphones.</summary>
    void CountMissingEcho(float difference)
    {
        missedInRow = difference < echoLevel - MissingMargin ? missedInRow + 1 : 0;
        if (missedInRow == ConfirmationSteps)
            spectrum.Doubt();
        if (missedInRow == MissingSteps)
        {
            delay = UnknownDelay;
            Array.Clear(likeness);
            Array.Clear(size);
            comparedWeight = TotalWeight;
        }
        hasNoEcho |= ++missedSinceEcho > NoEchoSteps && missedInRow > NoEchoStepsInRow;
        if (hasNoEcho && difference < echoLevel)
            echoLevel -= LevelDropWithoutEcho;
    }

    float LoudestPlayedBetween(int from, int to)
    {
        var loudest = 0f;
        foreach (var power in playedPower.AsSpan()[Math.Max(from, 0)..Math.Min(to + 1, MaxDelay)])
            loudest = Math.Max(loudest, power);
        return loudest;
    }

    /// <summary>Also takes out what is low, which is alike in all voices.</summary>
    static void ThinOut(ReadOnlySpan<float> sound, Span<float> thin, ref float last)
    {
        for (var i = 0; i < thin.Length; i++)
        {
            var sum = 0f;
            foreach (var sample in sound.Slice(i * ThinFactor, ThinFactor))
                sum += sample;
            thin[i] = sum - last;
            last = sum;
        }
    }

    static float Power(ReadOnlySpan<float> sound) => Dot(sound, sound) / sound.Length;

    static float Decibels(float power) => 10 * MathF.Log10(power + 1e-7f);
}
