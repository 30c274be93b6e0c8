using Frolix.Engine;

namespace Frolix.Services;

/// <summary>What the tile game was last set to online: the host's next room starts from it.</summary>
partial class UserDataController
{
    public void SaveSettings_RM() => Preferences.SetInt("rm_settings_t", Settings.rummi_turn_time);

    public void LoadSettings_RM() => Settings.rummi_turn_time = Preferences.GetInt("rm_settings_t", -1);
}
