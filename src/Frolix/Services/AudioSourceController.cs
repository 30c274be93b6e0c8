using System.Collections;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// Plays the music and the effects, and manages their volumes and fades.
/// Fades use unscaled time. They are linear in the volume, not in decibels.
/// </summary>
public sealed class AudioSourceController : Service
{
    const float dur_fade = .5f, RolloffTime = 1;
    const float bgm_duck = .8f;

    /// <summary>
    /// The music's volume while friends can be heard.
    /// The microphone also picks up the music, and the user's voice must be louder.
    /// </summary>
    const float MusicVolumeWithFriends = .15f;

    /// <summary>The volume of the songs in the song quiz while friends can be heard. They stay as loud as a voice.</summary>
    const float SongVolumeWithFriends = .4f;

    /// <summary>The music's volume while a narrator speaks, and the seconds for a complete fade to silence and back.</summary>
    const float MusicVolumeWithSpeech = .05f, SpeechFadeOutTime = .3f, SpeechFadeInTime = 2;
    const float MinVolume = .0001f;

    static readonly string[] PreloadedEffects = ["sfx_genericBtn", "card_flip", "card_push", "ding", "correct", "dice", "alert"];

    Mixer mixer = null!;
    string current_bgm_group = "group_bgm";
    SoundClip? current_bgm;
    float current_bgm_rolloff = 1, current_sfx_rolloff = 1;
    float musicVolumeForFriends = 1, songVolumeForFriends = 1;
    float current_vol_bgm = -1, current_vol_sfx = -1;
    float musicVolumeForSpeech = 1;
    bool isMuted;

    /// <summary>When the speech on another device will end.</summary>
    double remoteSpeechUntil;
    Routine? c_switch_bgm_group, c_switch_bgm, c_sfx_rolloff;

    public static AudioSourceController Instance => FindService<AudioSourceController>();

    public SoundSource as_bgm { get; private set; } = null!;

    public SoundSource as_sfx { get; private set; } = null!;

    /// <summary>Plays the narrator's speech. The music gets quieter meanwhile.</summary>
    public SoundSource as_speech { get; private set; } = null!;

    /// <summary>Whether speech is playing, or the music hasn't returned to its full volume afterwards.</summary>
    public bool IsMusicLoweredForSpeech => IsSpeechPlaying || musicVolumeForSpeech < 1;

    /// <summary>Whether speech is playing on this device or on another one at the table.</summary>
    public bool IsSpeechPlaying => as_speech.IsPlaying || Clocks.UnscaledTime < remoteSpeechUntil;

    /// <summary>
    /// Called before each effect. If it returns true, the effect isn't played, because only speech is allowed.
    /// </summary>
    public Func<bool> AllowsOnlySpeech { get; set; } = static () => false;

    /// <summary>
    /// Called in each frame.
    /// Returns whether other devices may be playing speech that this device doesn't know of. The music is silent then.
    /// </summary>
    public Func<bool> MightMissSpeech { get; set; } = static () => false;

    /// <summary>Silences the music and the effects without changing the user's volumes.</summary>
    public bool IsMuted
    {
        get => isMuted;
        set
        {
            isMuted = value;
            UpdateVolumes();
        }
    }

    /// <summary>Music volume, 0 to 1.</summary>
    public float vol_bgm
    {
        get => current_vol_bgm;
        set => SetVolume("bgm", ref current_vol_bgm, value);
    }

    /// <summary>Effects volume, 0 to 1.</summary>
    public float vol_sfx
    {
        get => current_vol_sfx;
        set => SetVolume("sfx", ref current_vol_sfx, value);
    }

    /// <summary>Lowers the music to this fraction of its volume. 1 restores it.</summary>
    public float bgm_rolloff
    {
        get => current_bgm_rolloff;
        set => FadeRolloff("bgm_rolloff", ref current_bgm_rolloff, value);
    }

    public float sfx_rolloff
    {
        get => current_sfx_rolloff;
        set => c_sfx_rolloff = FadeRolloff("sfx_rolloff", ref current_sfx_rolloff, value) ?? c_sfx_rolloff;
    }

    /// <summary>Whether friends' voices come from the loudspeakers. The music and the songs are lowered then.</summary>
    public bool AreFriendsAudible
    {
        set
        {
            FadeRolloff("friends", ref musicVolumeForFriends, value ? MusicVolumeWithFriends : 1);
            FadeRolloff("song", ref songVolumeForFriends, value ? SongVolumeWithFriends : 1);
        }
    }

    /// <summary>The music that was requested last. New music replaces the old music with a fade.</summary>
    public SoundClip? bgm
    {
        get => current_bgm;
        set
        {
            if (value == current_bgm)
                return;
            current_bgm = value;
            c_switch_bgm?.Stop();
            c_switch_bgm = StartRoutine(SwitchMusic(value));
        }
    }

