using Frolix.Engine;

namespace Frolix.Services;

/// <summary>Plays the sounds of assets/sound by their file names.</summary>
public static class AudioSet
{
    /// <summary>Makes this the music; nothing happens when it was the last asked for.</summary>
    public static void playBGM(string name)
    {
        if (user.audio != null && getBGM(name) is { } clip)
            user.audio.bgm = clip;
    }

    /// <summary>Plays an effect once, over whatever sounds.</summary>
    public static void playSFX(string name)
    {
        if (user.audio != null && getSFX(name) is { } clip)
            user.audio.PlaySfx(clip);
    }

    /// <summary>Reads effects before they are needed: that takes longer than a frame.</summary>
    public static void preloadSFX(params IEnumerable<string> names) =>
        Platform.Current.Mixer.Preload(names.Select(getSFX).OfType<SoundClip>()).Forget();

    /// <summary>The sound of every button without one of its own.</summary>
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
