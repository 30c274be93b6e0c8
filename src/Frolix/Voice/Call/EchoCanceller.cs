using System.Runtime.InteropServices;
using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>
/// Takes what the loudspeakers play out of what the microphone hears, both at 16,000 samples a second. It finds out by
/// itself how much later the microphone hears it, up to half a second, and follows when that changes. Where its library
/// doesn't load, the microphone is turned down instead.
/// </summary>
sealed unsafe partial class EchoCanceller
{
    const string Library = "webrtc-apm";

    /// <summary>Samples in the 10 ms that are worked on at a time.</summary>
    const int Rate = 16_000, Step = Rate / 100;

    /// <summary>Its library loads on this machine.</summary>
    static readonly bool isLibraryLoaded = TryLoadLibrary();

    readonly nint module, streamConfig;
    readonly EchoDamper damper = new();

    public EchoCanceller()
    {
        if (!isLibraryLoaded)
            return;
        module = webrtc_apm_create();
        streamConfig = webrtc_apm_stream_config_create(Rate, 1);

        var settings = webrtc_apm_config_create();
        webrtc_apm_config_set_echo_canceller(settings, 1, 0);
        webrtc_apm_apply_config(module, settings);
        webrtc_apm_config_destroy(settings);
    }

    /// <summary>Not by a call of its own: the microphone's thread may still be at work when a call ends.</summary>
    ~EchoCanceller()
    {
        if (!isLibraryLoaded)
            return;
        webrtc_apm_destroy(module);
        webrtc_apm_stream_config_destroy(streamConfig);
    }

    /// <param name="microphone">Left with what isn't echo. As long as the other, in steps of 10 ms.</param>
    /// <param name="speaker">What was played meanwhile, or before; never later.</param>
    public void Process(Span<float> microphone, ReadOnlySpan<float> speaker)
    {
        if (!isLibraryLoaded)
        {
            damper.Process(microphone, speaker);
            return;
        }
        fixed (float* heard = microphone, played = speaker)
            for (var at = 0; at < microphone.Length; at += Step)
            {
                float* near = heard + at, far = played + at;
                webrtc_apm_analyze_reverse_stream(module, &far, streamConfig);
                webrtc_apm_process_stream(module, &near, streamConfig, streamConfig, &near);
            }
        GC.KeepAlive(this);
    }

    /// <summary>There is none for Windows on ARM, and Linux needs to be from 2024 (glibc 2.38) or later.</summary>
    static bool TryLoadLibrary()
    {
        try
        {
            webrtc_apm_config_destroy(webrtc_apm_config_create());
            return true;
        }
        catch (Exception e) when (e is DllNotFoundException or BadImageFormatException or EntryPointNotFoundException)
        {
            Log.Info($"The microphone is turned down while others speak: {e.Message.Split('\n')[0]}");
            return false;
        }
    }

    [LibraryImport(Library)]
    private static partial nint webrtc_apm_create();

    [LibraryImport(Library)]
    private static partial void webrtc_apm_destroy(nint module);

    [LibraryImport(Library)]
    private static partial nint webrtc_apm_config_create();

    [LibraryImport(Library)]
    private static partial void webrtc_apm_config_destroy(nint settings);

    [LibraryImport(Library)]
    private static partial void webrtc_apm_config_set_echo_canceller(nint settings, int isOn, int isForPhones);

    [LibraryImport(Library)]
    private static partial int webrtc_apm_apply_config(nint module, nint settings);

    [LibraryImport(Library)]
    private static partial nint webrtc_apm_stream_config_create(int rate, nuint channels);

    [LibraryImport(Library)]
    private static partial void webrtc_apm_stream_config_destroy(nint config);

    [LibraryImport(Library)]
    private static partial int webrtc_apm_process_stream(nint module, float** input, nint inputConfig, nint outputConfig, float** output);

    [LibraryImport(Library)]
    private static partial int webrtc_apm_analyze_reverse_stream(nint module, float** played, nint config);
}
