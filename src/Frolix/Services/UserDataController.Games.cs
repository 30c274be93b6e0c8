using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Undercover;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>The room to come back to, and what each online game was last set to: the host's next room starts from it.</summary>
partial class UserDataController
{
    static WolfRoom Room => user.room!;

    static Wolf.Settings Settings => Room.settings;

    // ---- the room to come back to

    public string lastJoinedRoom
    {
        get => GetString("last_joined", "");
        set => SetString("last_joined", value);
    }

    public Wolf.GameID lastJoinedRoomGame
    {
        get
        {
            var name = GetString("last_joined_game", "");
            return Enum.GetNames<Wolf.GameID>().Contains(name) ? Enum.Parse<Wolf.GameID>(name) : Wolf.GameID.wolf_simple;
        }
        set => SetString("last_joined_game", value.ToString());
    }

    /// <summary>The last voice room.</summary>
    public string lastJoinedRemoteRoom
    {
        get => GetString("last_joined_remote", "");
        set => SetString("last_joined_remote", value);
    }

    public void SaveRoom(string code, Wolf.GameID game)
    {
        lastJoinedRoom = code;
        lastJoinedRoomGame = game;
    }

    public void ForgetRoom() => lastJoinedRoom = "";

    public bool SavedRoom() => lastJoinedRoom.Length > 0;

    // ---- werewolf

    /// <summary>The moderator of the simple game has no role.</summary>
    static int WolfPlayers => Room.playerCount - (Settings.game == Wolf.GameID.wolf_simple ? 1 : 0);

    public void SaveSettings_Wolf()
    {
        var s = Settings;
        Preferences.SetInt("wolf_settings_total", WolfPlayers);
        Preferences.SetInt("wolf_settings_last_peasants", s.peasants);
        Preferences.SetInt("wolf_settings_last_gods", s.gods);
        Preferences.SetInt("wolf_settings_last_wolves", s.wolves);
        SetString("wolf_settings_last_gods_list", Json.Write(s.selected_gods));
        SetString("wolf_settings_last_wolves_list", Json.Write(s.selected_wolfs));
        Preferences.SetInt("wolf_settings_speak_time", s.speak_time);
        Preferences.SetInt("wolf_settings_action_time", s.action_time);
        SetFlag("wolf_settings_killSide", s.b_killSide);
        SetFlag("wolf_settings_wolfSuicide", s.b_wolfSuicide);
        SetFlag("wolf_settings_preventSameNightKill", s.b_preventSameNightKill);
        SetFlag("wolf_settings_guardianCanSameNight", s.b_guardianCanSameNight);
        SetFlag("wolf_settings_hideGargoyleSeeWolf", s.b_hideGargoyleSeeWolf);
        SetFlag("wolf_settings_preventSameGuardSamePotionKill", s.b_preventSameGuardSamePotionKill);
        SetFlag("wolf_settings_allowWitchSelfSafeAfter1st", s.b_allowWitchSelfSafeAfter1st);
    }

    public void LoadSettings_Wolf()
    {
        var s = Settings;
        var players = WolfPlayers;
        var gods = ReadStored<List<Wolf.JobID>>("wolf_settings_last_gods_list");
        var wolves = ReadStored<List<Wolf.JobID>>("wolf_settings_last_wolves_list");
        if (Preferences.GetInt("wolf_settings_total") == players && gods != null && wolves != null)
        {
            s.peasants = Preferences.GetInt("wolf_settings_last_peasants");
            s.wolves = Preferences.GetInt("wolf_settings_last_wolves");
            s.gods = Preferences.GetInt("wolf_settings_last_gods");
            (s.selected_wolfs, s.selected_gods) = (wolves, gods);
        }
        else
        {
            SuggestRoles(s, players);
        }
        s.speak_time = Preferences.GetInt("wolf_settings_speak_time", s.speak_time);
        s.action_time = Preferences.GetInt("wolf_settings_action_time", s.action_time);
        s.b_killSide = Preferences.GetInt("wolf_settings_killSide", s.b_killSide ? 1 : 0) == 1;
        s.b_wolfSuicide = IsSet("wolf_settings_wolfSuicide");
        s.b_preventSameNightKill = IsSet("wolf_settings_preventSameNightKill");
        s.b_guardianCanSameNight = IsSet("wolf_settings_guardianCanSameNight");
        s.b_hideGargoyleSeeWolf = IsSet("wolf_settings_hideGargoyleSeeWolf");
        s.b_preventSameGuardSamePotionKill = IsSet("wolf_settings_preventSameGuardSamePotionKill");
        s.b_allowWitchSelfSafeAfter1st = IsSet("wolf_settings_allowWitchSelfSafeAfter1st");
    }

