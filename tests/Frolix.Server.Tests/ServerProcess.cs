using System.Diagnostics;
using System.Net;
using System.Net.Sockets;

namespace Frolix.Server.Tests;

/// <summary>A room server in a separate process, with an empty data folder and a free port.</summary>
sealed class ServerProcess : IDisposable
{
    readonly string dataFolder = Directory.CreateTempSubdirectory("frolix-benchmark-").FullName;
    Process process = null!;

    public int Port { get; } = FindFreePort();

    public string Endpoint => $"127.0.0.1:{Port}";

    /// <summary>In MB.</summary>
    public double PeakMemory
    {
        get
        {
            process.Refresh();
            return process.PeakWorkingSet64 / 1e6;
        }
    }

    /// <summary>The time of all processor cores so far.</summary>
    public TimeSpan ProcessorTime
    {
        get
        {
            process.Refresh();
            return process.TotalProcessorTime;
        }
    }

    public static async Task<ServerProcess> StartAsync()
    {
        var server = new ServerProcess();
        await server.StartProcessAsync();
        return server;
    }

    /// <summary>Starts the server, or starts it again after <see cref="Kill"/> with the same data.</summary>
    public async Task StartProcessAsync()
    {
        var program = Path.Combine(AppContext.BaseDirectory, "Frolix.Server.dll");
        process = Process.Start(new ProcessStartInfo("dotnet", [program, "--port", $"{Port}"])
        {
            RedirectStandardOutput = true,
            Environment = { ["XDG_DATA_HOME"] = dataFolder },
        })!;
        if (await process.StandardOutput.ReadLineAsync() == null)
            throw new InvalidOperationException("the server did not start");
    }

    /// <summary>Ends the server like a crash.</summary>
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
        process.Dispose();
    }

    public void Dispose()
    {
        Kill();
        Directory.Delete(dataFolder, recursive: true);
    }

    public static int FindFreePort()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        return ((IPEndPoint)listener.LocalEndpoint).Port;
    }
}
