using Frolix.Engine;
using Frolix.Games.Undercover;

namespace Frolix.Services;

/// <summary>Saves and loads the online settings of undercover. The host's next room starts with them.</summary>
partial class UserDataController
{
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

        // Despite its name, civs is the number of all players here.
        if (s.civs != 0 && s.civs == players)
            return;

        var preferred = CoverGame.i_under_preferred;
        s.civs = players;
        s.spies = players < preferred.Count ? preferred[players] : 4;
        s.whites = 0;
        s.b_white_no_first = IsSet("cover_settings_white_first");
    }
}
