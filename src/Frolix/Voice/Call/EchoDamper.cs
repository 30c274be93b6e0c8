using static Frolix.Voice.EchoSpectrum;

namespace Frolix.Voice;

/// <summary>
/// Turns the microphone down while it records only the loudspeakers,
/// on computers where <see cref="EchoCanceller"/> has no library. An echo is recognised by its waveform,
/// which also shows its delay and loudness. While these are unknown, any sound that was recently played may be an echo.
/// Sound that is clearly louder than the echo is the user's voice, and isn't changed.
/// docs/echo.md describes the numbers, and how to test a change.
/// </summary>
sealed class EchoDamper
{
    /// <summary>Samples in a step of 10 ms.</summary>
    const int Step = 160;

    /// <summary>How many samples are added up to one thinned sample. Waveforms are compared in thinned samples.</summary>
    const int ThinFactor = 4;

    /// <summary>Thinned samples in a step.</summary>
    const int ThinStep = Step / ThinFactor;

    /// <summary>The largest delay at which an echo is recognised, in steps.</summary>
    const int MaxDelay = 320;

    /// <summary>The assumed delay while the real one isn't known, in steps.</summary>
    const int UnknownDelay = 60;

    /// <summary>How much the delay of an echo may vary, in steps.</summary>
    const int DelayTolerance = 2;

    /// <summary>The gain of the microphone while it is turned down.</summary>
    const float DampedGain = .03f;

    /// <summary>The fraction of an echo's power that is left in the room after each step.</summary>
    const float EchoDecay = .82f;

    /// <summary>The fraction of its weight that an earlier comparison keeps after each new one.</summary>
    const float KeptWeightFraction = .95f;

    /// <summary>How similar the waveforms must be for an echo at the known delay: 0 is not at all, 1 the same.</summary>
    const float MinLikeness = .4f;

    /// <summary>How similar the waveforms must be for an echo at another delay than before.</summary>
    const float MinLikenessAtNewDelay = .5f;

    /// <summary>
    /// The total weight of many comparisons. It is assumed from the start, so that a few similar steps don't count as an echo.
    /// </summary>
    const float TotalWeight = 1 / (1 - KeptWeightFraction);

    /// <summary>Decibels by which sound must exceed the echo to count as a voice.</summary>
    const float VoiceMargin = 12;

    /// <summary>Decibels by which sound must exceed the echo, on average over all pitches, to count as a voice.</summary>
    const float VoicePitchMargin = 7;

    /// <summary>
    /// Decibels by which the recorded sound must be fainter than the expected echo, so that the echo counts as missing.
    /// </summary>
    const float MissingMargin = 15;

    /// <summary>By how many decibels the echo's level can decrease in a step with an echo.</summary>
    const float LevelDropWithEcho = .02f;

    /// <summary>By how many decibels the echo's level decreases in each step while there seems to be no echo at all.</summary>
    const float LevelDropWithoutEcho = .3f;

    /// <summary>
    /// How many steps in a row prove a voice.
    /// After as many steps in a row without the expected echo, its pitches count as uncertain.
    /// </summary>
    const int ConfirmationSteps = 3;

    /// <summary>For how many steps the microphone stays on after a voice.</summary>
    const int VoiceHoldSteps = 6;

    /// <summary>How many steps in a row must lack the expected echo before its delay counts as unknown.</summary>
    const int MissingSteps = 12;

    /// <summary>
    /// How many steps must lack the expected echo before there seems to be no echo at all, for example with headphones.
    /// </summary>
    const int NoEchoSteps = 300;

    /// <summary>
    /// How many of these steps must follow each other directly. Speakers that stutter never pause for so long.
    /// </summary>
    const int NoEchoStepsInRow = 30;

    /// <summary>The mean square of sound that is too faint to disturb as an echo.</summary>
    const float FaintPower = 1e-7f;

    /// <summary>Played and recorded sound are only compared if their mean squares are higher than these.</summary>
    const float MinPlayedPower = 1e-5f, MinRecordedPower = 3e-6f;

    /// <summary>The power of the played sound in each step, newest first.</summary>
    readonly float[] playedPower = new float[MaxDelay];

    /// <summary>Thinned sound, newest last.</summary>
    readonly float[] played = new float[(MaxDelay + 1) * ThinStep], recorded = new float[ThinStep];

    /// <summary>For each delay in thinned samples: how similar the recorded sound recently was to the played sound.</summary>
    readonly float[] likeness = new float[MaxDelay * ThinStep];

    /// <summary>For each delay in thinned samples: the power of the played sound in these comparisons.</summary>
    readonly float[] comparedPower = new float[MaxDelay * ThinStep];

    readonly EchoSpectrum spectrum = new(MaxDelay);

    float comparedWeight = TotalWeight;
    float gain = 1;
    float lastPlayed, lastRecorded, echoSourcePower;

