using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The system's default sound device. A worker thread opens it. Without a device, the app stays silent.</summary>
public sealed unsafe class SdlSoundOutput : SdlSoundDevice, ISoundOutput
{
    static readonly TimeSpan RetryInterval = TimeSpan.FromSeconds(5);

    Action<Span<float>>? fill;
    float[] buffer = new float[4096];
    bool isDisposed;

    public bool IsSilent { get; private set; }

    public void Start(Action<Span<float>> fill)
    {
        this.fill = fill;
        Task.Run(Open);
    }

    public void Dispose()
    {
        lock (Gate)
        {
            isDisposed = true;
            Close();
        }
    }

    void Open()
    {
        lock (Gate)
            if (!isDisposed)
                Reopen();
    }

    private protected override void Reopen()
    {
        SuppressAlsaMessages();
        // With a buffer of 10 ms, the sound has gaps whenever the computer is slightly late.
        // PulseAudio and PipeWire request a quarter of this buffer at a time.
        var error = Open(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, 2, 2048, &ProvideSamples);
        if (error != null && !IsSilent)
            Log.Warning($"No sound: {error}");
        IsSilent = error != null;

        // The user may connect a device later.
        if (IsSilent)
            _ = Task.Delay(RetryInterval, TimeProvider.System).ContinueWith(_ => Open(), TaskScheduler.Default);
    }

    /// <summary>Without a device, Linux's sound library (ALSA) prints a dozen lines. Our log already has a message.</summary>
    static void SuppressAlsaMessages()
    {
        if (OperatingSystem.IsLinux()
            && NativeLibrary.TryLoad("libasound.so.2", out var library)
            && NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out var setHandler))
        {
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<void>, int>)setHandler)(&IgnoreMessage);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void IgnoreMessage() { }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void ProvideSamples(nint state, SDL_AudioStream* stream, int missingBytes, int _)
    {
        var output = DeviceOf<SdlSoundOutput>(state);
        var samples = missingBytes / sizeof(float);
        if (samples <= 0)
            return;

        if (output.buffer.Length < samples)
            output.buffer = new float[samples];
        var span = output.buffer.AsSpan(0, samples);
        try
        {
            output.fill!(span);
        }
        catch (Exception e)
        {
            span.Clear();
            Log.Error($"The sound mixer failed: {e}");
        }

        fixed (float* data = span)
            SDL_PutAudioStreamData(stream, (nint)data, missingBytes);
    }
}
