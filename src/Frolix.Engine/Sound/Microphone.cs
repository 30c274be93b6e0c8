using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The machine's microphone.</summary>
public interface IMicrophone : IDisposable
{
    /// <summary>Switches it on, for one more who listens. Where there is none, or the user forbids it, nothing is ever heard.</summary>
    /// <param name="heard">Gets what was heard, <see cref="Mixer.Rate"/> samples a second from -1 to 1, on a thread of its own.</param>
    void Start(Heard heard);

    /// <summary>One no longer listens; with the last one it is switched off.</summary>
    void Stop(Heard heard);
}

public delegate void Heard(ReadOnlySpan<float> samples);

/// <summary>What a machine without a microphone has.</summary>
public sealed class NoMicrophone : IMicrophone
{
    public void Start(Heard heard) { }

    public void Stop(Heard heard) { }

    public void Dispose() { }
}

/// <summary>The system's default microphone. Opening it can take long, so a worker does.</summary>
public sealed unsafe class SdlMicrophone : IMicrophone
{
    readonly Lock gate = new();
    readonly float[] buffer = new float[4096];
    Heard? heard;
    SDL_AudioStream* stream;
    GCHandle self;

    /// <summary>Everybody had gone, so whoever comes now gets the device opened anew: it may be another one.</summary>
    volatile bool isOver;

    /// <summary>The device was pulled out. What still comes is silence that nobody heard.</summary>
    volatile bool isGone;

    int silent;
    string trouble = "";

    public void Start(Heard heard)
    {
        this.heard += heard;
        Task.Run(Open);
    }

    public void Stop(Heard heard)
    {
        this.heard -= heard;
        isOver |= this.heard == null;
        Task.Run(Close);
    }

    public void Dispose()
    {
        heard = null;
        isOver = true;
        Close();
    }

    void Open()
    {
        lock (gate)
        {
            Close();
            SdlSoundOutput.HurryDevices();
            if (heard == null || stream != null || !SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
                return;
            var spec = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 1, freq = Mixer.Rate };
            self = GCHandle.Alloc(this);
            stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, &spec, &Hear, GCHandle.ToIntPtr(self));
            isGone = false;
            if (stream != null && SDL_ResumeAudioStreamDevice(stream))
            {
                trouble = "";
                return;
            }
            // A call tries again and again.
            if (SDL_GetError() is { } now && now != trouble)
                Log.Warning($"The microphone can't be opened: {trouble = now}");
            Release();
        }
    }

    void Close()
    {
        lock (gate)
        {
            if (isOver && self.IsAllocated)
                Release();
            isOver = false;
        }
    }

    void Release()
    {
        // Waits for a running call of Hear.
        SDL_DestroyAudioStream(stream);
        stream = null;
        self.Free();
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    /// <summary>After each second of utter silence.</summary>
    void LookForDevice()
    {
        var count = 0;
        SDL_free(SDL_GetAudioRecordingDevices(&count));
        isGone = count == 0;
    }

    void Hear(ReadOnlySpan<float> samples)
    {
        silent = samples.ContainsAnyExcept(0) ? 0 : silent + samples.Length;
        if (silent >= Mixer.Rate)
        {
            silent = 0;
            Task.Run(LookForDevice);
        }
        if (!isGone)
            heard?.Invoke(samples);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Hear(nint state, SDL_AudioStream* stream, int _, int _1)
    {
        var microphone = (SdlMicrophone)GCHandle.FromIntPtr(state).Target!;
        var samples = microphone.buffer;
        try
        {
            fixed (float* data = samples)
                for (int bytes; (bytes = SDL_GetAudioStreamData(stream, (nint)data, samples.Length * sizeof(float))) > 0;)
                    microphone.Hear(samples.AsSpan(0, bytes / sizeof(float)));
        }
        catch (Exception e)
        {
            Log.Error($"What the microphone heard is lost: {e.Message}");
        }
    }
}
