namespace Frolix.Engine;

/// <summary>
/// Writes log entries to the standard error stream, one per line.
/// <see cref="Platform.Logged"/> reports them to the app.
/// </summary>
public static class Log
{
    static readonly Lock Gate = new();

    /// <summary>Raised for each entry of the log file: notices, warnings, errors, and everything that is printed.</summary>
    public static event Action<string>? Written;

    /// <summary>Entries below this level aren't printed.</summary>
    public static LogLevel Threshold => Platform.ThreadOwner?.LogThreshold ?? LogLevel.Warning;

    public static void Info(string text) => Write(LogLevel.Info, text);

    /// <summary>
    /// Writes an event to the log file that isn't a fault, but may explain one, for example that a room was opened.
    /// </summary>
    public static void Notice(string text) => Write(LogLevel.Notice, text);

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
        var isPrinted = level >= Threshold;
        if (!isPrinted && level < LogLevel.Notice)
            return;
        var line = $"{level.ToString().ToLowerInvariant()}: {text}";
        Written?.Invoke(line);
        if (!isPrinted)
            return;
        try
        {
            lock (Gate)
                Console.Error.WriteLine(line);
        }
        catch (IOException)
        {
            // The output goes to a file on a full disk.
        }
    }
}

public enum LogLevel { Info, Notice, Warning, Error }
