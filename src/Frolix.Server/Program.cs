using Frolix.Server;
using Frolix.Wire;

const string Usage = """
    usage: Frolix.Server [--port 5005] [--second]
      --port         the port for TCP and UDP. The default is 5005
      --second       runs as the second of two servers. Its room codes have six digits instead of five.
                     The number of digits tells apps which of the two servers has a room
      --version      prints the version and the commit

    Only the app uses this option, when it starts a server for rooms on a player's computer:
      --while-used   Other computers can only reach the server from the home network, and only while it has a room.
                     The server ends when its standard input is closed and no player uses it
    """;

var port = 5005;
var whileUsed = false;
var isSecond = false;
for (var i = 0; i < args.Length; i++)
{
    if (args[i] == "--while-used")
        whileUsed = true;
    else if (args[i] == "--second")
        isSecond = true;
    else if (args[i] is "--help" or "-h")
        return Print(Usage);
    else if (args[i] == "--version")
        return Print($"Frolix.Server {ProgramVersion.WithCommit}");
    else if (args[i] != "--port" || ++i == args.Length)
        return Fail(Usage);
    else if (!int.TryParse(args[i], out port) || port is < 0 or > 65535)
        return Fail($"\"{args[i]}\" isn't a port number");
}

// A busy room blocks the threads that wait for it. With this minimum, the other rooms get new threads immediately.
ThreadPool.SetMinThreads(128, 128);

// DoNotVerify returns the path even if the folder doesn't exist yet, as in a new home directory.
var dataFolder = Path.Combine(
    Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
    "Frolix.Server");
if (!CanWrite(dataFolder))
{
    Console.Error.WriteLine(
        $"The folder {dataFolder} can't be written. Rooms will be lost when this server ends, and players' photos won't be saved. "
        + "Give the server a home folder with write access.");
}

var clock = new SystemClock();
// Without "using", because that would close the log before a crash gets into it.
var log = new LogFile(clock);
AppDomain.CurrentDomain.UnhandledException += (_, e) =>
{
    Report($"Unhandled: {Describe((Exception)e.ExceptionObject)}");
    log.Flush();
};
TaskScheduler.UnobservedTaskException += (_, e) => ReportError(e.Exception);

await using var server = new RoomServer(clock, dataFolder, isPlayerOwned: whileUsed, isSecond)
{
    Failed = ReportError,
    Reported = log.Add,
};
// If the server of a player's app uses this port, it ends now. This server continues with its rooms when the port is free.
var attemptsLeft = !whileUsed && port > 0 && await RoomServer.RequestTakeOverAsync(port) ? 50 : 0;
while (!await server.StartAsync(port))
    if (attemptsLeft-- > 0)
        await Task.Delay(TimeSpan.FromSeconds(.1), TimeProvider.System);
    else
        return Fail($"Port {port} can't be used. Another server may be using it.");

var started = $"Restored rooms: {server.RestoredRooms}. Listening on port {server.Port}";
Print(started);
// Only now: a server that doesn't get the port must not replace the log of the server that has it.
log.Open(Path.Combine(dataFolder, $"log-{server.Port}.txt"), "Frolix.Server");
log.Add(started);
using var computerLog = new ComputerLog(clock, Report);

var end = new TaskCompletionSource();
// The terminal sends its signals to all programs that were started from it, but other windows may still use this server.
EndSignals.Handle(() => end.TrySetResult(), ignoresTerminal: whileUsed);
// A server that was started by a user never counts as unused.
var unused = whileUsed ? NoLongerUsed() : new TaskCompletionSource().Task;
var reason = await Task.WhenAny(end.Task, server.TakeOverRequested, unused);
Report(
    reason == unused ? "The server ends, because all windows are closed and no player is in a room."
    : reason == end.Task ? "The server ends, because the system or a user has requested it."
    : "The server ends, because another server takes over its port and rooms.");
// The log is closed before the port becomes free, because the next server continues with the same files.
log.Dispose();
return 0;

void ReportError(Exception e) => Report(Describe(e));

void Report(string text)
{
    log.Add(text);
    // The app reads only the first line. Further lines would fill the pipe and block the server.
    if (!whileUsed)
        Print(text);
}

// Without the messages of most exceptions, because these may contain names and words of players.
// The messages about files end with the path in quotes, which may contain a room code.
static string Describe(Exception e)
{
    var cause = e.InnerException is { } inner ? $"\ncaused by {Describe(inner)}" : "";
    var message = e is IOException or UnauthorizedAccessException ? $": {e.Message.Split('\'')[0].TrimEnd(' ', ':')}" : "";
    return $"{e.GetType()}{message}\n{e.StackTrace}{cause}";
}

// The input ends when the window that started this server is closed.
// Players in other windows may still use this server.
// A window that opens later starts a new server, which continues with the rooms.
async Task NoLongerUsed()
{
    await Task.Run(() => Console.OpenStandardInput().CopyTo(Stream.Null));
    using var timer = new PeriodicTimer(TimeSpan.FromSeconds(1));
    for (var unused = 0; unused < 3; unused = server.IsInUse ? 0 : unused + 1)
        await timer.WaitForNextTickAsync();
}

static bool CanWrite(string folder)
{
    try
    {
        Directory.CreateDirectory(folder);
        using var trial = File.Create(Path.Combine(folder, $"{Guid.NewGuid():n}"), 1, FileOptions.DeleteOnClose);
        return true;
    }
    catch (Exception e) when (e is IOException or UnauthorizedAccessException)
    {
        return false;
    }
}

static int Print(string text)
{
    try
    {
        Console.WriteLine(text);
    }
    catch (IOException)
    {
        // The output goes to a file on a full disk.
    }
    return 0;
}

static int Fail(string message)
{
    Console.Error.WriteLine(message);
    return 1;
}
