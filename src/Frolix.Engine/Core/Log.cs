namespace Frolix.Engine;

/// <summary>The platform log: one line an entry, on the standard error stream. Tests read the lines back.</summary>
public static class Log
{
    static readonly Lock Gate = new();

    /// <summary>Raised for every line, on the thread that wrote it. The text carries no level mark.</summary>
    public static event Action<LogLevel, string>? Written;

    /// <summary>Lines below this level are dropped.</summary>
    public static LogLevel Threshold { get; set; } = LogLevel.Warning;

    public static void Info(string text) => Write(LogLevel.Info, text);

    public static void Warning(string text) => Write(LogLevel.Warning, text);

    public static void Error(string text) => Write(LogLevel.Error, text);

    static void Write(LogLevel level, string text)
    {
        Written?.Invoke(level, text);
        if (level < Threshold)
            return;
        lock (Gate)
            Console.Error.WriteLine($"{level switch { LogLevel.Info => "info", LogLevel.Warning => "warning", _ => "error" }}: {text}");
    }
}

public enum LogLevel { Info, Warning, Error }
