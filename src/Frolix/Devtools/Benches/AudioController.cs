using Frolix.Engine;
using Frolix.Framework;
using NVorbis;

namespace Frolix.Devtools.Benches;

/// <summary>
/// Plays the sounds of the sound page. Sources fade in and out, and music and effects can be muted permanently.
/// It also creates clips from many copies of a sound, for example the clicks of a wheel that slows down.
/// </summary>
sealed class AudioController : Component
{
    /// <summary>The change of the volume in a second.</summary>
    const float f_rolloff = .5f;

    const string Music = "bench_music", Effects = "bench_sfx";

    readonly Mixer mixer = Platform.Current.Mixer;

    /// <summary>The target volumes of the sources that are fading.</summary>
    readonly Dictionary<SoundSource, float> fadeTargets = [];

    float _defaultBGM = .8f, _defaultSFX = 1;

    public AudioController()
    {
        mixer.AddGroup(Music);
        mixer.AddGroup(Effects);
        audioSource_music = new(mixer, Music) { Loop = true };
        audioSource_SFX = new(mixer, Effects);
        Mute(Music, !IsMusicOn);
        Mute(Effects, !IsSoundOn);
    }

    public SoundSource audioSource_music { get; }

    public SoundSource audioSource_SFX { get; }

    public static bool IsMusicOn => Preferences.GetInt("isMusicOn", 1) == 1;

    public static bool IsSoundOn => Preferences.GetInt("isSoundOn", 1) == 1;

    public void ToggleMusic()
    {
        Preferences.SetInt("isMusicOn", IsMusicOn ? 0 : 1);
        Mute(Music, !IsMusicOn);
    }

    public void ToggleSFX()
    {
        Preferences.SetInt("isSoundOn", IsSoundOn ? 0 : 1);
        Mute(Effects, !IsSoundOn);
    }

    void Mute(string group, bool mute) => mixer.SetVolume(group, mute ? -80 : 0);

    /// <summary>Fades to the new volume.</summary>
    public void SetBGMVolume(float volume)
    {
        _defaultBGM = volume * .8f;
        if (!IsFadingOut(audioSource_music))
            fadeTargets[audioSource_music] = _defaultBGM;
    }

    public void SetSFXVolume(float volume) => audioSource_SFX.Volume = _defaultSFX = volume;

    /// <summary>Creates another source for effects.</summary>
    public SoundSource CreateSource() => new(mixer, Effects);

    public void PlayOneShot(SoundClip clip) => audioSource_SFX.PlayOneShot(clip);

    public void FadeInMusic(SoundClip clip) => FadeIn(audioSource_music, clip, _defaultBGM);

    public void FadeOutMusic() => FadeOut(audioSource_music);

    public void FadeInLoopSFX(SoundSource source, SoundClip clip) => FadeIn(source, clip, _defaultSFX);

    public void FadeOutLoopSFX(SoundSource source) => FadeOut(source);

    bool IsFadingOut(SoundSource source) => fadeTargets.TryGetValue(source, out var goal) && goal == 0;

    void FadeIn(SoundSource source, SoundClip clip, float volume)
    {
        fadeTargets[source] = volume;
        // If the clip is just fading out, it fades in again.
        if (source.Clip == clip && source.IsPlaying)
            return;
        source.Clip = clip;
        source.Volume = 0;
        source.Loop = true;
        source.Play();
    }

    void FadeOut(SoundSource source) => fadeTargets[source] = 0;

    protected override void OnStep()
    {
        foreach (var (source, goal) in fadeTargets.ToArray())
        {
            var maxChange = f_rolloff * Clocks.Delta;
            source.Volume += Math.Clamp(goal - source.Volume, -maxChange, maxChange);
            if (source.Volume != goal)
                continue;
            fadeTargets.Remove(source);
            if (goal == 0)
                source.Stop();
        }
    }

    protected override void OnDestroy()
    {
        foreach (var source in fadeTargets.Keys.Append(audioSource_music))
            source.Stop();
    }

    /// <summary>
    /// When the copies start, in seconds.
    /// For each fraction of the time, the curve returns the fraction of the copies that have started.
    /// </summary>
    public static IEnumerable<float> StartTimes(float playbackTime, int loopTimes, float length, Curve curve)
    {
        var started = 0;
        for (var t = 0f; ; t = Math.Min(1, t + length / loopTimes))
        {
            for (; started + 1 <= curve(t) * loopTimes; started++)
                yield return t * playbackTime;
            if (t == 1)
                yield break;
        }
    }

    /// <summary>Creates a clip from many copies of a sound. The later copies are quieter.</summary>
    public static SoundClip CreateLoopingAudioClipFromCurve(
        float playbackTime, int loopTimes, string sourceClip, Curve curve, float lowestVolume)
    {
        using var reader = new VorbisReader(Assets.Find($"sound/{sourceClip}.ogg")!);
        var rate = reader.SampleRate;
        var channels = reader.Channels;
        var samples = new float[reader.TotalSamples * channels];
        for (int position = 0, read; (read = reader.ReadSamples(samples, position, samples.Length - position)) > 0;)
            position += read;

        var mixed = new float[samples.Length + (int)(playbackTime * rate) * channels];
        foreach (var start in StartTimes(playbackTime, loopTimes, (float)samples.Length / channels / rate, curve))
        {
            var first = (int)(start * rate) * channels;
            var volume = 1 - (1 - lowestVolume) * curve(start / playbackTime);
            for (var i = 0; i < samples.Length; i++)
                mixed[first + i] += samples[i] * volume;
        }

        var filter = new TestAudioFilter();
        filter.Init(mixed.Length / channels, channels, rate);
        filter.OnAudioFilterRead(mixed);
        return filter.GetClip(Platform.Current.Files.PathOf("sfx_dynamic_loop.wav"));
    }
}
