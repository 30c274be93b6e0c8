namespace Frolix.Engine;

/// <summary>The log: one line an entry, on the standard error stream. An app hears what it and its workers write by <see cref="Platform.Logged"/>.</summary>
public static class Log
{
    static readonly Lock Gate = new();

    /// <summary>Lines of the running app below this level are dropped.</summary>
    public static LogLevel Threshold => Platform.Served?.LogThreshold ?? LogLevel.Warning;

    public static void Info(string text) => Write(LogLevel.Info, text);

    public static void Warning(string text) => Write(LogLevel.Warning, text);

    public static void Error(string text) => Write(LogLevel.Error, text);

    static void Write(LogLevel level, string text)
    {
        Platform.Served?.Hear(level, text);
        if (level < Threshold)
            return;
        lock (Gate)
            Console.Error.WriteLine($"{level switch { LogLevel.Info => "info", LogLevel.Warning => "warning", _ => "error" }}: {text}");
    }
}

public enum LogLevel { Info, Warning, Error }
