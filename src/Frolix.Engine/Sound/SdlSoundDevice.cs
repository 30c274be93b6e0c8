using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>
/// What loudspeakers and microphone share. SDL starts and ends the system's sound as a whole:
/// when a device is lost, as all are while the sound server restarts, those in use are opened anew.
/// Everything here is called by workers, inside <see cref="Gate"/>.
/// </summary>
public abstract unsafe class SdlSoundDevice
{
    static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(2);
    static readonly List<SdlSoundDevice> openDevices = [];
    static HashSet<SDL_AudioDeviceID> knownDevices = [];
    static bool isWatching;

    SDL_AudioStream* stream;
    GCHandle handle;

    private protected static Lock Gate { get; } = new();

    /// <summary>
    /// Held while SDL starts or ends the system's sound, and while it is asked for events:
    /// then it also looks after the sound devices, and would write into memory that has just been given back.
    /// </summary>
    internal static Lock EventLock { get; } = new();

    private protected bool IsOpen => stream != null;

    /// <summary>Opens the device anew after it was lost.</summary>
    private protected abstract void Reopen();

    /// <param name="frames">
    /// Samples that the device takes or gives at a time.
    /// With the usual sizes, some systems keep a voice for a third of a second.
    /// </param>
    /// <param name="exchange">Takes or gives sound; its first argument is for <see cref="DeviceOf{T}"/>.</param>
    /// <returns>Why it can't be opened; null when it is open.</returns>
    private protected string? Open(
        SDL_AudioDeviceID device, int channels, int frames,
        delegate* unmanaged[Cdecl]<nint, SDL_AudioStream*, int, int, void> exchange)
    {
        if (!StartSdlAudio())
            return SDL_GetError();

        var driver = SDL_GetCurrentAudioDriver();
        // While the sound server is away, nobody may take its devices from it.
        SDL_SetHint("SDL_AUDIO_DRIVER", driver);
        // The others take all at once, and calls bear no more than 20 ms.
        var blockFrames = driver == "pulseaudio" ? frames : Math.Min(frames, Mixer.Rate / 50);
        SDL_SetHint("SDL_AUDIO_DEVICE_SAMPLE_FRAMES", $"{blockFrames}");

        var spec = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = channels, freq = Mixer.Rate };
        handle = GCHandle.Alloc(this);
        stream = SDL_OpenAudioDeviceStream(device, &spec, exchange, GCHandle.ToIntPtr(handle));
        openDevices.Add(this);
        if (stream == null || !SDL_ResumeAudioStreamDevice(stream))
        {
            var error = SDL_GetError() ?? "";
            Close();
            return error;
        }

        if (openDevices.Count == 1)
            knownDevices = ListDevices();
        if (!isWatching)
            ScheduleCheck();
        isWatching = true;
        return null;
    }

    /// <summary>Waits until its sound has been exchanged.</summary>
    private protected void Close()
    {
        if (!openDevices.Remove(this))
            return;
        SDL_DestroyAudioStream(stream);
        stream = null;
        handle.Free();
        StopSdlAudio();
    }

    private protected static bool StartSdlAudio()
    {
        // SDL's own way to PipeWire is lost when that restarts. As a default, this leaves the driver that Open keeps.
        if (OperatingSystem.IsLinux())
            SDL_SetHintWithPriority("SDL_AUDIO_DRIVER", "pulseaudio,pipewire,alsa", SDL_HintPriority.SDL_HINT_DEFAULT);
        lock (EventLock)
            return SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    private protected static void StopSdlAudio()
    {
        lock (EventLock)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    private protected static T DeviceOf<T>(nint handle) where T : SdlSoundDevice => (T)GCHandle.FromIntPtr(handle).Target!;

    static void ScheduleCheck() =>
        Task.Delay(CheckInterval, TimeProvider.System).ContinueWith(static _ => CheckDevices(), TaskScheduler.Default);

    /// <summary>SDL goes on with silence when a device is lost, and says nothing.</summary>
    static void CheckDevices()
    {
        lock (Gate)
        {
            isWatching = openDevices.Count > 0;
            if (!isWatching)
                return;

            var devices = ListDevices();
            if (!knownDevices.IsSubsetOf(devices))
            {
                SdlSoundDevice[] lost = [.. openDevices];
                foreach (var device in lost)
                    device.Close();
                foreach (var device in lost)
                    device.Reopen();
            }
            else
            {
                knownDevices = devices;
            }
        }
        ScheduleCheck();
    }

    static HashSet<SDL_AudioDeviceID> ListDevices()
    {
        using var speakers = SDL_GetAudioPlaybackDevices();
        using var microphones = SDL_GetAudioRecordingDevices();
        HashSet<SDL_AudioDeviceID> devices = [];
        for (var i = 0; i < speakers?.Count; i++)
            devices.Add(speakers[i]);
        for (var i = 0; i < microphones?.Count; i++)
            devices.Add(microphones[i]);
        return devices;
    }
}
