namespace Frolix.Engine;

/// <summary>
/// A sound file. A worker thread decodes it when it is first needed, and it can be played before all of it is decoded.
/// </summary>
public sealed class SoundClip
{
    const double MaxLength = 20 * 60;

    readonly string path;
    readonly Func<ISoundReader> openReader;
    readonly Lock gate = new();
    SoundInfo? info;
    Task? decoding;

    /// <param name="openReader">Opens the file for decoding. Null for Ogg Vorbis.</param>
    internal SoundClip(string path, Func<ISoundReader>? openReader = null)
    {
        this.path = path;
        this.openReader = openReader ?? (() => new VorbisSound(path));
        Name = Path.GetFileNameWithoutExtension(path);
    }

    /// <summary>The file's name without its extension.</summary>
    public string Name { get; }

    /// <summary>Seconds. 0 if the file is missing or damaged.</summary>
    public double Length => (double)Info.Frames / Info.Rate;

    /// <summary>The decoded samples. Null until the first part is decoded.</summary>
    internal Samples? Decoded { get; private set; }

    /// <summary>The rate and the length. Read from the file if nothing is decoded yet. A damaged file has 0 frames.</summary>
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

    /// <summary>
    /// Starts to decode the clip, unless this was already done. Can be called from any thread, and returns immediately.
    /// </summary>
    internal Task Load()
    {
        lock (gate)
            return decoding ??= Task.Run(Decode);
    }

    /// <summary>Discards the samples. The next use decodes them again.</summary>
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
        // Missing samples at the end are silent.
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
            // A damaged file can cause any exception in the decoder.
            if (!IsBroken)
                Log.Error($"The sound {path} can't be played: {e.Message}");
            info = new SoundInfo(Mixer.Rate, 0);
        }
    }

    /// <param name="Rate">Frames per second.</param>
    /// <param name="Frames">A frame is one sample for each ear.</param>
    internal sealed record SoundInfo(int Rate, int Frames);

    /// <summary>Decoded sound as interleaved stereo. One thread adds samples while another plays them.</summary>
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
