using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>The voice that tells the werewolf game: a folder of clips for each region, all with the same names.</summary>
public sealed class WolfAudioSet : Service, IRegional
{
    /// <summary>The folders below assets/sound/narration.</summary>
    static readonly string[] l_entries = ["hk", "tw", "intl"];

    public static WolfAudioSet Instance => FindService<WolfAudioSet>();

    /// <summary>All at the table hear every device: a click after a role was called would tell who has it.</summary>
    static bool IsVillageAsleep =>
        !user.room.HasLeft()
        && WolfPlayingComponent.IsNight
        && !user.room.settings.b_wolfRemote
        && user.menu.HasView(UIView.Wolf_Playing);

    /// <summary>On the way back to a table where all may lie with their eyes closed.</summary>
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

    /// <summary>Chooses a voice by its name. Where there is none of that name, the last one goes on.</summary>
    public void SetLocale(string name)
    {
        if (l_entries.Contains(name))
            current = name;
    }

    public void ApplyRegion(Regions.Entry region) => SetLocale(region.wolfaudio);

    /// <summary>Says a clip, such as "night_start", in place of the one before.</summary>
    /// <param name="isNarrator">This device says it, not another one at the table.</param>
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
