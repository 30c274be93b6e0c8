using System.Runtime.InteropServices;
using Frolix.Server;

var port = 5005;
if (args is ["--port", var given])
{
    if (!int.TryParse(given, out port) || port is < 0 or > 65535)
        return Fail($"\"{given}\" is no port number");
}
else if (args.Length > 0)
{
    return Fail("usage: Frolix.Server [--port 5005]");
}

var pictures = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "Frolix.Server", "pictures");
await using var server = new RoomServer(TimeProvider.System, pictures);
if (!await server.StartAsync(port))
    return Fail($"port {port} cannot be used, perhaps another server has it");

Console.WriteLine($"Frolix room server: listening on port {server.Port}");
var end = new TaskCompletionSource();
using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
await end.Task;
return 0;

void End(PosixSignalContext signal)
{
    signal.Cancel = true;
    end.TrySetResult();
}

static int Fail(string message)
{
    Console.Error.WriteLine(message);
    return 1;
}
