using Frolix.Engine;

namespace Frolix.Services;

/// <summary>The last online settings of Mastermind. The host's next room starts with them.</summary>
partial class UserDataController
{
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
}
