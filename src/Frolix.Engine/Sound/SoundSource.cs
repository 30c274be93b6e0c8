namespace Frolix.Engine;

/// <summary>Plays one clip at a time, and any number of one-shots over it. Volume and pitch act on all of them.</summary>
public sealed class SoundSource
{
    readonly Mixer mixer;
    readonly Mixer.Group group;
    PlayingClip? playingClip;
    float pitch = 1;

    /// <param name="group">The mixer group that its sounds go through.</param>
    public SoundSource(Mixer mixer, string group)
    {
        this.mixer = mixer;
        this.group = mixer.FindGroup(group);
    }

    public SoundClip? Clip { get; set; }

    /// <summary>Begins again at its end, without a gap.</summary>
    public bool Loop { get; set; }

    /// <summary>The factor for samples, 1 for as recorded.</summary>
    public float Volume { get; set; } = 1;

    /// <summary>Speed and pitch together; 2 is an octave up.</summary>
    public float Pitch
    {
        get => pitch;
        set => pitch = Math.Clamp(value, .01f, 16);
    }

    /// <summary>The clip sounds, or is due to.</summary>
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

    /// <summary>Seconds into the clip; 0 while none plays.</summary>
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

    /// <summary>Plays the clip from its beginning; one that still sounds is faded out under it.</summary>
    public void Play() => PlayAt(0);

    /// <summary>Plays the clip from its beginning at this moment of <see cref="Mixer.Time"/>, exact to the sample.</summary>
    public void PlayAt(double time)
    {
        Stop();
        if (Clip == null)
            return;
        playingClip = new PlayingClip(this, Clip, 1, isOneShot: false) { StartFrame = (long)Math.Round(time * Mixer.Rate) };
        mixer.Add(playingClip);
    }

    /// <summary>Plays a clip once, over whatever sounds.</summary>
    public void PlayOneShot(SoundClip clip, float volume = 1) => mixer.Add(new PlayingClip(this, clip, volume, isOneShot: true));

    /// <summary>Holds the clip where it is until <see cref="Resume"/>.</summary>
    public void Pause() => SetPaused(true);

    public void Resume() => SetPaused(false);

    /// <summary>Ends the clip, with a fade too short to hear. One-shots ring out.</summary>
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
