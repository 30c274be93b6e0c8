using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The system's default sound device. It is opened by a worker; where there is none, the app stays silent.</summary>
public sealed unsafe class SdlSoundOutput : ISoundOutput
{
    static readonly TimeSpan TryAgain = TimeSpan.FromSeconds(10);

    readonly Lock gate = new();
    Action<Span<float>>? fill;
    float[] buffer = new float[4096];
    SDL_AudioStream* stream;
    GCHandle self;
    bool isDisposed;

    public bool IsSilent { get; private set; }

    public void Start(Action<Span<float>> fill)
    {
        this.fill = fill;
        Task.Run(Open);
    }

    public void Dispose()
    {
        lock (gate)
        {
            isDisposed = true;
            if (stream == null)
                return;
            SDL_DestroyAudioStream(stream);
            stream = null;
            self.Free();
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        }
    }

    void Open()
    {
        lock (gate)
        {
            if (isDisposed)
                return;
            QuietAlsa();
            HurryDevices();
            if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
            {
                Fail();
                return;
            }
            var spec = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
            self = GCHandle.Alloc(this);
            stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &spec, &Ask, GCHandle.ToIntPtr(self));
            if (stream != null && SDL_ResumeAudioStreamDevice(stream))
            {
                IsSilent = false;
                return;
            }
            Fail();
            SDL_DestroyAudioStream(stream);
            stream = null;
            self.Free();
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        }
    }

    void Fail()
    {
        if (!IsSilent)
            Log.Warning($"No sound: {SDL_GetError()}");
        IsSilent = true;
        // Somebody may plug something in.
        _ = Task.Delay(TryAgain, TimeProvider.System).ContinueWith(_ => Open(), TaskScheduler.Default);
    }

    /// <summary>Devices take and give 10 ms at a time. With the usual sizes, some systems keep a voice for a third of a second.</summary>
    internal static void HurryDevices() => SDL_SetHint("SDL_AUDIO_DEVICE_SAMPLE_FRAMES", "480");

    /// <summary>Linux's sound library prints a dozen lines of its own where there is no device; our one line says it.</summary>
    static void QuietAlsa()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out var library) && NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out var set))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<void>, int>)set)(&Ignore);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Ignore() { }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Ask(nint state, SDL_AudioStream* stream, int missingBytes, int _)
    {
        var output = (SdlSoundOutput)GCHandle.FromIntPtr(state).Target!;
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
