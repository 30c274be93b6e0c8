using System.Text;
using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>The sound of all devices around a table: of each one separately, and mixed into one file.</summary>
/// <param name="file">The path of the WAV file. Null for no file.</param>
public sealed class TableSound(string? file) : IDisposable
{
    const int HeaderSize = 44;

    readonly List<Speaker> speakers = [];
    readonly FileStream? waveFile = file == null ? null : File.Create(file);
    float[] mix = [];
    long? lastTimestamp;
    double sampleRemainder;

    /// <summary>The recorded time in seconds.</summary>
    public double Length { get; private set; }

    internal ISoundOutput AddSpeaker(int player)
    {
        var speaker = new Speaker();
        // An app that restarts replaces its old speaker.
        if (player < speakers.Count)
            speakers[player] = speaker;
        else
            speakers.Add(speaker);
        return speaker;
    }

    /// <summary>Records the sound since the last call.</summary>
    internal void Listen(TimeProvider time)
    {
        var timestamp = time.GetTimestamp();
        sampleRemainder += time.GetElapsedTime(lastTimestamp ?? timestamp, timestamp).TotalSeconds * Mixer.Rate;
        lastTimestamp = timestamp;
        var sampleCount = (int)sampleRemainder * 2;
        sampleRemainder -= sampleCount / 2;

        Array.Resize(ref mix, sampleCount);
        Array.Clear(mix);
        foreach (var speaker in speakers)
            speaker.AddTo(mix);
        Length += sampleCount / 2.0 / Mixer.Rate;

        if (waveFile == null)
            return;
        if (waveFile.Length == 0)
        {
            waveFile.Position = HeaderSize;
            waveFile.SetLength(HeaderSize);
        }
        // Mixes the devices at a lower volume, because most of them would be farther away than the nearest one.
        foreach (var sample in mix)
            waveFile.Write(BitConverter.GetBytes((short)Math.Clamp(sample * 12000, short.MinValue, short.MaxValue)));
    }

    /// <summary>The sum of all squared samples that this player's device has played.</summary>
    public double Power(int player) => speakers[player].Power;

    public void Dispose()
    {
        if (waveFile is not { Length: > HeaderSize })
            return;
        var length = (int)waveFile.Length;
        waveFile.Position = 0;
        using var header = new BinaryWriter(waveFile, Encoding.ASCII);
        header.Write("RIFF"u8);
        header.Write(length - 8);
        header.Write("WAVEfmt "u8);
        header.Write(16);
        header.Write((short)1);
        header.Write((short)2);
        header.Write(Mixer.Rate);
        header.Write(Mixer.Rate * 4);
        header.Write((short)4);
        header.Write((short)16);
        header.Write("data"u8);
        header.Write(length - HeaderSize);
    }

    sealed class Speaker : ISoundOutput
    {
        Action<Span<float>>? fill;
        float[] samples = [];

        public double Power { get; private set; }

        public bool IsSilent => false;

        public void Start(Action<Span<float>> fill) => this.fill = fill;

        public void AddTo(Span<float> mix)
        {
            Array.Resize(ref samples, mix.Length);
            Array.Clear(samples);
            fill?.Invoke(samples);
            for (var i = 0; i < mix.Length; i++)
            {
                mix[i] += samples[i];
                Power += (double)samples[i] * samples[i];
            }
        }

        public void Dispose() => fill = null;
    }
}
