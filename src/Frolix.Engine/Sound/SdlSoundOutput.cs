using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The system's default sound device. It is opened by a worker; where there is none, the app stays silent.</summary>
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
        // With 10 ms the sound has holes whenever the machine is a moment late.
        // PulseAudio, and PipeWire in its place, take a quarter at a time.
        var error = Open(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, 2, 2048, &ProvideSamples);
        if (error != null && !IsSilent)
            Log.Warning($"No sound: {error}");
        IsSilent = error != null;

        // Somebody may plug something in.
        if (IsSilent)
            _ = Task.Delay(RetryInterval, TimeProvider.System).ContinueWith(_ => Open(), TaskScheduler.Default);
    }

    /// <summary>Linux's sound library prints a dozen lines of its own where there is no device; our one line says it.</summary>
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
