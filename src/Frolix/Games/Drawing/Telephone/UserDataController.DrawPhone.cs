using Frolix.Engine;

namespace Frolix.Services;

/// <summary>Saves and loads the online settings of telephone drawing. The host's next room starts with them.</summary>
partial class UserDataController
{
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
}
