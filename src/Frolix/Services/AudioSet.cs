using Frolix.Engine;

namespace Frolix.Services;

/// <summary>Plays the sounds of assets/sound by their file names.</summary>
public static class AudioSet
{
    /// <summary>Switches to this music with a fade. Does nothing if this music was the last requested.</summary>
    public static void playBGM(string name)
    {
        if (user.audio != null && getBGM(name) is { } clip)
            user.audio.bgm = clip;
    }

    /// <summary>Plays an effect once. Other sounds continue.</summary>
    public static void playSFX(string name)
    {
        if (user.audio != null && getSFX(name) is { } clip)
            user.audio.PlaySfx(clip);
    }

    /// <summary>Reads effects in advance, because reading one takes longer than a frame.</summary>
    public static void preloadSFX(params IEnumerable<string> names) =>
        Platform.Current.Mixer.Preload(names.Select(getSFX).OfType<SoundClip>()).Forget();

    /// <summary>Plays the default sound of buttons.</summary>
    public static void playGenericSFX() => playSFX("sfx_genericBtn");

    public static SoundClip? getBGM(string name) => Find(name);

    public static SoundClip? getSFX(string name) => Find(name);

    static SoundClip? Find(string name)
    {
        if (Assets.Find($"sound/{name}.ogg") is { } path)
            return Platform.Current.Mixer.Clip(path);
        Assets.ReportMissing("sound", name);
        return null;
    }
}
