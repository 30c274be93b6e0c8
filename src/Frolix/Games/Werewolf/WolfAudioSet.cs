using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The narrator's voice. Each region has a folder of clips, and the clips have the same names in all folders.
/// </summary>
public sealed class WolfAudioSet : Service, IRegional
{
    /// <summary>The folders below assets/sound/narration.</summary>
    static readonly string[] l_entries = ["hk", "tw", "intl"];

    public static WolfAudioSet Instance => FindService<WolfAudioSet>();

    /// <summary>Whether it is night for players at one table. Then a sound could reveal who has a turn.</summary>
    static bool IsVillageAsleep =>
        !user.room.HasLeft()
        && WolfPlayingComponent.IsNight
        && !user.room.settings.b_wolfRemote
        && user.menu.HasView(UIView.Wolf_Playing);

    /// <summary>Whether this device is returning to a werewolf game, where the others may have their eyes closed.</summary>
    static bool IsRejoining =>
        user.menu?.HasView(UIView.Wolf_Join_Dlink) == true
        && user.room.HasLeft()
        && user.data.SavedRoom()
        && user.data.lastJoinedRoomGame == Wolf.GameID.wolf;

    public string current { get; private set; } = l_entries[0];

    protected override void OnCreate()
    {
        base.OnCreate();
        user.audio.AllowsOnlySpeech = static () => IsVillageAsleep || IsRejoining;
        user.audio.MightMissSpeech = static () => IsRejoining;
    }

    /// <summary>Chooses a voice by its name. An unknown name keeps the last voice.</summary>
    public void SetLocale(string name)
    {
        if (l_entries.Contains(name))
            current = name;
    }

    public void ApplyRegion(Regions.Entry region) => SetLocale(region.wolfaudio);

    /// <summary>Plays a clip, such as "night_start", in place of the last one.</summary>
    /// <param name="isNarrator">
    /// Whether this device plays the clip.
    /// Otherwise another device at the table does, and this one only lowers its music.
    /// </param>
    public void Play(string name, bool isNarrator = true)
    {
        if (Assets.Find($"sound/narration/{current}/{name}.ogg") is not { } path)
            Log.Error($"clip missing: {name}, {current}");
        else if (isNarrator)
            user.audio.PlaySpeech(Platform.Current.Mixer.Clip(path));
        else
            user.audio.LowerMusicFor(Platform.Current.Mixer.Clip(path));
    }
}
