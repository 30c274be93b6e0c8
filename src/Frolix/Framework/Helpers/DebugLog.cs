using System.Diagnostics;

namespace Frolix.Framework;

/// <summary>Writes log messages for developers. Release builds omit them.</summary>
public static class DebugLog
{
    [Conditional("DEBUG")]
    public static void Log(object message) => Engine.Log.Info($"{message}");

    [Conditional("DEBUG")]
    public static void LogWarning(object message) => Engine.Log.Warning($"{message}");

    [Conditional("DEBUG")]
    public static void LogError(object message) => Engine.Log.Error($"{message}");
}
