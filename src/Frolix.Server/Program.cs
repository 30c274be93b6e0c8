using System.Runtime.InteropServices;
using Frolix.Server;

const string Usage = """
    usage: Frolix.Server [--port 5005] [--second] [--while-used]
      --second       beside a first server: gives its rooms codes of six digits, by which friends are led here
      --while-used   for a player's app: others reach it only while it has a room, and from the same home network. It ends by
                     itself when its input has ended and nobody uses it any more, and not with the terminal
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
    else if (args[i] != "--port" || ++i == args.Length)
        return Fail(Usage);
    else if (!int.TryParse(args[i], out port) || port is < 0 or > 65535)
        return Fail($"\"{args[i]}\" is no port number");
}

// Whoever keeps one room busy holds the threads that wait for it; the other rooms get new ones at once.
ThreadPool.SetMinThreads(128, 128);

// In a new home that folder is still to be made.
var data = Path.Combine(
    Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
    "Frolix.Server");
if (!CanWrite(data))
{
    Console.Error.WriteLine(
        $"{data} can't be written: rooms end with this server, and it keeps no pictures of players. Give it a home that it may write.");
}

await using var server = new RoomServer(TimeProvider.System, data, isPlayerOwned: whileUsed, isSecond);
// Where Frolix has run, its own server has the port: this one goes on with its rooms, as soon as it has let go.
var patient = !whileUsed && port > 0 && await RoomServer.RequestTakeOverAsync(port) ? 50 : 0;
while (!await server.StartAsync(port))
    if (patient-- > 0)
        await Task.Delay(TimeSpan.FromSeconds(.1), TimeProvider.System);
    else
        return Fail($"port {port} cannot be used, perhaps another server has it");

Console.WriteLine($"Frolix room server: listening on port {server.Port}");

var end = new TaskCompletionSource();
using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, EndUnlessUsed);
using var hungUp = PosixSignalRegistration.Create(PosixSignal.SIGHUP, EndUnlessUsed);
using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
await (whileUsed ? Task.WhenAny(end.Task, server.TakeOverRequested, NoLongerUsed()) : end.Task);
return 0;

// The input ends with the window that has started this server. Others may still play here;
// one that comes later starts a server anew, which goes on with the rooms.
async Task NoLongerUsed()
{
    await Task.Run(() => Console.OpenStandardInput().CopyTo(Stream.Null));
    using var timer = new PeriodicTimer(TimeSpan.FromSeconds(1));
    for (var unused = 0; unused < 3; unused = server.IsInUse ? 0 : unused + 1)
        await timer.WaitForNextTickAsync();
}

// The terminal's signals reach every program that was started from it, but other windows may be playing here.
void EndUnlessUsed(PosixSignalContext signal)
{
    if (whileUsed)
        signal.Cancel = true;
    else
        End(signal);
}

void End(PosixSignalContext signal)
{
    signal.Cancel = true;
    end.TrySetResult();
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

static int Fail(string message)
{
    Console.Error.WriteLine(message);
    return 1;
}
