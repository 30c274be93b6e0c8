using Frolix.Engine;

namespace Frolix.Games.Werewolf;

/// <summary>The voice that tells the werewolf game: a folder of clips for each region, all with the same names.</summary>
public sealed class WolfAudioSet : Component
{
    /// <summary>The folders below assets/sound/narration.</summary>
    static readonly string[] l_entries = ["hk", "tw", "intl"];

    /// <summary>Null until the app's services have been made.</summary>
    public static WolfAudioSet? Instance { get; private set; }

    public string current { get; private set; } = l_entries[0];

    protected override void OnCreate() => Instance = this;

    protected override void OnDestroy() => Instance = null;

    /// <summary>Chooses a voice by its name. Where there is none of that name, the last one goes on.</summary>
    public void SetLocale(string name)
    {
        if (l_entries.Contains(name))
            current = name;
    }

    /// <summary>Says a clip, such as "night_start", over whatever sounds.</summary>
    public void Play(string name)
    {
        if (Assets.Find($"sound/narration/{current}/{name}.ogg") is { } path)
            user.audio.PlaySfx(Platform.Current.Mixer.Clip(path));
        else
            Log.Error($"clip missing: {name}, {current}");
    }
}
