using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using NVorbis;

namespace Frolix.Engine;

/// <summary>Decodes a sound file from its beginning to its end.</summary>
interface ISoundReader : IDisposable
{
    int Rate { get; }

    int Channels { get; }

    /// <summary>A frame is one sample for each channel.</summary>
    long Frames { get; }

    /// <summary>Reads the next samples into the array. Returns their number, or 0 at the end.</summary>
    int Read(float[] part);
}

/// <summary>Ogg Vorbis, the format of the app's own sounds.</summary>
sealed class VorbisSound(string path) : ISoundReader
{
    readonly VorbisReader reader = new(File.Open(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete));

    public int Rate => reader.SampleRate;

    public int Channels => reader.Channels;

    public long Frames => reader.TotalSamples;

    public int Read(float[] part) => reader.ReadSamples(part);

    public void Dispose() => reader.Dispose();
}

/// <summary>
/// A part of any other sound or film file, decoded by a library that is part of the app.
/// If the file ends early, the rest is silence.
/// </summary>
sealed unsafe partial class FfmpegSound : ISoundReader
{
    const string LibraryName = "soundflow-ffmpeg";
    const int FloatFormat = 5;

    readonly FileStream file;
    GCHandle handle;
    nint decoder;

    /// <exception cref="InvalidDataException">The file has no readable sound.</exception>
    public FfmpegSound(string path, double startTime, double length)
    {
        file = File.OpenRead(path);
        // Throws an exception if the library is missing.
        // The handle is allocated later, because it would otherwise keep the file open.
        decoder = sf_decoder_create();
        handle = GCHandle.Alloc(this);
        var error = sf_decoder_init(
            decoder, &Read, &Seek, GCHandle.ToIntPtr(handle),
            FloatFormat, out _, out var channels, out var rate);
        if (error != 0)
        {
            Dispose();
            throw new InvalidDataException($"error {error}");
        }
        Rate = (int)rate;
        Channels = (int)channels;
        Frames = (long)(length * rate);
        if (startTime > 0)
            _ = sf_decoder_seek_to_pcm_frame(decoder, (long)(startTime * rate));
    }

    public int Rate { get; }

    public int Channels { get; }

    public long Frames { get; }

    /// <summary>The length of the whole file in seconds.</summary>
    public double Length => Math.Max(0, (double)sf_decoder_get_length_in_pcm_frames(decoder) / Rate);

    public int Read(float[] part)
    {
        fixed (float* first = part)
        {
            var error = sf_decoder_read_pcm_frames(decoder, first, part.Length / Channels, out var read);
            return error == 0 ? (int)read * Channels : 0;
        }
    }

    public void Dispose()
    {
        if (decoder != 0)
            sf_decoder_free(decoder);
        decoder = 0;
        if (handle.IsAllocated)
            handle.Free();
        file.Dispose();
    }

    static FfmpegSound SoundOf(nint state) => (FfmpegSound)GCHandle.FromIntPtr(state).Target!;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static nuint Read(nint state, nint data, nuint count)
    {
        try
        {
            return (nuint)SoundOf(state).file.Read(new Span<byte>((void*)data, (int)count));
        }
        catch (IOException)
        {
            return 0;
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static long Seek(nint state, long offset, int origin)
    {
        try
        {
            return SoundOf(state).file.Seek(offset, (SeekOrigin)(origin & 3));
        }
        catch (Exception e) when (e is IOException or ArgumentException)
        {
            return -1;
        }
    }

    [LibraryImport(LibraryName)]
    private static partial nint sf_decoder_create();

    [LibraryImport(LibraryName)]
    private static partial int sf_decoder_init(
        nint decoder,
        delegate* unmanaged[Cdecl]<nint, nint, nuint, nuint> read,
        delegate* unmanaged[Cdecl]<nint, long, int, long> seek, nint state,
        int format, out int native, out uint channels, out uint rate);

    [LibraryImport(LibraryName)]
    private static partial int sf_decoder_read_pcm_frames(nint decoder, float* frames, long count, out long read);

    [LibraryImport(LibraryName)]
    private static partial int sf_decoder_seek_to_pcm_frame(nint decoder, long frame);

    [LibraryImport(LibraryName)]
    private static partial long sf_decoder_get_length_in_pcm_frames(nint decoder);

    [LibraryImport(LibraryName)]
    private static partial void sf_decoder_free(nint decoder);
}