    /// <summary>A third each of gods, wolves and peasants; more gods than there are become peasants.</summary>
    public static void SuggestRoles(Wolf.Settings s, int players)
    {
        s.gods = Math.Min((players + 2) / 3, WolfRoom.kAvailableGods);
        s.wolves = (players + 1) / 3;
        s.peasants = players - s.gods - s.wolves;
        s.selected_wolfs = [.. Enumerable.Repeat(Wolf.JobID.wolf, s.wolves)];
        s.selected_gods = [.. WolfRoom.kAvailableGodsList.Take(s.gods)];
    }

    public void SaveSettings_Wolf_Seats() => SetString("wolf_settings_seats", Json.Write(Room.d_playerInfos.Values.ToDictionary(info => info.uid!, info => info.pid)));

    /// <summary>Seats by user id; null when none were saved.</summary>
    public Dictionary<string, int>? LoadSettings_Wolf_Seats() => ReadStored<Dictionary<string, int>>("wolf_settings_seats");

    // ---- undercover

    public void SaveSettings_Cover()
    {
        Preferences.SetInt("cover_settings_total", Room.playerCount);
        Preferences.SetInt("cover_settings_civs", Settings.civs);
        Preferences.SetInt("cover_settings_spies", Settings.spies);
        Preferences.SetInt("cover_settings_white", Settings.whites);
        SetFlag("cover_settings_white_first", Settings.b_white_no_first);
    }

    public void LoadSettings_Cover()
    {
        var s = Settings;
        var players = Room.playerCount;
        if (Preferences.GetInt("cover_settings_total") == players)
        {
            s.civs = Preferences.GetInt("cover_settings_civs");
            s.spies = Preferences.GetInt("cover_settings_spies");
            s.whites = Preferences.GetInt("cover_settings_white");
            s.b_white_no_first = IsSet("cover_settings_white_first");
        }
        // Here the civilians' number is that of all players.
        if (s.civs != 0 && s.civs == players)
            return;
        var preferred = CoverGame.i_under_preferred;
        (s.civs, s.spies, s.whites) = (players, players < preferred.Count ? preferred[players] : 4, 0);
        s.b_white_no_first = IsSet("cover_settings_white_first");
    }

    // ---- draw and guess

    public void SaveSettings_Draw()
    {
        SetString("draw_settings_last_cat_list", Json.Write(Settings.categories));
        SetString("draw_settings_locale", Settings.locale);
        Preferences.SetInt("draw_settings_action_time", Settings.action_time);
        SetFlag("draw_settings_custom_time", Settings.b_customTime);
        SetFlag("draw_settings_time_attack", Settings.b_timeAttack);
        SetFlag("draw_settings_say_answer", Settings.b_sayAnswer);
    }

    public void LoadSettings_Draw()
    {
        var s = Settings;
        user.regions.SetDrawEntry(s.locale);
        List<string> all = [.. user.draw!.map.Keys], last = ReadStored<List<string>>("draw_settings_last_cat_list") ?? [];
        s.categories = [.. last.Where(all.Contains)];
        if (s.categories.Count == 0 || GetString("draw_settings_locale", "") != s.locale)
            s.categories = all;
        s.action_time = Preferences.GetInt("draw_settings_action_time", s.action_time);
        s.b_customTime = IsSet("draw_settings_custom_time");
        if (s.b_customTime ? s.action_time < 1000 : s.action_time is not (30_000 or 60_000 or 90_000 or -1))
            s.action_time = 30_000;
        s.b_timeAttack = IsSet("draw_settings_time_attack");
        s.b_sayAnswer = IsSet("draw_settings_say_answer");
    }

    // ---- telephone drawing, Mastermind, tiles

    public void SaveSettings_DrawPhone()
    {
        Preferences.SetInt("draw_phone_settings_draw", Settings.draw_phone_draw_time);
        Preferences.SetInt("draw_phone_settings_topic", Settings.draw_phone_topic_time);
    }

    public void LoadSettings_DrawPhone()
    {
        Settings.draw_phone_draw_time = Preferences.GetInt("draw_phone_settings_draw", 60000);
        Settings.draw_phone_topic_time = Preferences.GetInt("draw_phone_settings_topic", 30000);
    }

    public void SaveSettings_MM()
    {
        SetFlag("mm_settings_rep", Settings.mastermind_allow_repeat);
        SetFlag("mm_settings_w", Settings.mastermind_win_con_steps);
        Preferences.SetInt("mm_settings_c", Settings.mastermind_total_colors);
        Preferences.SetInt("mm_settings_t", Settings.action_time);
    }

    public void LoadSettings_MM()
    {
        Settings.mastermind_allow_repeat = IsSet("mm_settings_rep");
        Settings.mastermind_win_con_steps = IsSet("mm_settings_w");
        Settings.mastermind_total_colors = Preferences.GetInt("mm_settings_c", 8);
        Settings.action_time = Preferences.GetInt("mm_settings_t", -1);
    }

    public void SaveSettings_RM() => Preferences.SetInt("rm_settings_t", Settings.rummi_turn_time);

    public void LoadSettings_RM() => Settings.rummi_turn_time = Preferences.GetInt("rm_settings_t", -1);
}
