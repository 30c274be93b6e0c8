using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The device's microphone.</summary>
public interface IMicrophone : IDisposable
{
    /// <summary>
    /// Adds a listener, and switches the microphone on for the first one.
    /// Without a microphone or the user's permission, no samples arrive.
    /// </summary>
    /// <param name="onSamples">
    /// Called on a separate thread with <see cref="Mixer.Rate"/> samples per second, from -1 to 1.
    /// </param>
    void Start(SamplesHandler onSamples);

    /// <summary>Removes a listener, and switches the microphone off after the last one.</summary>
    void Stop(SamplesHandler onSamples);

    /// <summary>Why no samples arrive.</summary>
    MicrophoneError Error => MicrophoneError.None;
}

public enum MicrophoneError
{
    None,

    /// <summary>The device has no microphone.</summary>
    Missing,

    /// <summary>A microphone exists, but the system doesn't allow its use.</summary>
    Refused,
}

public delegate void SamplesHandler(ReadOnlySpan<float> samples);

/// <summary>Used if the device has no microphone.</summary>
public sealed class NoMicrophone : IMicrophone
{
    public void Start(SamplesHandler onSamples) { }

    public void Stop(SamplesHandler onSamples) { }

    public MicrophoneError Error => MicrophoneError.Missing;

    public void Dispose() { }
}

/// <summary>The system's default microphone. A worker thread opens it, because that can take long.</summary>
public sealed unsafe class SdlMicrophone : SdlSoundDevice, IMicrophone
{
    readonly float[] buffer = new float[4096];
    SamplesHandler? onSamples;

    /// <summary>
    /// Set when the last listener has left.
    /// The next listener gets a newly opened device, which may be another microphone.
    /// </summary>
    volatile bool mustClose;

    string lastError = "";
    bool wasOpened;

    /// <summary>
    /// Whether only zeros have arrived on a Mac.
    /// If the user has refused the microphone, a Mac still opens it, but it is silent.
    /// </summary>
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

        // A voice call opens the microphone again and again, so the same error is logged only once.
        if (error.Length > 0 && error != lastError)
            Log.Warning($"The microphone can't be opened: {error}");
        lastError = error;
    }

    /// <summary>
    /// Whether a microphone exists.
    /// While the sound server restarts, SDL can't tell. The result is then whether a microphone was ever opened.
    /// </summary>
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
