/*
 * Turns interleaved float samples into AAC frames through a native encoder. Open gives the encoder
 * a handle to the writer, through which HandleOutput appends the encoder's bytes to a list while a
 * native call runs. After each such call, Write and Dispose let DeliverFrames cut the complete
 * frames out of that list and pass them to the callback. Dispose is needed to get the last frames
 * and to free the native memory.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Frolix.Engine;

/// <summary>Encodes sound as AAC with a library that is part of the app.</summary>
sealed unsafe partial class AacWriter : IDisposable
{
    const string LibraryName = "soundflow-ffmpeg";

    const int FloatFormat = 5, HeaderSize = 7;

    /// <summary>Samples per second. The position in this list is the number that the file stores.</summary>
    public static readonly int[] SampleRates = [96000, 88200, 64000, 48000, 44100, 32000, 24000, 22050, 16000, 12000, 11025, 8000];

    /// <summary>Samples per channel in an AAC frame. The encoder also puts this much silence before the sound.</summary>
    public const int FrameSamples = 1024;

    readonly FrameHandler onFrame;
    readonly int channels;
    readonly List<byte> encoded = [];
    GCHandle handle;
    nint encoder;

    AacWriter(int channels, FrameHandler onFrame)
    {
        this.channels = channels;
        this.onFrame = onFrame;
    }

    public delegate void FrameHandler(ReadOnlySpan<byte> frame);

    /// <summary>Null if the library is missing or reports an error.</summary>
    public static AacWriter? Open(int rate, int channels, FrameHandler onFrame)
    {
        var writer = new AacWriter(channels, onFrame);
        try
        {
            writer.encoder = sf_encoder_create();
            // Keeps the writer alive and gives native code a value that stays valid even if the
            // garbage collector moves the object.
            writer.handle = GCHandle.Alloc(writer);
            var error = sf_encoder_init(
                writer.encoder, "adts",
                &HandleOutput, GCHandle.ToIntPtr(writer.handle),
                FloatFormat, (uint)channels, (uint)rate);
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
        // The library counts samples per channel, so 2048 stereo floats are passed as 1024. An
        // error is only logged, and the film goes on.
        fixed (float* first = samples)
            if (sf_encoder_write_pcm_frames(encoder, first, samples.Length / channels, out _) is not 0 and var error)
                Log.Error($"A film's sound has a gap: error {error}");
        DeliverFrames();
    }

    public void Dispose()
    {
        if (encoder == 0)
            return;
        // The encoder can still deliver output while it is being freed, so the handle must stay
        // allocated until after this call. Clearing the field makes a second Dispose do nothing.
        sf_encoder_free(encoder);
        encoder = 0;
        DeliverFrames();
        handle.Free();
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static nuint HandleOutput(nint state, nint data, nuint count)
    {
        ((AacWriter)GCHandle.FromIntPtr(state).Target!).encoded.AddRange(new ReadOnlySpan<byte>((void*)data, (int)count));
        return count;
    }

    /// <summary>Passes complete AAC frames on, without their headers.</summary>
    void DeliverFrames()
    {
        var data = CollectionsMarshal.AsSpan(encoded);
        var position = 0;
        while (data.Length - position >= HeaderSize)
        {
            var frame = data[position..];
            // The 13-bit size spans three bytes and includes the header. With 0, 32 and 127 in the
            // low bits of byte 3, byte 4 and byte 5, it is 0 + 256 + 3 = 259.
            var size = (frame[3] & 3) << 11 | frame[4] << 3 | frame[5] >> 5;
            // An incomplete frame stays in the list until later output completes it.
            if (frame.Length < size)
                break;
            // If the lowest bit of byte 1 is 0, a two-byte checksum follows the header.
            var contentStart = (frame[1] & 1) != 0 ? HeaderSize : HeaderSize + 2;
            // The span points into the list's own memory, so the callback must use or copy it
            // before returning.
            onFrame(frame[contentStart..size]);
            position += size;
        }
        encoded.RemoveRange(0, position);
    }

    [LibraryImport(LibraryName)]
    private static partial nint sf_encoder_create();

    [LibraryImport(LibraryName, StringMarshalling = StringMarshalling.Utf8)]
    private static partial int sf_encoder_init(
        nint encoder, string format,
        delegate* unmanaged[Cdecl]<nint, nint, nuint, nuint> write, nint state,
        int sampleFormat, uint channels, uint rate);

    [LibraryImport(LibraryName)]
    private static partial int sf_encoder_write_pcm_frames(nint encoder, float* frames, long count, out long written);

    [LibraryImport(LibraryName)]
    private static partial void sf_encoder_free(nint encoder);
}
