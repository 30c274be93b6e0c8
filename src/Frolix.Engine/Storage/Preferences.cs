namespace Frolix.Engine;

/// <summary>The running app's small settings, by key. Each call answers from memory; changes reach the disk soon after.</summary>
public static class Preferences
{
    static PreferenceStore Current => Platform.Current.PreferenceStore;

    public static string GetString(string key, string fallback = "") => Current.GetString(key, fallback);

    public static int GetInt(string key, int fallback = 0) => Current.GetInt(key, fallback);

    public static float GetFloat(string key, float fallback = 0) => Current.GetFloat(key, fallback);

    public static void SetString(string key, string value) => Current.SetString(key, value);

    public static void SetInt(string key, int value) => Current.SetInt(key, value);

    public static void SetFloat(string key, float value) => Current.SetFloat(key, value);

    public static bool Has(string key) => Current.Has(key);

    public static void Delete(string key) => Current.Delete(key);

    /// <summary>Returns once every change so far is on the disk.</summary>
    public static void Flush() => Current.Flush();
}
