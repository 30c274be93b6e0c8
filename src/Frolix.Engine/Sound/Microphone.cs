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

    /// <summary>Why nothing is heard.</summary>
    MicrophoneTrouble Trouble => MicrophoneTrouble.None;
}

public enum MicrophoneTrouble
{
    None,

    /// <summary>The machine has no microphone.</summary>
    Missing,

    /// <summary>There is one, but the system doesn't give it.</summary>
    Refused,
}

public delegate void Heard(ReadOnlySpan<float> samples);

/// <summary>What a machine without a microphone has.</summary>
public sealed class NoMicrophone : IMicrophone
{
    public void Start(Heard heard) { }

    public void Stop(Heard heard) { }

    public MicrophoneTrouble Trouble => MicrophoneTrouble.Missing;

    public void Dispose() { }
}

/// <summary>The system's default microphone. Opening it can take long, so a worker does.</summary>
public sealed unsafe class SdlMicrophone : SdlSoundDevice, IMicrophone
{
    readonly float[] buffer = new float[4096];
    Heard? heard;

    /// <summary>Everybody had gone, so whoever comes now gets the device opened anew: it may be another one.</summary>
    volatile bool isOver;

    string reason = "";
    bool wasThere;

    /// <summary>On a Mac, a microphone that the user has refused opens like any other, but gives only zeros.</summary>
    bool mayBeRefused;

    public MicrophoneTrouble Trouble { get; private set; }

    public void Start(Heard heard)
    {
        this.heard += heard;
        Task.Run(Open);
    }

    public void Stop(Heard heard)
    {
        this.heard -= heard;
        isOver |= this.heard == null;
        Task.Run(CloseUnused);
    }

    public void Dispose()
    {
        heard = null;
        isOver = true;
        CloseUnused();
    }

    void Open()
    {
        lock (Gate)
        {
            CloseUnused();
            if (heard != null && !IsOpen)
                Reopen();
        }
    }

    void CloseUnused()
    {
        lock (Gate)
        {
            if (isOver)
                Close();
            isOver = false;
        }
    }

    private protected override void Reopen()
    {
        mayBeRefused = OperatingSystem.IsMacOS();
        var now = Open(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, 1, Mixer.Rate / 100, &Hear) ?? "";
        Trouble = now.Length == 0 ? MicrophoneTrouble.None
            : HasAny() ? MicrophoneTrouble.Refused
            : MicrophoneTrouble.Missing;
        wasThere |= now.Length == 0;

        // A call tries again and again.
        if (now.Length > 0 && now != reason)
            Log.Warning($"The microphone can't be opened: {now}");
        reason = now;
    }

    /// <summary>While the sound server restarts, it can't be asked.</summary>
    bool HasAny()
    {
        if (!StartSystem())
            return wasThere;
        using var all = SDL_GetAudioRecordingDevices();
        EndSystem();
        return all is { Count: > 0 };
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Hear(nint state, SDL_AudioStream* stream, int _, int _1)
    {
        var microphone = Find<SdlMicrophone>(state);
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
                    microphone.mayBeRefused &= !part.ContainsAnyExcept(0);
                    if (!microphone.mayBeRefused)
                        microphone.heard?.Invoke(part);
                }
        }
        catch (Exception e)
        {
            Log.Error($"What the microphone heard is lost: {e.Message}");
        }
    }
}
