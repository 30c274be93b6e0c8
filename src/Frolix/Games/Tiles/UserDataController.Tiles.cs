using Frolix.Engine;

namespace Frolix.Services;

/// <summary>The last online settings of the tile game. The host's next room starts with them.</summary>
partial class UserDataController
{
    public void SaveSettings_RM() => Preferences.SetInt("rm_settings_t", Settings.rummi_turn_time);

    public void LoadSettings_RM() => Settings.rummi_turn_time = Preferences.GetInt("rm_settings_t", -1);
}
