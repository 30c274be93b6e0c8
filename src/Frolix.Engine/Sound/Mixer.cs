namespace Frolix.Engine;

/// <summary>
/// Plays sounds over one another.
/// Each belongs to a group; a group has a volume in decibels, which adds to that of the group it lies in.
/// −80 dB and less is silence. All calls are for the main thread.
/// </summary>
public sealed class Mixer : IDisposable
{
    /// <summary>Frames per second of what the mixer gives out.</summary>
    public const int Rate = 48000;

    /// <summary>Frames mixed at a time.</summary>
    public const int Block = 64;

    /// <summary>Clips longer than this many seconds are not kept decoded.</summary>
    const double MaxKeptLength = 20;

    readonly ISoundOutput output;
    readonly TimeProvider clock;
    readonly Dictionary<string, SoundClip> clips = [];
    readonly Dictionary<string, Group> groups = [];
    readonly List<PlayingClip> playingClips = [];
    readonly Limiter limiter = new();
    readonly float[] block = new float[PlayingClip.Block * 2];
    int blockPosition = PlayingClip.Block * 2;
    long currentFrame, lastTimestamp;
    double silentRemainder;
    bool isStarted, isPaused;
    ILiveSound? liveSound;

    /// <param name="output">Started with the first sound, disposed with the mixer.</param>
    /// <param name="clock">Moves the sounds on while the output is silent; the running app's clock when null.</param>
    public Mixer(ISoundOutput output, TimeProvider? clock = null)
    {
        this.output = output;
        this.clock = clock ?? Clocks.AppTimeProvider;
        lastTimestamp = this.clock.GetTimestamp();
    }

    internal Lock Gate { get; } = new();

    /// <summary>Nobody hears anything.</summary>
    public bool IsSilent => output.IsSilent;

    /// <summary>Sound that is made while it is played; null for none.</summary>
    public ILiveSound? LiveSound
    {
        set
        {
            lock (Gate)
                liveSound = value;
            if (value != null)
                Start();
        }
    }

    /// <summary>Seconds of sound given out so far, without pauses: the clock for <see cref="SoundSource.PlayAt"/>.</summary>
    public double Time
    {
        get
        {
            lock (Gate)
            {
                CatchUp();
                return (double)currentFrame / Rate;
            }
        }
    }

    /// <summary>The names of the clips that sound now.</summary>
    public string[] PlayingSounds
    {
        get
        {
            lock (Gate)
            {
                CatchUp();
                return [.. playingClips.Select(playingClip => playingClip.Clip.Name)];
            }
        }
    }

    /// <summary>Holds every sound where it is.</summary>
    public bool IsPaused
    {
        get => isPaused;
        set
        {
            lock (Gate)
            {
                CatchUp();
                isPaused = value;
            }
        }
    }

    /// <summary>Makes a group and the parameter that is its volume.</summary>
    /// <param name="parent">The group that it lies in, made before; null for none.</param>
    public void AddGroup(string name, string? parent = null, float decibels = 0) =>
        groups.Add(name, new Group(parent == null ? null : groups[parent]) { Decibels = decibels });

    /// <summary>Sets a group's volume. False when there is no such group.</summary>
    public bool SetVolume(string name, float decibels)
    {
        if (!groups.TryGetValue(name, out var group))
            return false;
        group.Decibels = decibels;
        return true;
    }

    /// <summary>A group's volume in decibels, without that of the groups around it; 0 when there is no such group.</summary>
    public float GetVolume(string name) => groups.TryGetValue(name, out var group) ? group.Decibels : 0;

    /// <summary>The clip of a file; the same one for the same path.</summary>
    public SoundClip Clip(string path)
    {
        if (!clips.TryGetValue(path, out var clip))
            clips[path] = clip = new SoundClip(path);
        return clip;
    }

    /// <summary>A stretch of any sound or film file, such as the user's own music. It is not kept here.</summary>
    /// <param name="startTime">In seconds, like its length.</param>
    public static SoundClip CreateExcerpt(string path, double startTime, double length) =>
        new(path, () => new FfmpegSound(path, startTime, length));

