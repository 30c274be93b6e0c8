using System.Runtime.InteropServices;
using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>
/// Removes the sound of the loudspeakers from the microphone's sound, both at 16,000 samples a second.
/// The delay between them is found automatically, up to half a second.
/// If the library doesn't load, the microphone is turned down instead.
/// </summary>
sealed unsafe partial class EchoCanceller
{
    const string Library = "webrtc-apm";

    /// <summary>Samples in a second, and in the 10 ms that are processed at a time.</summary>
    const int Rate = 16_000, Step = Rate / 100;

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

    /// <summary>
    /// There is no Dispose method, because the microphone's thread may still use this object when a call ends.
    /// </summary>
    ~EchoCanceller()
    {
        if (!isLibraryLoaded)
            return;
        webrtc_apm_destroy(module);
        webrtc_apm_stream_config_destroy(streamConfig);
    }

    /// <param name="microphone">The recorded sound, in steps of 10 ms. The echo is removed from it.</param>
    /// <param name="speaker">
    /// The sound that was played at the same time or earlier, never later. It has the same length.
    /// </param>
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

    /// <summary>The library doesn't exist for Windows on ARM, and needs a Linux from 2024 (glibc 2.38) or later.</summary>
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
