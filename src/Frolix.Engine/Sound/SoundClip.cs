namespace Frolix.Engine;

/// <summary>
/// A sound file. Its samples are decoded by a worker when the sound is first needed,
/// and can be heard while the rest is still being decoded.
/// </summary>
public sealed class SoundClip
{
    const double LongestSeconds = 20 * 60;

    readonly string path;
    readonly Func<ISoundReader> open;
    readonly Lock gate = new();
    Format? format;
    Task? decoding;

    /// <param name="open">Begins to decode the file.</param>
    internal SoundClip(string path, Func<ISoundReader>? open = null)
    {
        this.path = path;
        this.open = open ?? (() => new VorbisSound(path));
        Name = Path.GetFileNameWithoutExtension(path);
    }

    /// <summary>The file's name without its ending.</summary>
    public string Name { get; }

    /// <summary>Seconds; 0 when the file is missing or damaged.</summary>
    public double Length => (double)Shape.Frames / Shape.Rate;

    /// <summary>What is decoded; null until the first part is.</summary>
    internal Samples? Decoded { get; private set; }

    /// <summary>Rate and length; read from the file's first and last page when nothing is decoded. No frames: a broken file.</summary>
    internal Format Shape
    {
        get
        {
            lock (gate)
            {
                if (format == null)
                    Read(static _ => { });
                return format!;
            }
        }
    }

    internal bool IsBroken => format is { Frames: 0 };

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
        var samples = new Samples(format!);
        lock (gate)
            Decoded = samples;

        var part = new float[8192 * reader.Channels];
        while (samples.Ready < samples.Frames && Decoded == samples)
        {
            var count = reader.Read(part);
            if (count == 0)
                break;
            samples.Append(part.AsSpan(0, count), reader.Channels);
        }
        // What is missing at the end stays silent.
        samples.Ready = samples.Frames;
    });

    void Read(Action<ISoundReader> use)
    {
        try
        {
            using var reader = open();
            if (reader.Rate is < 8000 or > 192000 || reader.Frames < 1 || reader.Frames > LongestSeconds * reader.Rate)
                throw new InvalidDataException("its length or rate is out of bounds");
            format = new Format(reader.Rate, (int)reader.Frames);
            use(reader);
        }
        catch (Exception e)
        {
            // The decoder throws whatever its input leads it to.
            if (!IsBroken)
                Log.Error($"The sound {path} can't be played: {e.Message}");
            format = new Format(Mixer.Rate, 0);
        }
    }

    /// <param name="Rate">Frames per second.</param>
    /// <param name="Frames">A frame is one sample for each ear.</param>
    internal sealed record Format(int Rate, int Frames);

    /// <summary>Decoded sound: interleaved stereo, filled from the front by one thread while another plays it.</summary>
    internal sealed class Samples(Format format)
    {
        volatile int ready;

        public readonly short[] Data = new short[format.Frames * 2];
        public int Rate => format.Rate;
        public int Frames => format.Frames;

        public int Ready
        {
            get => ready;
            set => ready = value;
        }

        public void Append(ReadOnlySpan<float> part, int channels)
        {
            var count = Math.Min(part.Length / channels, Frames - ready);
            for (var i = 0; i < count; i++)
            {
                var left = part[i * channels];
                Data[(ready + i) * 2] = ToShort(left);
                Data[(ready + i) * 2 + 1] = ToShort(channels > 1 ? part[i * channels + 1] : left);
            }
            ready += count;
        }

        static short ToShort(float value) => (short)Math.Clamp(MathF.Round(value * 32767), short.MinValue, short.MaxValue);
    }
}
