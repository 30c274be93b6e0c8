namespace Frolix.Engine;

/// <summary>One playback of a clip. All members except the constructor must be used inside the mixer's lock.</summary>
sealed class PlayingClip(SoundSource source, SoundClip clip, float volume, bool isOneShot)
{
    /// <summary>Frames that are mixed at a time.</summary>
    public const int Block = Mixer.Block;

    /// <summary>
    /// The fraction of the remaining volume change that happens in one block.
    /// Most of the change takes 10 ms, so nothing clicks.
    /// </summary>
    const float GainChangeFraction = .2f;
    const float MinGainDifference = .0005f;

    /// <summary>The position in frames of the clip, as a fixed-point number with 32 fractional bits.</summary>
    long position;
    float gain = -1;

    public SoundClip Clip => clip;

    /// <summary>The mixer's frame at which the clip begins.</summary>
    public long StartFrame { get; init; }

    public bool IsPaused { get; set; }

    /// <summary>Whether the clip fades out and then ends.</summary>
    public bool IsEnding { get; set; }

    public bool IsOver { get; set; }

    public bool IsQuiet => gain <= 0;

    bool Loops => !isOneShot && source.Loop;

    /// <summary>Seconds since the clip's beginning.</summary>
    public double Time
    {
        get => (double)position / (1L << 32) / clip.Info.Rate;
        set => position = (long)(Math.Clamp(value, 0, clip.Length) * clip.Info.Rate * (1L << 32));
    }

    /// <summary>Adds the next block of the clip to the mix. False if the clip is over.</summary>
    public bool Render(Span<float> mix, long mixerFrame, bool isMixerPaused)
    {
        if (clip.IsBroken || (IsEnding && IsQuiet))
            return false;
        var isFadingOut = IsEnding || IsPaused || isMixerPaused;
        if ((isFadingOut && IsQuiet) || StartFrame >= mixerFrame + Block)
            return true;
        if (clip.Decoded is not { } samples)
        {
            // If the clip began without a device, it has not been decoded yet.
            clip.Load();
            return true;
        }

        var targetGain = isFadingOut ? 0 : source.Gain * volume;
        if (gain < 0)
            gain = position == 0 && !Loops ? targetGain : 0;
        var nextGain = gain + (targetGain - gain) * GainChangeFraction;
        if (Math.Abs(nextGain - targetGain) < MinGainDifference)
            nextGain = targetGain;

        var first = (int)Math.Max(0, StartFrame - mixerFrame);
        var slope = (nextGain - gain) / Block;
        var step = StepOf(samples.Rate);
        long end = (long)samples.Frames << 32;
        for (var i = first; i < Block; i++)
        {
            if (position >= end)
            {
                if (!Loops)
                    return false;
                position %= end;
            }
            if (!Resampler.TryRead(samples, position, Loops, out var left, out var right))
                break;
            var sampleGain = gain + slope * (i + 1);
            mix[i * 2] += left * sampleGain;
            mix[i * 2 + 1] += right * sampleGain;
            position += step;
        }
        gain = nextGain;
        return true;
    }

    /// <summary>Advances the clip without playing it. False if the clip is over.</summary>
    public bool AdvanceSilently(long frames, long mixerFrame)
    {
        if (IsEnding || clip.IsBroken)
            return false;
        frames -= Math.Max(0, StartFrame - mixerFrame);
        if (IsPaused || frames <= 0)
            return true;

        var end = (Int128)clip.Info.Frames << 32;
        var newPosition = position + (Int128)frames * StepOf(clip.Info.Rate);
        if (newPosition >= end && (!Loops || end == 0))
            return false;
        position = (long)(newPosition % end);
        return true;
    }

    long StepOf(int rate) => (long)((double)rate / Mixer.Rate * source.Pitch * (1L << 32));
}
