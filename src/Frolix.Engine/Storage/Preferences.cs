namespace Frolix.Engine;

/// <summary>
/// The small settings of the running app, by key.
/// Values are read from memory, and changes are soon written to the disk.
/// </summary>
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

    /// <summary>Writes all changes to the disk before it returns.</summary>
    public static void Flush() => Current.Flush();
}
