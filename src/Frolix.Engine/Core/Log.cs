namespace Frolix.Engine;

/// <summary>
/// The log: one line an entry, on the standard error stream.
/// An app hears what it and its workers write by <see cref="Platform.Logged"/>.
/// </summary>
public static class Log
{
    static readonly Lock Gate = new();

    /// <summary>Lines of the running app below this level are dropped.</summary>
    public static LogLevel Threshold => Platform.ThreadOwner?.LogThreshold ?? LogLevel.Warning;

    public static void Info(string text) => Write(LogLevel.Info, text);

    public static void Warning(string text) => Write(LogLevel.Warning, text);

    public static void Error(string text) => Write(LogLevel.Error, text);

    /// <summary>Lets work that nobody waits for go on by itself, and logs it when it fails.</summary>
    public static void Forget(this Task task)
    {
        _ = Watch();

        async Task Watch()
        {
            try
            {
                await task;
            }
            catch (OperationCanceledException)
            {
                // given up on purpose
            }
            catch (Exception e)
            {
                Error($"Unhandled in work that nobody waits for: {e}");
            }
        }
    }

    static void Write(LogLevel level, string text)
    {
        Platform.ThreadOwner?.RaiseLogged(level, text);
        if (level < Threshold)
            return;
        var label = level switch { LogLevel.Info => "info", LogLevel.Warning => "warning", _ => "error" };
        lock (Gate)
            Console.Error.WriteLine($"{label}: {text}");
    }
}

public enum LogLevel { Info, Warning, Error }