    /// <summary>How many steps after the speakers the microphone records the echo.</summary>
    int delay = UnknownDelay;

    /// <summary>The echo's loudness in decibels. 0 is as loud as the played sound.</summary>
    float echoLevel = -5;
    int missedSinceEcho = NoEchoSteps;
    int voiceSteps, voiceHold, consecutiveMissingSteps;

    /// <summary>Whether the microphone doesn't record the loudspeakers at all.</summary>
    bool hasNoEcho;

    /// <param name="microphone">The recorded sound, in steps of 10 ms. The echo is turned down in it.</param>
    /// <param name="speaker">The sound that was played at the same time or earlier. It has the same length.</param>
    public void Process(Span<float> microphone, ReadOnlySpan<float> speaker)
    {
        for (var at = 0; at < microphone.Length; at += Step)
        {
            var sound = microphone.Slice(at, Step);
            voiceSteps = IsVoice(sound, speaker.Slice(at, Step)) ? voiceSteps + 1 : 0;
            // In silence, the microphone stays on until the next sound is played.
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
        ThinOut(microphone, recorded, ref lastRecorded);

        var recordedPower = Power(microphone);
        var isEcho = recordedPower > MinRecordedPower && LoudestPlayedBetween(0, MaxDelay) > MinPlayedPower && RecogniseEcho();
        spectrum.Compare(microphone, speaker, delay, isEcho);

        // The delay may have become shorter, so newer sound may be an echo too.
        echoSourcePower = Math.Max(LoudestPlayedBetween(0, delay + DelayTolerance), echoSourcePower * EchoDecay);
        // While the delay is unknown, an echo is expected without any delay.
        var expected = delay != UnknownDelay ? delay : 0;
        var expectedPower = LoudestPlayedBetween(expected - DelayTolerance, expected + DelayTolerance);
        if (expectedPower > MinPlayedPower && !isEcho)
            CountMissingEcho(Decibels(recordedPower) - Decibels(expectedPower));
        return echoSourcePower < FaintPower
            || Decibels(recordedPower) - Decibels(echoSourcePower) > echoLevel + VoiceMargin
            || spectrum.LevelOverEcho > VoicePitchMargin;
    }

    /// <summary>Whether the last steps were an echo. If so, updates its delay and level, even while the user speaks.</summary>
    bool RecogniseEcho()
    {
        // All steps have the same weight, however loud they are.
        var weight = 1 / (Dot(recorded, recorded) + FaintPower);
        comparedWeight = comparedWeight * KeptWeightFraction + 1;

        var bestMatch = 0f;
        var bestDelay = 0;
        for (var i = 0; i < likeness.Length; i++)
        {
            var delayedSound = played.AsSpan(played.Length - ThinStep - i, ThinStep);
            likeness[i] = likeness[i] * KeptWeightFraction + Dot(recorded, delayedSound) * weight;
            comparedPower[i] = comparedPower[i] * KeptWeightFraction + Dot(delayedSound, delayedSound) * weight;
            var match = likeness[i] * likeness[i] / (comparedPower[i] + FaintPower * weight);
            if (match > bestMatch)
            {
                bestMatch = match;
                bestDelay = i;
            }
        }

        var limit = Math.Abs(bestDelay / ThinStep - delay) <= DelayTolerance ? MinLikeness : MinLikenessAtNewDelay;
        if (bestMatch < limit * limit * comparedWeight)
            return false;

        var loudness = 2 * Decibels(MathF.Abs(likeness[bestDelay] / comparedPower[bestDelay]));
        if (Math.Abs(bestDelay / ThinStep - delay) > DelayTolerance)
            spectrum.Restart(loudness);
        delay = bestDelay / ThinStep;
        // Sound with interruptions is less similar, so its echo seems fainter than it is.
        echoLevel = missedSinceEcho < NoEchoSteps ? Math.Max(echoLevel - LevelDropWithEcho, loudness) : loudness;
        consecutiveMissingSteps = missedSinceEcho = 0;
        hasNoEcho = false;
        return true;
    }

    /// <summary>
    /// Handles an expected echo that wasn't recognised.
    /// The echo may be late, or there is none, for example with headphones.
    /// </summary>
    void CountMissingEcho(float difference)
    {
        consecutiveMissingSteps = difference < echoLevel - MissingMargin ? consecutiveMissingSteps + 1 : 0;
        if (consecutiveMissingSteps == ConfirmationSteps)
            spectrum.Doubt();
        if (consecutiveMissingSteps == MissingSteps)
        {
            delay = UnknownDelay;
            Array.Clear(likeness);
            Array.Clear(comparedPower);
            comparedWeight = TotalWeight;
        }
        hasNoEcho |= ++missedSinceEcho > NoEchoSteps && consecutiveMissingSteps > NoEchoStepsInRow;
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

    /// <summary>Also removes low frequencies, which are similar in all voices.</summary>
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
