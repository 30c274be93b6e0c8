using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>Writes sound as AAC, by a library that comes with the app.</summary>
sealed unsafe partial class AacWriter : IDisposable
{
    const string Library = "soundflow-ffmpeg";

    const int Floats = 5, HeaderSize = 7;

    /// <summary>Samples a second that there can be, in the order of their numbers in the file.</summary>
    public static readonly int[] Rates = [96000, 88200, 64000, 48000, 44100, 32000, 24000, 22050, 16000, 12000, 11025, 8000];

    /// <summary>A part's length, and how much silence the first one brings.</summary>
    public const int PartSamples = 1024;

    readonly PartReceiver receive;
    readonly int channels;
    readonly List<byte> coded = [];
    GCHandle self;
    nint encoder;

    AacWriter(int channels, PartReceiver receive)
    {
        this.channels = channels;
        this.receive = receive;
    }

    public delegate void PartReceiver(ReadOnlySpan<byte> part);

    /// <summary>Null where the library is missing or refuses.</summary>
    public static AacWriter? Open(int rate, int channels, PartReceiver receive)
    {
        var writer = new AacWriter(channels, receive);
        try
        {
            writer.encoder = sf_encoder_create();
            writer.self = GCHandle.Alloc(writer);
            var error = sf_encoder_init(writer.encoder, "adts", &Take, GCHandle.ToIntPtr(writer.self), Floats, (uint)channels, (uint)rate);
            if (error == 0)
                return writer;
            Log.Error($"Films have no sound: error {error}");
            writer.Dispose();
        }
        catch (Exception e) when (e is DllNotFoundException or EntryPointNotFoundException or BadImageFormatException)
        {
            Log.Error($"Films have no sound: {e.Message}");
        }
        return null;
    }

    public void Write(ReadOnlySpan<float> samples)
    {
        if (samples.IsEmpty)
            return;
        fixed (float* first = samples)
            if (sf_encoder_write_pcm_frames(encoder, first, samples.Length / channels, out _) is not 0 and var error)
                Log.Error($"A film's sound has a gap: error {error}");
        Split();
    }

    public void Dispose()
    {
        if (encoder == 0)
            return;
        sf_encoder_free(encoder);
        encoder = 0;
        Split();
        self.Free();
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static nuint Take(nint state, nint data, nuint count)
    {
        ((AacWriter)GCHandle.FromIntPtr(state).Target!).coded.AddRange(new ReadOnlySpan<byte>((void*)data, (int)count));
        return count;
    }

    /// <summary>Hands on the parts that are complete, without their headers.</summary>
    void Split()
    {
        var data = CollectionsMarshal.AsSpan(coded);
        var at = 0;
        while (data.Length - at >= HeaderSize)
        {
            var part = data[at..];
            var size = (part[3] & 3) << 11 | part[4] << 3 | part[5] >> 5;
            if (part.Length < size)
                break;
            var contentAt = (part[1] & 1) != 0 ? HeaderSize : HeaderSize + 2;
            receive(part[contentAt..size]);
            at += size;
        }
        coded.RemoveRange(0, at);
    }

    [LibraryImport(Library)]
    private static partial nint sf_encoder_create();

    [LibraryImport(Library, StringMarshalling = StringMarshalling.Utf8)]
    private static partial int sf_encoder_init(
        nint encoder, string format,
        delegate* unmanaged[Cdecl]<nint, nint, nuint, nuint> write, nint state,
        int sampleFormat, uint channels, uint rate);

    [LibraryImport(Library)]
    private static partial int sf_encoder_write_pcm_frames(nint encoder, float* frames, long count, out long written);

    [LibraryImport(Library)]
    private static partial void sf_encoder_free(nint encoder);
}
