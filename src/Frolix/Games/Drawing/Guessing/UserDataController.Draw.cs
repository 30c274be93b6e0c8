using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>Saves and loads the online settings of draw and guess. The host's next room starts with them.</summary>
partial class UserDataController
{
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
        List<string> allCategories = [.. user.draw.map.Keys];
        var lastCategories = ReadStored<List<string>>("draw_settings_last_cat_list") ?? [];
        s.categories = [.. lastCategories.Where(allCategories.Contains)];
        if (s.categories.Count == 0 || GetString("draw_settings_locale", "") != s.locale)
            s.categories = allCategories;

        s.action_time = Preferences.GetInt("draw_settings_action_time", s.action_time);
        s.b_customTime = IsSet("draw_settings_custom_time");
        var isOffered = s.b_customTime ? s.action_time >= 1000 : s.action_time is 30_000 or 60_000 or 90_000 or -1;
        if (!isOffered)
            s.action_time = 30_000;

        s.b_timeAttack = IsSet("draw_settings_time_attack");
        s.b_sayAnswer = IsSet("draw_settings_say_answer");
    }
}
