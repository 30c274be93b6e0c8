using System.Diagnostics;

namespace Frolix.Framework;

/// <summary>Lines for the people who build the app; a release build doesn't write them.</summary>
public static class DebugLog
{
    [Conditional("DEBUG")]
    public static void Log(object message) => Engine.Log.Info($"{message}");

    [Conditional("DEBUG")]
    public static void LogWarning(object message) => Engine.Log.Warning($"{message}");

    [Conditional("DEBUG")]
    public static void LogError(object message) => Engine.Log.Error($"{message}");
}
