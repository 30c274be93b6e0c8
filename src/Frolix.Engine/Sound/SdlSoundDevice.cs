using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>
/// The common part of loudspeakers and microphone. When a device is lost, all open devices are reopened,
/// because SDL can only restart the whole sound system. For example, a restart of the sound server loses all devices.
/// Devices are opened and closed inside <see cref="Gate"/>.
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
    /// Held while SDL starts or ends the sound system, and while events are read.
    /// Reading events also updates SDL's list of sound devices. Without the lock, this could write to freed memory.
    /// </summary>
    internal static Lock EventLock { get; } = new();

    private protected bool IsOpen => stream != null;

    /// <summary>Opens the device, also after it was lost.</summary>
    private protected abstract void Reopen();

    /// <param name="frames">
    /// How many frames the device requests or delivers at a time.
    /// With their default sizes, some systems delay a voice by a third of a second.
    /// </param>
    /// <param name="exchange">
    /// The callback that provides or receives the sound. Its first argument is for <see cref="DeviceOf{T}"/>.
    /// </param>
    /// <returns>The error. Null if the device is open.</returns>
    private protected string? Open(
        SDL_AudioDeviceID device, int channels, int frames,
        delegate* unmanaged[Cdecl]<nint, SDL_AudioStream*, int, int, void> exchange)
    {
        if (!StartSdlAudio())
            return SDL_GetError();

        var driver = SDL_GetCurrentAudioDriver();
        // Keeps this driver. While the sound server restarts, another driver would take the devices away from it.
        SDL_SetHint("SDL_AUDIO_DRIVER", driver);
        // Other drivers request the whole buffer at once, and voice calls tolerate at most 20 ms.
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

    /// <summary>Closes the device after its running callback has returned.</summary>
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
        // SDL's own PipeWire driver stops working when PipeWire restarts, so PulseAudio comes first.
        // This hint has a low priority and doesn't replace the driver that Open has set.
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

    /// <summary>Reopens all devices if one was lost. SDL doesn't report the loss, and continues with silence.</summary>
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
