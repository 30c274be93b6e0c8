namespace Frolix.Voice;

/// <summary>
/// Turns the microphone down while it hears nothing but the loudspeakers, on machines where nothing can take the echo out of it. How much
/// later and how loud it hears them is learnt all the time; what is clearly louder than that is the user's own voice, and passes whole.
/// </summary>
sealed class EchoDamper
{
    /// <summary>Samples in the 10 ms that are judged at a time, for how many of these an echo is on its way, and by how many it may be off.</summary>
    const int Step = 160, Longest = 50, Off = 2;

    const int Kept = Longest + 2 * Off;

    /// <summary>What is left of the sound while it is turned down; what is left of a room's echo after each step.</summary>
    const float Down = .03f, Fading = .75f;

    /// <summary>
    /// Decibels by which a voice is louder than the echo, when the echo's way is known and when not, and by which it is louder than any: so the
    /// own voice that comes back from a friend's room doesn't silence itself. And by how many the echo's loudness is learnt in a step.
    /// </summary>
    const float Clear = 7, ClearAnyway = 15, Loudest = 10, Learning = .15f;

    /// <summary>From 0 to 1: how alike the microphone and the speakers must move for the way to be known, and how much each step counts for that.</summary>
    const float Alike = .5f, Counts = .003f;

    /// <summary>Mean squares of what can't be heard, of what nobody minds as an echo, and of what is loud enough to learn from.</summary>
    const float Silence = 1e-7f, Faint = 1e-7f, Loud = 1e-5f;

    /// <summary>Of the last steps, the newest first: what was played, how far that was from its mean, and how alike the microphone moved.</summary>
    readonly float[] played = new float[Kept], moves = new float[Kept], likeness = new float[Kept];

    /// <summary>How much both move at all.</summary>
    float restPlayed, restHeard;

    float meanPlayed = -70, meanHeard = -70, echo, loudness, gain = 1;

    /// <param name="microphone">As long as the other, in steps of 10 ms.</param>
    /// <param name="speaker">What was played meanwhile, or before.</param>
    public void Process(Span<float> microphone, ReadOnlySpan<float> speaker)
    {
        for (var at = 0; at < microphone.Length; at += Step)
        {
            var heard = microphone.Slice(at, Step);
            var wanted = IsVoice(Decibels(Power(heard)), Power(speaker.Slice(at, Step))) ? 1 : Down;
            foreach (ref var sample in heard)
            {
                gain += (wanted - gain) * (wanted > gain ? .05f : .005f);
                sample *= gain;
            }
        }
    }

    bool IsVoice(float heard, float speaker)
    {
        Array.Copy(played, 0, played, 1, Kept - 1);
        Array.Copy(moves, 0, moves, 1, Kept - 1);
        (played[0], moves[0]) = (speaker, Move(ref meanPlayed, Decibels(speaker)));
        var (way, isKnown) = FindWay(Move(ref meanHeard, heard));
        var now = isKnown ? played.AsSpan(way - Off, 2 * Off + 1) : played;
        var loudest = 0f;
        foreach (var power in now)
            loudest = Math.Max(loudest, power);
        echo = Math.Max(loudest, echo * Fading);
        var over = heard - Decibels(echo);
        // Up and down in equal steps leads to the middle, whatever the user says in between.
        if (loudest > Loud)
            loudness += over > loudness ? Learning : -Learning;
        return echo < Faint || over > Math.Min(Loudest, loudness + (isKnown ? Clear : ClearAnyway));
    }

    /// <summary>The echo's way in steps: that after which the microphone gets louder and quieter as the speakers did; and whether that is sure.</summary>
    (int Way, bool IsKnown) FindWay(float move)
    {
        // While nothing is played, nothing can be learnt.
        var counts = played.Max() > Loud ? Counts : 0;
        restPlayed += (moves[0] * moves[0] - restPlayed) * counts;
        restHeard += (move * move - restHeard) * counts;
        var way = Off;
        for (var i = Off; i < Off + Longest; i++)
        {
            likeness[i] += (move * moves[i] - likeness[i]) * counts;
            if (likeness[i] > likeness[way])
                way = i;
        }
        return (way, likeness[way] > Alike * MathF.Sqrt(restPlayed * restHeard));
    }

    static float Move(ref float mean, float level)
    {
        var move = level - mean;
        mean += move * .05f;
        return move;
    }

    static float Power(ReadOnlySpan<float> sound)
    {
        var sum = 0f;
        foreach (var sample in sound)
            sum += sample * sample;
        return sum / sound.Length;
    }

    static float Decibels(float power) => 10 * MathF.Log10(power + Silence);
}
