using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

partial class WolfSocket
{
    /// <summary>
    /// Called with the lines about requests, downloads and messages from the server. The flag is always false.
    /// </summary>
    public Action<bool, string>? OnLog, OnLogDownload, OnLogCallback;

    /// <summary>Whether the lines are also written to the platform's log.</summary>
    public bool b_logToConsole = true;

    void LogError(string line)
    {
        if (b_logToConsole)
            Log.Error(line + Suffix);
        OnLog?.Invoke(false, line);
    }

    /// <summary>Formats the line only if it is needed, because that takes longer than sending the record.</summary>
    void LogLine(string name, object?[] values, Action<bool, string>? observer, bool received = false)
    {
        var toConsole = b_logToConsole && Log.Threshold <= LogLevel.Info;
        if (!toConsole && observer == null)
            return;

        var source = name.StartsWith("added_", StringComparison.Ordinal) ? "WolfEvent" : "WolfSocket";
        var line = $"[{source}] {name}";
        foreach (var value in values)
        {
            line += " " + (value switch
            {
                string text => text,
                byte[] bytes => $"{bytes.Length} bytes",
                _ => WireJson.Write(value),
            });
        }

        if (toConsole)
        {
            var time = received && WolfRoom.Instance is { } room ? $", time: {room.ServerNow}" : "";
            Log.Info(line + Suffix + time);
        }
        observer?.Invoke(false, line);
    }

    string Suffix => $"                            room: {roomID}, UID: {app.UID}";
}
