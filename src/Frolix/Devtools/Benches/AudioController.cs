using Frolix.Engine;
using Frolix.Framework;
using NVorbis;

namespace Frolix.Devtools.Benches;

/// <summary>
/// Sounds beside the app's own: each source fades in and out by itself, and music and effects can be muted for good.
/// It also makes one sound out of many copies of another, such as the clicks of a wheel that runs down.
/// </summary>
sealed class AudioController : Component
{
    /// <summary>Volume that a fade covers in a second.</summary>
    const float f_rolloff = .5f;

    const string Music = "bench_music", Effects = "bench_sfx";

    readonly Mixer mixer = Platform.Current.Mixer;

    /// <summary>The volume that each source is on its way to.</summary>
    readonly Dictionary<SoundSource, float> fading = [];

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

    void Mute(string group, bool mute) => mixer.SetFloat(group, mute ? -80 : 0);

    /// <summary>Glides there.</summary>
    public void SetBGMVolume(float volume)
    {
        _defaultBGM = volume * .8f;
        if (!IsLeaving(audioSource_music))
            fading[audioSource_music] = _defaultBGM;
    }

    public void SetSFXVolume(float volume) => audioSource_SFX.Volume = _defaultSFX = volume;

    /// <summary>Another source for effects.</summary>
    public SoundSource NewSource() => new(mixer, Effects);

    public void PlayOneShot(SoundClip clip) => audioSource_SFX.PlayOneShot(clip);

    public void FadeInMusic(SoundClip clip) => FadeIn(audioSource_music, clip, _defaultBGM);

    public void FadeOutMusic() => FadeOut(audioSource_music);

    public void FadeInLoopSFX(SoundSource source, SoundClip clip) => FadeIn(source, clip, _defaultSFX);

    public void FadeOutLoopSFX(SoundSource source) => FadeOut(source);

    bool IsLeaving(SoundSource source) => fading.TryGetValue(source, out var goal) && goal == 0;

    void FadeIn(SoundSource source, SoundClip clip, float volume)
    {
        fading[source] = volume;
        // One that was about to end turns round.
        if (source.Clip == clip && source.IsPlaying)
            return;
        source.Clip = clip;
        source.Volume = 0;
        source.Loop = true;
        source.Play();
    }

    void FadeOut(SoundSource source) => fading[source] = 0;

    protected override void OnStep()
    {
        foreach (var (source, goal) in fading.ToArray())
        {
            var most = f_rolloff * Clocks.Delta;
            source.Volume += Math.Clamp(goal - source.Volume, -most, most);
            if (source.Volume != goal)
                continue;
            fading.Remove(source);
            if (goal == 0)
                source.Stop();
        }
    }

    protected override void OnDestroy()
    {
        foreach (var source in fading.Keys.Append(audioSource_music))
            source.Stop();
    }

    /// <summary>When the copies begin, in seconds: the curve tells how many of them there are at each share of the time.</summary>
    public static IEnumerable<float> Starts(float playbackTime, int loopTimes, float length, Curve curve)
    {
        var used = 0;
        for (var t = 0f; ; t = Math.Min(1, t + length / loopTimes))
        {
            for (; used + 1 <= curve(t) * loopTimes; used++)
                yield return t * playbackTime;
            if (t == 1)
                yield break;
        }
    }

    /// <summary>Copies of a sound of the app, the later the quieter.</summary>
    public static SoundClip CreateLoopingAudioClipFromCurve(
        float playbackTime, int loopTimes, string sourceClip, Curve curve, float lowestVolume)
    {
        using var reader = new VorbisReader(Assets.Find($"sound/{sourceClip}.ogg")!);
        var rate = reader.SampleRate;
        var channels = reader.Channels;
        var one = new float[reader.TotalSamples * channels];
        for (int at = 0, read; (read = reader.ReadSamples(one, at, one.Length - at)) > 0;)
            at += read;

        var whole = new float[one.Length + (int)(playbackTime * rate) * channels];
        foreach (var start in Starts(playbackTime, loopTimes, (float)one.Length / channels / rate, curve))
        {
            var first = (int)(start * rate) * channels;
            var volume = 1 - (1 - lowestVolume) * curve(start / playbackTime);
            for (var i = 0; i < one.Length; i++)
                whole[first + i] += one[i] * volume;
        }

        var kept = new TestAudioFilter();
        kept.Init(whole.Length / channels, channels, rate);
        kept.OnAudioFilterRead(whole);
        return kept.GetClip(Platform.Current.Files.PathOf("sfx_dynamic_loop.wav"));
    }
}
