using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using Frolix.Engine;

namespace Frolix.Room;

/// <summary>
/// The room server on this computer.
/// The app starts it if no other server is configured. Friends in the same home network can join its rooms.
/// It is a separate program, so that a room stays open when its host's window is closed.
/// It ends soon after the last window if no player is in a room, so that the app's folder can be deleted or replaced.
/// </summary>
public static class LocalServer
{
    public static int Port { get; private set; } = 5005;

    static readonly TimeSpan StartTimeout = TimeSpan.FromSeconds(15);
    static readonly TimeSpan ConnectTimeout = TimeSpan.FromSeconds(.5);
    static readonly SemaphoreSlim StartLock = new(1);

    /// <summary>
    /// The input streams of the servers that this app has started.
    /// There are two if the first server responded too slowly.
    /// The streams close when the app ends or crashes, so that the servers can end too.
    /// </summary>
    static readonly List<StreamWriter> serverInputs = [];

    /// <summary>
    /// Whether the last server could not start,
    /// for example because another program has the port but accepts no connections.
    /// </summary>
    static volatile bool hasStartFailed;

    /// <summary>Whether this app may start the server, and other computers may find it.</summary>
    public static bool IsEnabled { get; private set; }

    /// <summary>Host and port.</summary>
    public static string Address => $"127.0.0.1:{Port}";

    /// <summary>
    /// Allows the app to start the server when it is needed.
    /// Only called for a window, so that tests and pictures leave no program running.
    /// </summary>
    /// <param name="port">Null for the port that all windows on this computer share.</param>
    public static void Enable(Platform platform, int? port)
    {
        IsEnabled = true;
        Port = port ?? Port;
        platform.Web.Handler = new HttpHandler();
    }

    /// <summary>
    /// Starts the server if no program is listening at its port. False if none is listening afterwards. Never blocks.
    /// </summary>
    public static Task<bool> Start() => Task.Run(async () =>
    {
        if (await IsPortInUse())
            return true;
        if (!IsEnabled)
            return false;
        await StartLock.WaitAsync();
        try
        {
            return await IsPortInUse() || await Launch();
        }
        finally
        {
            StartLock.Release();
        }
    });

    /// <summary>Whether another program has the server's port, so that no room can be opened on this computer.</summary>
    public static async Task<bool> IsPortUsedByOtherProgram()
    {
        if (!IsEnabled)
            return false;
        hasStartFailed = false;
        for (var tries = 0; tries < 3 && !hasStartFailed && await Start(); tries++)
            if (await ServerAddress.Fetch(Address, "0") != null)
                return false;
        return hasStartFailed || await IsPortInUse();
    }

    static async Task<bool> IsPortInUse()
    {
        using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        using var timeout = new CancellationTokenSource(ConnectTimeout);
        try
        {
            await socket.ConnectAsync(IPAddress.Loopback, Port, timeout.Token);
            return true;
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException)
        {
            return false;
        }
    }

    static async Task<bool> Launch()
    {
        // The app may have been started with the dotnet command.
        var program = Path.Combine(AppContext.BaseDirectory, "Frolix.Server");
        var runsWithDotnet = Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet";
        var extension = OperatingSystem.IsWindows() ? ".exe" : "";
        var start = new ProcessStartInfo(runsWithDotnet ? Environment.ProcessPath! : program + extension)
        {
            // The server needs separate streams.
            // Otherwise a program that reads the app's output would wait for the server to end.
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            CreateNoWindow = true,
        };
        if (runsWithDotnet)
            start.ArgumentList.Add(program + ".dll");
        start.ArgumentList.Add("--port");
        start.ArgumentList.Add($"{Port}");
        start.ArgumentList.Add("--while-used");

        try
        {
            var server = Process.Start(start)!;
            serverInputs.Add(server.StandardInput);
            // A server with a long error message waits until it is read.
            var errors = server.StandardError.ReadToEndAsync();
            if (await server.StandardOutput.ReadLineAsync().WaitAsync(StartTimeout) != null)
            {
                LogEnd(server).Forget();
                return true;
            }
            // The server has ended, perhaps because another window has started a server first.
            if (await IsPortInUse())
                return true;
            hasStartFailed = true;
            Log.Error($"The room server did not start: {await errors}");
        }
        catch (Exception e) when (e is System.ComponentModel.Win32Exception or IOException or TimeoutException)
        {
            Log.Error($"The room server did not start: {e.Message}");
        }
        return false;
    }

    static async Task LogEnd(Process server)
    {
        const int KilledExitCode = 137;
        await server.WaitForExitAsync();
        if (server.ExitCode == KilledExitCode)
            Log.Warning("The room server on this computer was killed by the system or a user.");
        else if (server.ExitCode != 0)
            Log.Warning($"The room server on this computer has ended with the exit code {server.ExitCode}.");
    }

    /// <summary>Starts the server on this computer when the app sends it a web request.</summary>
    sealed class HttpHandler() : DelegatingHandler(WebAccess.CreateHandler())
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.RequestUri is { IsLoopback: true } address
                && address.Port == Port
                && address.AbsolutePath != HomeGuests.Path)
            {
                await Start();
            }
            return await base.SendAsync(request, cancel);
        }
    }
}
