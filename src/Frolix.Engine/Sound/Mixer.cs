namespace Frolix.Engine;

/// <summary>
/// Plays sounds at the same time. Each sound belongs to a group with a volume in decibels.
/// If the group is inside another group, both volumes are added.
/// −80 dB and less is silence. Call all members from the main thread.
/// </summary>
public sealed class Mixer : IDisposable
{
    /// <summary>Frames per second of the mixed sound.</summary>
    public const int Rate = 48000;

    /// <summary>Frames that are mixed at a time.</summary>
    public const int Block = 64;

    /// <summary>Seconds. The samples of longer clips are discarded after playing.</summary>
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

    /// <param name="output">Started with the first sound, and disposed with the mixer.</param>
    /// <param name="clock">Advances the sounds while no device plays them. Null for the running app's clock.</param>
    public Mixer(ISoundOutput output, TimeProvider? clock = null)
    {
        this.output = output;
        this.clock = clock ?? Clocks.AppTimeProvider;
        lastTimestamp = this.clock.GetTimestamp();
    }

    internal Lock Gate { get; } = new();

    /// <summary>Whether no device plays the sounds.</summary>
    public bool IsSilent => output.IsSilent;

    /// <summary>Sound that is made while it is played. Null for none.</summary>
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

    /// <summary>Seconds of sound played so far, without pauses. <see cref="SoundSource.PlayAt"/> uses this time.</summary>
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

    /// <summary>The names of the clips that are playing.</summary>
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

    /// <summary>Whether all clips are paused. Live sound continues.</summary>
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

    /// <summary>Adds a group with its volume.</summary>
    /// <param name="parent">The group around it, which must already exist. Null for none.</param>
    public void AddGroup(string name, string? parent = null, float decibels = 0) =>
        groups[name] = new Group(parent == null ? null : groups[parent]) { Decibels = decibels };

    /// <summary>Sets a group's volume. False if the group doesn't exist.</summary>
    public bool SetVolume(string name, float decibels)
    {
        if (!groups.TryGetValue(name, out var group))
            return false;
        group.Decibels = decibels;
        return true;
    }

    /// <summary>
    /// A group's volume in decibels, without the volumes of the groups around it. 0 if the group doesn't exist.
    /// </summary>
    public float GetVolume(string name) => groups.TryGetValue(name, out var group) ? group.Decibels : 0;

    /// <summary>The clip of a file. The same path always gives the same clip.</summary>
    public SoundClip Clip(string path)
    {
        if (!clips.TryGetValue(path, out var clip))
            clips[path] = clip = new SoundClip(path);
        return clip;
    }

    /// <summary>
    /// Creates a clip from a part of any sound or film file, such as the user's own music. The mixer doesn't keep it.
    /// </summary>
    /// <param name="startTime">Seconds, like the length.</param>
    public static SoundClip CreateExcerpt(string path, double startTime, double length) =>
        new(path, () => new FfmpegSound(path, startTime, length));

    /// <summary>The length of any sound or film file in seconds. 0 if it has no readable sound.</summary>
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

    /// <summary>Decodes clips before their first use, one after another on a worker thread.</summary>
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
        // Outside the lock, because the output waits for a running call of Fill, which needs the lock.
        output.Dispose();
        lock (Gate)
            playingClips.Clear();
    }

    internal Group FindGroup(string name) => groups[name];

    internal void Add(PlayingClip playingClip)
    {
        // Without a device, only the clip's length is needed. A worker thread reads it in advance.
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

    /// <summary>
    /// Advances the clips by the elapsed time if no device plays them.
    /// Call this inside the lock before you use anything that depends on time.
    /// </summary>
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

        // Before a pause stops the clips, they fade out for a moment.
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

        /// <summary>The factor by which samples are multiplied.</summary>
        public float Gain => TotalDecibels is > Silence and var total ? MathF.Pow(10, total / 20) : 0;
    }
}
