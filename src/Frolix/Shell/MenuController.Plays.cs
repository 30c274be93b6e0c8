using Frolix.Online;
using Frolix.Room;

namespace Frolix.Shell;

/// <summary>Starts and ends of games: what is stored for the next time, and counted.</summary>
public sealed partial class MenuController
{
    /// <summary>Counts a finished play, on which it depends what the player is asked for.</summary>
    static void CountPlay(string game, string details = "", params ReadOnlySpan<(string, object)> values)
    {
        user.data.playTimes++;
        user.links.LogEvent("play_game", ("game", game));
        if (details.Length > 0)
            user.links.LogEvent(details, values);
    }

    // ---- the host's start, which every setting screen asks for

    /// <summary>The full game has more to choose first; the moderated one starts here, and nobody will say when it has ended.</summary>
    public void WolfSetting_Start()
    {
        Start(UIView.Wolf_Setting);
        user.data.SaveSettings_Wolf();
        if (user.room.settings.game == Wolf.GameID.wolf_simple && user.room.roomStatus.status == Wolf.StatusID.playing)
            CountPlay("狼人殺_助手", "play_wolf_simple_details", ("players", user.room.d_players.Count));
    }

    public void WolfSetting2_Start()
    {
        Start(UIView.Wolf_Setting2);
        user.data.SaveSettings_Wolf();
    }

    public void CoverOnline_Settings_Start()
    {
        user.data.SaveSettings_Cover();
        Start(UIView.Cover_Online_Setting);
    }

    public void DrawSetting_Start()
    {
        Start(UIView.Draw_Setting);
        user.data.SaveSettings_Draw();
    }

    public void DrawPhoneSetting_Start()
    {
        Start(UIView.Draw_Phone_Setting);
        user.data.SaveSettings_DrawPhone();
    }

    public void MMSetting_Start()
    {
        Start(UIView.MM_Setting);
        user.data.SaveSettings_MM();
    }

    public void RMSetting_Start()
    {
        Start(UIView.RM_Setting);
        user.data.SaveSettings_RM();
    }

    void Start(UIView settings) => (getComp(settings) as ISettingScreen)?.StartGame_Real();

    // ---- ends of online games: everybody counts, the host reports

    public void Wolf_Playing_FinishLog() => Finish("狼人殺", "play_wolf_simple_details", ("players", user.room.d_players.Count));

    public void CoverOnline_FinishLog()
    {
        var settings = user.room.settings;
        Finish("誰是臥底 online", "play_cover_details", ("人數", settings.civs), ("臥底", settings.spies), ("白版", settings.whites), ("白版nofirst", settings.b_white_no_first));
    }

    public void Draw_Playing_FinishLog() => Finish("猜猜畫畫", "play_draw_details", ("players", user.room.d_players.Count));

    public void DrawPhone_Playing_FinishLog() => Finish("猜猜畫畫 傳聲筒", "play_draw_details", ("players", user.room.d_players.Count));

    public void MM_FinishLog() => Finish("Mastermind");

    public void RM_FinishLog()
    {
        Finish("Rummi");
        user.data.CreateHistoryEntryFromRoom();
    }

    static void Finish(string game, string details = "", params ReadOnlySpan<(string, object)> values)
    {
        if (user.room.isHost)
            CountPlay(game, details, values);
        else
            user.data.playTimes++;
    }
}
