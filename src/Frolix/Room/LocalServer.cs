using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using Frolix.Engine;

namespace Frolix.Room;

/// <summary>
/// The room server on this machine, which the app starts where no other is set. Friends in the same home network find its rooms
/// too. It is a program of its own, so that a room outlives the window in which it was hosted. It ends soon after the last one
/// when nobody is in a room, so that the app's folder is free again.
/// </summary>
public static class LocalServer
{
    public static int Port { get; private set; } = 5005;

    static readonly TimeSpan StartTimeout = TimeSpan.FromSeconds(15);
    static readonly TimeSpan ConnectTimeout = TimeSpan.FromSeconds(.5);
    static readonly SemaphoreSlim StartLock = new(1);

    /// <summary>
    /// The inputs of the servers that this app has started: a second one when the first was slow to answer.
    /// They end with the app, however that ends.
    /// </summary>
    static readonly List<StreamWriter> serverInputs = [];

    /// <summary>The server couldn't have its port, from a program that may let nobody in.</summary>
    static volatile bool hasStartFailed;

    /// <summary>This app starts it whenever something asks for it, and may be found by others.</summary>
    public static bool IsEnabled { get; private set; }

    /// <summary>Host and port, as rooms take them.</summary>
    public static string Address => $"127.0.0.1:{Port}";

    /// <summary>
    /// From now on this app starts the server whenever something asks for it.
    /// Only a window does that: tests and pictures leave no program behind.
    /// </summary>
    /// <param name="port">Null for the one at which all windows of this machine meet.</param>
    public static void Enable(Platform platform, int? port)
    {
        IsEnabled = true;
        Port = port ?? Port;
        platform.Web.Handler = new HttpHandler();
    }

    /// <summary>Starts the server unless somebody listens at its port already. False when there is none after all. Never blocks.</summary>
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

    /// <summary>Another program has its port, so no room can be opened on this machine.</summary>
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
        // The app may itself run by way of the dotnet program.
        var program = Path.Combine(AppContext.BaseDirectory, "Frolix.Server");
        var runsWithDotnet = Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet";
        var extension = OperatingSystem.IsWindows() ? ".exe" : "";
        var start = new ProcessStartInfo(runsWithDotnet ? Environment.ProcessPath! : program + extension)
        {
            // Streams of its own: whoever reads the app's output must not wait for the server's.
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
            using var server = Process.Start(start)!;
            serverInputs.Add(server.StandardInput);
            // Without a line it has ended, perhaps because another window was quicker.
            if (await server.StandardOutput.ReadLineAsync().WaitAsync(StartTimeout) != null || await IsPortInUse())
                return true;
            hasStartFailed = true;
            Log.Error($"The room server did not start: {await server.StandardError.ReadToEndAsync()}");
        }
        catch (Exception e) when (e is System.ComponentModel.Win32Exception or IOException or TimeoutException)
        {
            Log.Error($"The room server did not start: {e.Message}");
        }
        return false;
    }

    /// <summary>Web requests of the app: one to the server on this machine starts it when it isn't there.</summary>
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
