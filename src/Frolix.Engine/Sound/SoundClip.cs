namespace Frolix.Engine;

/// <summary>
/// A sound file. Its samples are decoded by a worker when the sound is first needed,
/// and can be heard while the rest is still being decoded.
/// </summary>
public sealed class SoundClip
{
    const double MaxLength = 20 * 60;

    readonly string path;
    readonly Func<ISoundReader> openReader;
    readonly Lock gate = new();
    SoundInfo? info;
    Task? decoding;

    /// <param name="openReader">Begins to decode the file.</param>
    internal SoundClip(string path, Func<ISoundReader>? openReader = null)
    {
        this.path = path;
        this.openReader = openReader ?? (() => new VorbisSound(path));
        Name = Path.GetFileNameWithoutExtension(path);
    }

    /// <summary>The file's name without its ending.</summary>
    public string Name { get; }

    /// <summary>Seconds; 0 when the file is missing or damaged.</summary>
    public double Length => (double)Info.Frames / Info.Rate;

    /// <summary>What is decoded; null until the first part is.</summary>
    internal Samples? Decoded { get; private set; }

    /// <summary>Rate and length; read from the file's first and last page when nothing is decoded. No frames: a broken file.</summary>
    internal SoundInfo Info
    {
        get
        {
            lock (gate)
            {
                if (info == null)
                    Read(static _ => { });
                return info!;
            }
        }
    }

    internal bool IsBroken => info is { Frames: 0 };

    /// <summary>Begins the decoding unless that was done. Callable from any thread, costs nothing.</summary>
    internal Task Load()
    {
        lock (gate)
            return decoding ??= Task.Run(Decode);
    }

    /// <summary>Forgets the samples; the next use decodes them again.</summary>
    internal void Unload()
    {
        lock (gate)
        {
            decoding = null;
            Decoded = null;
        }
    }

    void Decode() => Read(reader =>
    {
        var samples = new Samples(info!);
        lock (gate)
            Decoded = samples;

        var part = new float[8192 * reader.Channels];
        while (samples.ReadyFrames < samples.Frames && Decoded == samples)
        {
            var count = reader.Read(part);
            if (count == 0)
                break;
            samples.Append(part.AsSpan(0, count), reader.Channels);
        }
        // What is missing at the end stays silent.
        samples.ReadyFrames = samples.Frames;
    });

    void Read(Action<ISoundReader> use)
    {
        try
        {
            using var reader = openReader();
            if (reader.Rate is < 8000 or > 192000 || reader.Frames < 1 || reader.Frames > MaxLength * reader.Rate)
                throw new InvalidDataException("its length or rate is out of bounds");
            info = new SoundInfo(reader.Rate, (int)reader.Frames);
            use(reader);
        }
        catch (Exception e)
        {
            // The decoder throws whatever its input leads it to.
            if (!IsBroken)
                Log.Error($"The sound {path} can't be played: {e.Message}");
            info = new SoundInfo(Mixer.Rate, 0);
        }
    }

    /// <param name="Rate">Frames per second.</param>
    /// <param name="Frames">A frame is one sample for each ear.</param>
    internal sealed record SoundInfo(int Rate, int Frames);

    /// <summary>Decoded sound: interleaved stereo, filled from the front by one thread while another plays it.</summary>
    internal sealed class Samples(SoundInfo info)
    {
        volatile int readyFrames;

        public readonly short[] Data = new short[info.Frames * 2];
        public int Rate => info.Rate;
        public int Frames => info.Frames;

        public int ReadyFrames
        {
            get => readyFrames;
            set => readyFrames = value;
        }

        public void Append(ReadOnlySpan<float> part, int channels)
        {
            var count = Math.Min(part.Length / channels, Frames - readyFrames);
            for (var i = 0; i < count; i++)
            {
                var left = part[i * channels];
                Data[(readyFrames + i) * 2] = ToShort(left);
                Data[(readyFrames + i) * 2 + 1] = ToShort(channels > 1 ? part[i * channels + 1] : left);
            }
            readyFrames += count;
        }

        static short ToShort(float value) => (short)Math.Clamp(MathF.Round(value * 32767), short.MinValue, short.MaxValue);
    }
}