    /// <summary>How many seconds any sound or film lasts; 0 when there is no sound in it that can be read.</summary>
    public static double LengthOf(string path)
    {
        try
        {
            using var sound = new FfmpegSound(path, 0, 0);
            return sound.Length;
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            return 0;
        }
    }

    /// <summary>Decodes clips ahead of their first use, one after another on a worker.</summary>
    public Task Preload(params IEnumerable<SoundClip> soundClips)
    {
        SoundClip[] all = [.. soundClips];
        if (output.IsSilent)
            return Task.CompletedTask;
        return Task.Run(async () =>
        {
            foreach (var clip in all)
                await clip.Load();
        });
    }

    public void Dispose()
    {
        // Outside the lock: the output waits for a running call of Fill.
        output.Dispose();
        lock (Gate)
            playingClips.Clear();
    }

    internal Group FindGroup(string name) => groups[name];

    internal void Add(PlayingClip playingClip)
    {
        // What nobody hears only needs its length, from the next frame on.
        _ = output.IsSilent ? Task.Run(() => playingClip.Clip.Info) : playingClip.Clip.Load();
        lock (Gate)
        {
            CatchUp();
            playingClips.Add(playingClip);
        }
        Start();
    }

    void Start()
    {
        if (isStarted)
            return;
        isStarted = true;
        output.Start(Fill);
    }

    /// <summary>With nobody to hear it, sound passes by the clock. Called inside the lock, before anything that depends on time.</summary>
    internal void CatchUp()
    {
        var timestamp = clock.GetTimestamp();
        var elapsed = clock.GetElapsedTime(lastTimestamp, timestamp).TotalSeconds;
        lastTimestamp = timestamp;
        if (!output.IsSilent || isPaused)
            return;

        silentRemainder += elapsed * Rate;
        var frames = (long)Math.Round(silentRemainder);
        silentRemainder -= frames;
        for (var i = playingClips.Count - 1; i >= 0; i--)
            if (!playingClips[i].AdvanceSilently(frames, currentFrame))
                Remove(i);
        currentFrame += frames;
    }

    void Fill(Span<float> samples)
    {
        lock (Gate)
        {
            while (samples.Length > 0)
            {
                if (blockPosition == block.Length)
                    MixNextBlock();
                var count = Math.Min(samples.Length, block.Length - blockPosition);
                block.AsSpan(blockPosition, count).CopyTo(samples);
                blockPosition += count;
                samples = samples[count..];
            }
        }
    }

    void MixNextBlock()
    {
        blockPosition = 0;
        Array.Clear(block);

        // A pause lets the sounds fade for a moment before it holds them.
        var areClipsStopped = isPaused && playingClips.TrueForAll(static v => v.IsQuiet);
        if (!areClipsStopped)
        {
            for (var i = playingClips.Count - 1; i >= 0; i--)
                if (!playingClips[i].Render(block, currentFrame, isPaused))
                    Remove(i);
            currentFrame += PlayingClip.Block;
        }

        liveSound?.MixInto(block);
        limiter.Process(block);
        liveSound?.OnPlayed(block);
    }

    void Remove(int index)
    {
        var clip = playingClips[index].Clip;
        playingClips[index].IsOver = true;
        playingClips.RemoveAt(index);

        if (clip.Decoded is not { } samples || samples.Frames < MaxKeptLength * samples.Rate)
            return;
        foreach (var playingClip in playingClips)
            if (playingClip.Clip == clip)
                return;
        clip.Unload();
    }

    internal sealed class Group(Group? parent)
    {
        const float Silence = -80;

        public float Decibels { get; set; }

        float TotalDecibels => Decibels + (parent?.TotalDecibels ?? 0);

        /// <summary>The factor for samples.</summary>
        public float Gain => TotalDecibels is > Silence and var total ? MathF.Pow(10, total / 20) : 0;
    }
}
