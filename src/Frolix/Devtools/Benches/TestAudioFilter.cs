using System.Buffers.Binary;
using Frolix.Engine;

namespace Frolix.Devtools.Benches;

/// <summary>Records sound up to a maximum length, and makes a clip of it. The samples arrive on the sound's thread.</summary>
sealed class TestAudioFilter
{
    const int HeaderSize = 44;

    readonly Lock gate = new();
    float[] data = [];
    int channels = 1;
    int rate = Mixer.Rate;
    int i_offset;

    /// <summary>The length of the recording, in seconds.</summary>
    public double Length
    {
        get
        {
            lock (gate)
                return (double)i_offset / channels / rate;
        }
    }

    /// <param name="frames">The maximum length. A frame has one sample for each channel.</param>
    public void Init(int frames, int channels, int rate = Mixer.Rate)
    {
        lock (gate)
        {
            data = new float[frames * channels];
            i_offset = 0;
            this.channels = channels;
            this.rate = rate;
        }
    }

    /// <summary>Records a block of samples. Samples beyond the maximum length are dropped.</summary>
    public void OnAudioFilterRead(ReadOnlySpan<float> block)
    {
        lock (gate)
        {
            var part = block[..Math.Min(block.Length, data.Length - i_offset)];
            part.CopyTo(data.AsSpan(i_offset));
            i_offset += part.Length;
        }
    }

    /// <summary>Writes the recording to a file, and returns a clip that plays this file.</summary>
    public SoundClip GetClip(string path)
    {
        lock (gate)
        {
            var bytes = new byte[HeaderSize + 2 * i_offset];
            WriteHeader(bytes);
            for (var i = 0; i < i_offset; i++)
            {
                var sample = (short)(Math.Clamp(data[i], -1, 1) * short.MaxValue);
                BinaryPrimitives.WriteInt16LittleEndian(bytes.AsSpan(HeaderSize + 2 * i), sample);
            }
            File.WriteAllBytes(path, bytes);
        }
        return Mixer.CreateExcerpt(path, 0, Length);
    }

    /// <summary>Writes the header of a WAV file with 16-bit samples.</summary>
    void WriteHeader(Span<byte> bytes)
    {
        "RIFF"u8.CopyTo(bytes);
        BinaryPrimitives.WriteInt32LittleEndian(bytes[4..], bytes.Length - 8);
        "WAVEfmt "u8.CopyTo(bytes[8..]);
        BinaryPrimitives.WriteInt32LittleEndian(bytes[16..], 16);
        BinaryPrimitives.WriteInt16LittleEndian(bytes[20..], 1);
        BinaryPrimitives.WriteInt16LittleEndian(bytes[22..], (short)channels);
        BinaryPrimitives.WriteInt32LittleEndian(bytes[24..], rate);
        BinaryPrimitives.WriteInt32LittleEndian(bytes[28..], rate * channels * 2);
        BinaryPrimitives.WriteInt16LittleEndian(bytes[32..], (short)(channels * 2));
        BinaryPrimitives.WriteInt16LittleEndian(bytes[34..], 16);
        "data"u8.CopyTo(bytes[36..]);
        BinaryPrimitives.WriteInt32LittleEndian(bytes[40..], bytes.Length - HeaderSize);
    }
}