    /// <summary>The mixer group that can be heard: "group_bgm", or "group_draw" for the music of the drawing game.</summary>
    public string bgm_group
    {
        get => current_bgm_group;
        set
        {
            if (value == current_bgm_group)
                return;
            var from = current_bgm_group;
            current_bgm_group = value;
            c_switch_bgm_group?.Stop();
            c_switch_bgm_group = StartRoutine(SwitchGroup(from, value));
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        mixer = Platform.Current.Mixer;
        mixer.AddGroup("friends");
        mixer.AddGroup("under_speech", "friends");
        mixer.AddGroup("bgm", "under_speech");
        mixer.AddGroup("bgm_rolloff", "bgm");
        mixer.AddGroup("bgm_duck", "bgm_rolloff", Vol2DB(bgm_duck));
        mixer.AddGroup("group_bgm", "bgm_duck");
        mixer.AddGroup("bgm_fade", "group_bgm");
        // The drawing game applies the user's volume to its sources itself.
        mixer.AddGroup("group_draw", "friends");
        // The song quiz needs its songs, so the user's music volume doesn't apply to them.
        mixer.AddGroup("song");
        mixer.AddGroup("sfx");
        mixer.AddGroup("sfx_rolloff", "sfx");

        as_bgm = new SoundSource(mixer, "bgm_fade") { Loop = true };
        as_sfx = new SoundSource(mixer, "sfx_rolloff");
        as_speech = new SoundSource(mixer, "sfx");

        user.data.UpdatedBGM += UpdateVolumes;
        user.data.UpdatedSE += UpdateVolumes;
        GenericMenuViewBtn.PlaySFX = AudioSet.playSFX;
        GenericMenuViewBtn.PlayGenericSFX = AudioSet.playGenericSFX;
    }

    protected override void OnStart() => StartRoutine(PreloadEffects());

    protected override void OnStep()
    {
        var goal = MightMissSpeech() ? 0
            : IsSpeechPlaying ? MusicVolumeWithSpeech
            : 1;
        if (musicVolumeForSpeech == goal)
            return;
        musicVolumeForSpeech = Math.Clamp(
            goal,
            musicVolumeForSpeech - Clocks.UnscaledDelta / SpeechFadeOutTime,
            musicVolumeForSpeech + Clocks.UnscaledDelta / SpeechFadeInTime);
        mixer.SetVolume("under_speech", Vol2DB(musicVolumeForSpeech));
    }

    void UpdateVolumes() => (vol_bgm, vol_sfx) = isMuted ? (0, 0) : (user.data.bgm, user.data.se);

    /// <summary>Restores the effects' full volume immediately, for an effect that is about to play.</summary>
    public void RestoreEffects()
    {
        c_sfx_rolloff?.Stop();
        current_sfx_rolloff = 1;
        mixer.SetVolume("sfx_rolloff", 0);
    }

    /// <summary>Plays a clip in place of the last one, after the music has become quiet.</summary>
    public void PlaySpeech(SoundClip clip)
    {
        as_speech.Clip = clip;
        as_speech.PlayAt(mixer.Time + SpeechFadeOutTime);
    }

    /// <summary>Lowers the music while another device at the table plays this clip.</summary>
    public void LowerMusicFor(SoundClip clip) => remoteSpeechUntil = Clocks.UnscaledTime + SpeechFadeOutTime + clip.Length;

    /// <summary>Stops the speech. The music returns even if another device is still speaking.</summary>
    public void StopSpeech()
    {
        as_speech.Stop();
        remoteSpeechUntil = 0;
    }

    /// <summary>Plays a clip once. Other sounds continue.</summary>
    public void PlaySfx(SoundClip clip)
    {
        if (!AllowsOnlySpeech())
            as_sfx.PlayOneShot(clip);
    }

    /// <summary>Plays a clip until it ends or <see cref="StopSFX"/> is called. It replaces the last such clip.</summary>
    public void PlayStoppableSFX(SoundClip clip)
    {
        if (AllowsOnlySpeech())
            return;
        as_sfx.Clip = clip;
        as_sfx.Play();
    }

    public void StopSFX() => as_sfx.Stop();

    /// <summary>Fades a mixer parameter to a volume from 0 to 1.</summary>
    public Routine StartFade(string param, float duration, float target) => StartRoutine(Fade(param, duration, target));

    public static float Vol2DB(float volume) => 20 * MathF.Log10(Math.Clamp(volume, MinVolume, 1));

    public static float DB2Vol(float decibels) => MathF.Pow(10, decibels / 20);

    void SetVolume(string param, ref float current, float value)
    {
        if (value == current)
            return;
        current = value;
        mixer.SetVolume(param, Vol2DB(value));
    }

    Routine? FadeRolloff(string param, ref float current, float value)
    {
        if (value == current)
            return null;
        current = value;
        return StartFade(param, RolloffTime, value);
    }

    IEnumerator Fade(string param, float duration, float target)
    {
        var start = DB2Vol(mixer.GetVolume(param));
        var goal = Math.Clamp(target, MinVolume, 1);
        for (var elapsed = 0f; elapsed < duration;)
        {
            elapsed += Clocks.UnscaledDelta;
            mixer.SetVolume(param, Vol2DB(start + (goal - start) * Math.Min(elapsed / duration, 1)));
            yield return null;
        }
    }

    IEnumerator SwitchMusic(SoundClip? next)
    {
        var isFirst = as_bgm.Clip == null;
        if (!isFirst)
            yield return FadeAndWait("bgm_fade", 0);
        as_bgm.Clip = next;
        as_bgm.Play();
        if (!isFirst)
            yield return FadeAndWait("bgm_fade", 1);
    }

    IEnumerator SwitchGroup(string from, string to)
    {
        mixer.SetVolume(to, -20);
        yield return FadeAndWait(from, 0);
        yield return FadeAndWait(to, 1);
    }

    /// <summary>
    /// Waits for a fade.
    /// The fade is a separate routine, so that it finishes even if the music is switched again and this wait ends.
    /// </summary>
    Wait FadeAndWait(string param, float target)
    {
        var fade = StartFade(param, dur_fade, target);
        return Wait.Until(() => !fade.IsRunning);
    }

    /// <summary>Decodes frequent effects after the start-up, so that the first tap sounds without a delay.</summary>
    IEnumerator PreloadEffects()
    {
        yield return Wait.RealSeconds(1);
        AudioSet.preloadSFX(PreloadedEffects);
    }
}
