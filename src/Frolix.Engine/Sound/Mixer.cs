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
    const double KeptSeconds = 20;

    readonly ISoundOutput output;
    readonly TimeProvider time;
    readonly Dictionary<string, SoundClip> clips = [];
    readonly Dictionary<string, Group> groups = [];
    readonly List<Voice> voices = [];
    readonly Limiter limiter = new();
    readonly float[] block = new float[Voice.Block * 2];
    int blockUsed = Voice.Block * 2;
    long frame, lastStamp;
    double silentRest;
    bool isStarted, isPaused;
    ILiveSound? live;

    /// <param name="output">Started with the first sound, disposed with the mixer.</param>
    /// <param name="time">Moves the sounds on while the output is silent; the running app's clock when null.</param>
    public Mixer(ISoundOutput output, TimeProvider? time = null)
    {
        this.output = output;
        this.time = time ?? Clocks.Source;
        lastStamp = this.time.GetTimestamp();
    }

    internal Lock Gate { get; } = new();

    /// <summary>Nobody hears anything.</summary>
    public bool IsSilent => output.IsSilent;

    /// <summary>Sound that is made while it is played; null for none.</summary>
    public ILiveSound? Live
    {
        set
        {
            lock (Gate)
                live = value;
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
                return (double)frame / Rate;
            }
        }
    }

    /// <summary>The names of the clips that sound now.</summary>
    public string[] Sounding
    {
        get
        {
            lock (Gate)
            {
                CatchUp();
                return [.. voices.Select(voice => voice.Clip.Name)];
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
    public bool SetFloat(string name, float decibels)
    {
        if (!groups.TryGetValue(name, out var group))
            return false;
        group.Decibels = decibels;
        return true;
    }

    /// <summary>A group's volume in decibels, without that of the groups around it; 0 when there is no such group.</summary>
    public float GetFloat(string name) => groups.TryGetValue(name, out var group) ? group.Decibels : 0;

    /// <summary>The clip of a file; the same one for the same path.</summary>
    public SoundClip Clip(string path)
    {
        if (!clips.TryGetValue(path, out var clip))
            clips[path] = clip = new SoundClip(path);
        return clip;
    }

    /// <summary>A stretch of any sound or film file, such as the user's own music. It is not kept here.</summary>
    /// <param name="from">In seconds, like its length.</param>
    public static SoundClip Excerpt(string path, double from, double seconds) =>
        new(path, () => new ForeignSound(path, from, seconds));

    /// <summary>How many seconds any sound or film lasts; 0 when there is no sound in it that can be read.</summary>
    public static double Length(string path)
    {
        try
        {
            using var sound = new ForeignSound(path, 0, 0);
            return sound.Length;
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            return 0;
        }
    }

    /// <summary>Decodes clips ahead of their first use, one after another on a worker.</summary>
    public Task Preload(params IEnumerable<SoundClip> ahead)
    {
        SoundClip[] all = [.. ahead];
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
            voices.Clear();
    }

    internal Group FindGroup(string name) => groups[name];

    internal void Add(Voice voice)
    {
        // What nobody hears only needs its length, from the next frame on.
        _ = output.IsSilent ? Task.Run(() => voice.Clip.Shape) : voice.Clip.Load();
        lock (Gate)
        {
            CatchUp();
            voices.Add(voice);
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
        var stamp = time.GetTimestamp();
        var passed = time.GetElapsedTime(lastStamp, stamp).TotalSeconds;
        lastStamp = stamp;
        if (!output.IsSilent || isPaused)
            return;

        silentRest += passed * Rate;
        var frames = (long)Math.Round(silentRest);
        silentRest -= frames;
        for (var i = voices.Count - 1; i >= 0; i--)
            if (!voices[i].Pass(frames, frame))
                Remove(i);
        frame += frames;
    }

    void Fill(Span<float> samples)
    {
        lock (Gate)
        {
            while (samples.Length > 0)
            {
                if (blockUsed == block.Length)
                    NextBlock();
                var count = Math.Min(samples.Length, block.Length - blockUsed);
                block.AsSpan(blockUsed, count).CopyTo(samples);
                blockUsed += count;
                samples = samples[count..];
            }
        }
    }

    void NextBlock()
    {
        blockUsed = 0;
        Array.Clear(block);

        // A pause lets the sounds fade for a moment before it holds them.
        var hold = isPaused && voices.TrueForAll(static v => v.IsQuiet);
        if (!hold)
        {
            for (var i = voices.Count - 1; i >= 0; i--)
                if (!voices[i].Render(block, frame, isPaused))
                    Remove(i);
            frame += Voice.Block;
        }

        live?.Add(block);
        limiter.Process(block);
        live?.Played(block);
    }

    void Remove(int index)
    {
        var clip = voices[index].Clip;
        voices[index].IsOver = true;
        voices.RemoveAt(index);

        if (clip.Decoded is not { } samples || samples.Frames < KeptSeconds * samples.Rate)
            return;
        foreach (var voice in voices)
            if (voice.Clip == clip)
                return;
        clip.Unload();
    }

    internal sealed class Group(Group? parent)
    {
        const float Silence = -80;

        public float Decibels { get; set; }

        float Total => Decibels + (parent?.Total ?? 0);

        /// <summary>The factor for samples.</summary>
        public float Gain => Total is > Silence and var total ? MathF.Pow(10, total / 20) : 0;
    }
}
