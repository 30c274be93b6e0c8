namespace Frolix.Engine;

/// <summary>Plays one clip at a time, and any number of one-shots over it. Volume and pitch act on all of them.</summary>
public sealed class SoundSource
{
    readonly Mixer mixer;
    readonly Mixer.Group group;
    PlayingClip? playingClip;
    float pitch = 1;

    /// <param name="group">The mixer group for its sounds.</param>
    public SoundSource(Mixer mixer, string group)
    {
        this.mixer = mixer;
        this.group = mixer.FindGroup(group);
    }

    public SoundClip? Clip { get; set; }

    /// <summary>Whether the clip repeats, without a gap.</summary>
    public bool Loop { get; set; }

    /// <summary>The factor by which samples are multiplied. 1 is the recorded volume.</summary>
    public float Volume { get; set; } = 1;

    /// <summary>Speed and pitch together. 2 is an octave higher.</summary>
    public float Pitch
    {
        get => pitch;
        set => pitch = Math.Clamp(value, .01f, 16);
    }

    /// <summary>Whether the clip is playing or scheduled. False while it is paused.</summary>
    public bool IsPlaying
    {
        get
        {
            lock (mixer.Gate)
            {
                mixer.CatchUp();
                return playingClip is { IsOver: false, IsPaused: false };
            }
        }
    }

    /// <summary>Seconds since the clip's beginning. 0 if no clip is playing.</summary>
    public double Time
    {
        get
        {
            lock (mixer.Gate)
            {
                mixer.CatchUp();
                return playingClip is { IsOver: false } ? playingClip.Time : 0;
            }
        }
        set
        {
            lock (mixer.Gate)
                if (playingClip is { IsOver: false })
                    playingClip.Time = value;
        }
    }

    internal float Gain => Volume * group.Gain;

    /// <summary>Plays the clip from its beginning. If a clip is already playing, it fades out.</summary>
    public void Play() => PlayAt(0);

    /// <summary>
    /// Plays the clip from its beginning when <see cref="Mixer.Time"/> reaches this time, exact to the sample.
    /// </summary>
    public void PlayAt(double time)
    {
        Stop();
        if (Clip == null)
            return;
        playingClip = new PlayingClip(this, Clip, 1, isOneShot: false) { StartFrame = (long)Math.Round(time * Mixer.Rate) };
        mixer.Add(playingClip);
    }

    /// <summary>Plays a clip once, in addition to all other sounds.</summary>
    public void PlayOneShot(SoundClip clip, float volume = 1) => mixer.Add(new PlayingClip(this, clip, volume, isOneShot: true));

    /// <summary>Pauses the clip until <see cref="Resume"/>.</summary>
    public void Pause() => SetPaused(true);

    public void Resume() => SetPaused(false);

    /// <summary>Ends the clip with a fade that is too short to hear. One-shots continue to their end.</summary>
    public void Stop()
    {
        lock (mixer.Gate)
        {
            if (playingClip != null)
                playingClip.IsEnding = true;
            playingClip = null;
        }
    }

    void SetPaused(bool isPaused)
    {
        lock (mixer.Gate)
        {
            mixer.CatchUp();
            if (playingClip != null)
                playingClip.IsPaused = isPaused;
        }
    }
}
