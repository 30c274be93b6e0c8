using System.Text;
using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>
/// What is heard round a table on which everybody's device plays:
/// each loudspeaker by itself, and all of them in one file.
/// </summary>
/// <param name="file">A WAV file to be written; null for none.</param>
public sealed class TableSound(string? file) : IDisposable
{
    const int Header = 44;

    readonly List<Speaker> speakers = [];
    readonly FileStream? wave = file == null ? null : File.Create(file);
    float[] mix = [];
    long? lastStamp;
    double rest;

    /// <summary>Seconds that have been heard.</summary>
    public double Length { get; private set; }

    internal ISoundOutput AddSpeaker(int player)
    {
        var speaker = new Speaker();
        // An app that starts anew takes its old place.
        if (player < speakers.Count)
            speakers[player] = speaker;
        else
            speakers.Add(speaker);
        return speaker;
    }

    /// <summary>Takes what has sounded since the last time.</summary>
    internal void Listen(TimeProvider time)
    {
        var stamp = time.GetTimestamp();
        rest += time.GetElapsedTime(lastStamp ?? stamp, stamp).TotalSeconds * Mixer.Rate;
        lastStamp = stamp;
        var samples = (int)rest * 2;
        rest -= samples / 2;

        Array.Resize(ref mix, samples);
        Array.Clear(mix);
        foreach (var speaker in speakers)
            speaker.Give(mix);
        Length += samples / 2.0 / Mixer.Rate;

        if (wave == null)
            return;
        if (wave.Length == 0)
        {
            wave.Position = Header;
            wave.SetLength(Header);
        }
        // Loudspeakers further off are no louder together than one that is near.
        foreach (var sample in mix)
            wave.Write(BitConverter.GetBytes((short)Math.Clamp(sample * 12000, short.MinValue, short.MaxValue)));
    }

    /// <summary>How much power a player's loudspeaker has given out up to now.</summary>
    public double Power(int player) => speakers[player].Power;

    public void Dispose()
    {
        if (wave is not { Length: > Header })
            return;
        var length = (int)wave.Length;
        wave.Position = 0;
        using var header = new BinaryWriter(wave, Encoding.ASCII);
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
        header.Write(length - Header);
    }

    sealed class Speaker : ISoundOutput
    {
        Action<Span<float>>? fill;
        float[] own = [];

        public double Power { get; private set; }

        public bool IsSilent => false;

        public void Start(Action<Span<float>> fill) => this.fill = fill;

        public void Give(Span<float> mix)
        {
            Array.Resize(ref own, mix.Length);
            Array.Clear(own);
            fill?.Invoke(own);
            for (var i = 0; i < mix.Length; i++)
            {
                mix[i] += own[i];
                Power += (double)own[i] * own[i];
            }
        }

        public void Dispose() => fill = null;
    }
}
