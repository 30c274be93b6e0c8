using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>The last settings of the online werewolf game. The next room of the host begins with them.</summary>
partial class UserDataController
{
    public void SaveSettings_Wolf()
    {
        var s = Settings;
        Preferences.SetInt("wolf_settings_total", new WolfRules(Room).Players().Length);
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
        var players = new WolfRules(Room).ExpectedPlayerCount;
        var heroes = ReadStored<List<Wolf.JobID>>("wolf_settings_last_gods_list");
        var wolves = ReadStored<List<Wolf.JobID>>("wolf_settings_last_wolves_list");
        if (Preferences.GetInt("wolf_settings_total") == players && heroes != null && wolves != null)
        {
            s.peasants = Preferences.GetInt("wolf_settings_last_peasants");
            s.wolves = Preferences.GetInt("wolf_settings_last_wolves");
            s.gods = Preferences.GetInt("wolf_settings_last_gods");
            s.selected_wolfs = wolves;
            s.selected_gods = heroes;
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

    /// <summary>
    /// Suggests equal numbers of heroes, wolves and villagers.
    /// If there aren't enough heroes, there are more villagers.
    /// </summary>
    public static void SuggestRoles(Wolf.Settings s, int players)
    {
        s.gods = Math.Min((players + 2) / 3, WolfRules.kAvailableGods);
        s.wolves = (players + 1) / 3;
        s.peasants = players - s.gods - s.wolves;
        s.selected_wolfs = [.. Enumerable.Repeat(Wolf.JobID.wolf, s.wolves)];
        s.selected_gods = [.. WolfRules.kAvailableGodsList.Take(s.gods)];
    }

    public void SaveSettings_Wolf_Seats() =>
        SetString("wolf_settings_seats", Json.Write(Room.d_playerInfos.Values.ToDictionary(info => info.uid!, info => info.pid)));

    /// <summary>The seats by user id. Null if none were saved.</summary>
    public Dictionary<string, int>? LoadSettings_Wolf_Seats() => ReadStored<Dictionary<string, int>>("wolf_settings_seats");
}
