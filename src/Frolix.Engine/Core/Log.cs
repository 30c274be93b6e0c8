namespace Frolix.Engine;

/// <summary>
/// Writes log entries to the standard error stream, one per line.
/// <see cref="Platform.Logged"/> reports them to the app.
/// </summary>
public static class Log
{
    static readonly Lock Gate = new();

    /// <summary>Raised for each printed entry, on the thread that logged it.</summary>
    public static event Action<string>? Written;

    /// <summary>Entries below this level aren't printed.</summary>
    public static LogLevel Threshold => Platform.ThreadOwner?.LogThreshold ?? LogLevel.Warning;

    public static void Info(string text) => Write(LogLevel.Info, text);

    public static void Warning(string text) => Write(LogLevel.Warning, text);

    public static void Error(string text) => Write(LogLevel.Error, text);

    /// <summary>Logs the exception of a task that no code waits for.</summary>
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
                // The task was cancelled on purpose.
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
        try
        {
            lock (Gate)
                Console.Error.WriteLine($"{label}: {text}");
        }
        catch (IOException)
        {
            // The output goes to a file on a full disk.
        }
        Written?.Invoke($"{label}: {text}");
    }
}

public enum LogLevel { Info, Warning, Error }
