using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The machine's microphone.</summary>
public interface IMicrophone : IDisposable
{
    /// <summary>Switches it on, for one more who listens. Where there is none, or the user forbids it, nothing is ever heard.</summary>
    /// <param name="onSamples">Gets what was heard, <see cref="Mixer.Rate"/> samples a second from -1 to 1, on a thread of its own.</param>
    void Start(SamplesHandler onSamples);

    /// <summary>One no longer listens; with the last one it is switched off.</summary>
    void Stop(SamplesHandler onSamples);

    /// <summary>Why nothing is heard.</summary>
    MicrophoneError Error => MicrophoneError.None;
}

public enum MicrophoneError
{
    None,

    /// <summary>The machine has no microphone.</summary>
    Missing,

    /// <summary>There is one, but the system doesn't give it.</summary>
    Refused,
}

public delegate void SamplesHandler(ReadOnlySpan<float> samples);

/// <summary>What a machine without a microphone has.</summary>
public sealed class NoMicrophone : IMicrophone
{
    public void Start(SamplesHandler onSamples) { }

    public void Stop(SamplesHandler onSamples) { }

    public MicrophoneError Error => MicrophoneError.Missing;

    public void Dispose() { }
}

/// <summary>The system's default microphone. Opening it can take long, so a worker does.</summary>
public sealed unsafe class SdlMicrophone : SdlSoundDevice, IMicrophone
{
    readonly float[] buffer = new float[4096];
    SamplesHandler? onSamples;

    /// <summary>Everybody had gone, so whoever comes now gets the device opened anew: it may be another one.</summary>
    volatile bool mustClose;

    string lastError = "";
    bool wasOpened;

    /// <summary>On a Mac, a microphone that the user has refused opens like any other, but gives only zeros.</summary>
    bool isPossiblyRefused;

    public MicrophoneError Error { get; private set; }

    public void Start(SamplesHandler onSamples)
    {
        this.onSamples += onSamples;
        Task.Run(Open);
    }

    public void Stop(SamplesHandler onSamples)
    {
        this.onSamples -= onSamples;
        mustClose |= this.onSamples == null;
        Task.Run(CloseUnused);
    }

    public void Dispose()
    {
        onSamples = null;
        mustClose = true;
        CloseUnused();
    }

    void Open()
    {
        lock (Gate)
        {
            CloseUnused();
            if (onSamples != null && !IsOpen)
                Reopen();
        }
    }

    void CloseUnused()
    {
        lock (Gate)
        {
            if (mustClose)
                Close();
            mustClose = false;
        }
    }

    private protected override void Reopen()
    {
        isPossiblyRefused = OperatingSystem.IsMacOS();
        var error = Open(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, 1, Mixer.Rate / 100, &HandleSamples) ?? "";
        Error = error.Length == 0 ? MicrophoneError.None
            : HasMicrophone() ? MicrophoneError.Refused
            : MicrophoneError.Missing;
        wasOpened |= error.Length == 0;

        // A call tries again and again.
        if (error.Length > 0 && error != lastError)
            Log.Warning($"The microphone can't be opened: {error}");
        lastError = error;
    }

    /// <summary>While the sound server restarts, it can't be asked.</summary>
    bool HasMicrophone()
    {
        if (!StartSdlAudio())
            return wasOpened;
        using var all = SDL_GetAudioRecordingDevices();
        StopSdlAudio();
        return all is { Count: > 0 };
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void HandleSamples(nint state, SDL_AudioStream* stream, int _, int _1)
    {
        var microphone = DeviceOf<SdlMicrophone>(state);
        var samples = microphone.buffer;
        try
        {
            fixed (float* data = samples)
                while (true)
                {
                    var bytes = SDL_GetAudioStreamData(stream, (nint)data, samples.Length * sizeof(float));
                    if (bytes <= 0)
                        break;
                    var part = samples.AsSpan(0, bytes / sizeof(float));
                    microphone.isPossiblyRefused &= !part.ContainsAnyExcept(0);
                    if (!microphone.isPossiblyRefused)
                        microphone.onSamples?.Invoke(part);
                }
        }
        catch (Exception e)
        {
            Log.Error($"What the microphone heard is lost: {e.Message}");
        }
    }
}
